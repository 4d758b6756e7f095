import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { Scene } from "@babylonjs/core/scene";
import { beforeEach, expect, test } from "vitest";
import { ZERO_GRIP } from "#entities/gear/weapon-grips";
import { DaggerFlights, type DaggerTarget, daggerArc } from "./dagger-flights";
import { type HeldItem, putInHand } from "./held-items";

let scene: Scene;
let flights: DaggerFlights;
let dagger: HeldItem;
let target: DaggerTarget;

beforeEach(() => {
  scene = new Scene(new NullEngine());
  flights = new DaggerFlights();
  const hand = new TransformNode("hand", scene);
  hand.position.set(0, 1, 0);
  dagger = { node: new TransformNode("dagger", scene), hand, grip: ZERO_GRIP, scale: 0.95 };
  putInHand(dagger);
  const root = new TransformNode("wolf", scene);
  root.position.set(10, 0, 0);
  target = { root, height: 1 };
});

/** Position of the flying dagger. */
const x = (): number => dagger.node.position.x;
const flies = (): boolean => dagger.node.parent === null;

test("rises by 0.6 m on a way of 10 m", () => {
  expect(daggerArc(new Vector3(0, 1, 0), new Vector3(10, 1, 0), 0.5, new Vector3()).y).toBeCloseTo(1.6);
});

test("leaves the hand, reaches its target and comes back into the hand", () => {
  flights.throw(dagger, target, 520, 700, 300);
  flights.tickFlights(519);
  expect(flies()).toBe(false);
  flights.tickFlights(520);
  flights.tickFlights(610);
  expect(flies()).toBe(true);
  expect(x()).toBeCloseTo(5);
  target.root.position.x = 12; // the target runs away
  flights.tickFlights(699);
  expect(x()).toBeGreaterThan(11.5);
  flights.tickFlights(850);
  expect(x()).toBeCloseTo(6);
  flights.tickFlights(1000);
  expect(flies()).toBe(false);
  expect(dagger.node.scaling.x).toBe(0.95);
});

test("an early hit turns it back at once and brings it home earlier", () => {
  flights.throw(dagger, target, 520, 700, 300);
  flights.tickFlights(520);
  flights.daggerLanded(target, 600);
  flights.tickFlights(899);
  expect(flies()).toBe(true);
  flights.tickFlights(900);
  expect(flies()).toBe(false);
});

test("a target that is gone, or another weapon, ends the flight in the hand", () => {
  flights.throw(dagger, target, 520, 700, 300);
  flights.tickFlights(520);
  target.root.dispose();
  flights.tickFlights(540);
  expect(flies()).toBe(false);
  expect(flights.isOut(dagger)).toBe(false);
});
