import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import type { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import { Scene } from "@babylonjs/core/scene";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setGroundHeightSource } from "#world/ground/ground-height";
import { createSpellFx } from "./create-spell-fx";
import { MageFx } from "./mage-fx";
import { MageFxFallback } from "./mage-fx-fallback";

let scene: Scene;
let fx: MageFx;
let now = 0;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  vi.spyOn(performance, "now").mockImplementation(() => now);
  now = 1000;
  scene = new Scene(new NullEngine());
  fx = new MageFx(scene, "high");
});

afterEach(() => setGroundHeightSource(() => 0, null));

function frameAt(time: number): void {
  now = time;
  fx.update();
}

const shown = (texture = "") => scene.meshes.filter((mesh) => mesh.isEnabled() && mesh.name.includes(`|${texture}`));

test.each([
  { what: "at the feet", ground: 0, y: 0.3, drawnAt: 1.3 },
  { what: "at the chest", ground: 0, y: 1.15, drawnAt: 1.15 },
  { what: "at the chest, in a valley", ground: -4, y: -2.85, drawnAt: -2.85 },
])("a hit $what shows on the body", ({ ground, y, drawnAt }) => {
  setGroundHeightSource(() => ground, null);
  fx.impact({ x: 0, y, z: 0 }, "ice");
  expect(shown().map((mesh) => mesh.position.y)).toEqual([drawnAt, drawnAt]);
});

test("a fireball flies at least a moment and bursts on the ground under its target", () => {
  setGroundHeightSource(() => 2, null);
  fx.fireball({ x: 0, y: 3.35, z: 0 }, { x: 6, y: 3.15, z: 0 }, 50);
  frameAt(1099);
  expect(shown("fire_crack")).toHaveLength(0);
  frameAt(1100);
  expect(shown("fire_crack").map(({ position }) => [position.x, position.y])).toEqual([[6, 2.06]]);
});

test("ice stands on the ground round its victim, goes with it and bursts when it dies", () => {
  let alive = true;
  fx.freeze({ x: 0, y: 1.15, z: 0 }, 4000, (at) => {
    at.set(5, 1.15, 0);
    return alive;
  });
  frameAt(1500);
  const [first] = shown("ice_shards");
  expect(first!.position.y).toBeCloseTo(0.02);
  expect(Math.abs(first!.position.x - 5)).toBeLessThan(0.6);
  alive = false;
  frameAt(1516);
  expect(shown()).toHaveLength(0);
  const shards = scene.particleSystems.find(({ name }) => name.endsWith("shard")) as ParticleSystem;
  expect(shards.manualEmitCount).toBe(10);
});

test.each([
  { quality: "high", flames: 28 },
  { quality: "low", flames: 10 },
] as const)("a burn lets $flames flames go in a second on $quality quality", ({ quality, flames }) => {
  fx.setQuality(quality);
  fx.burn({ x: 0, y: 0, z: 0 }, 2000);
  let total = 0;
  for (let frame = 1; frame <= 60; frame++) {
    frameAt(1000 + (frame * 1000) / 60);
    const fire = scene.particleSystems.find(({ name }) => name === "mageFx_fire") as ParticleSystem | undefined;
    if (!fire) continue;
    total += fire.manualEmitCount;
    fire.manualEmitCount = 0;
  }
  expect(Math.abs(total - flames)).toBeLessThanOrEqual(1);
});

test("the column of blood breaks out with all the drops that have gathered under it", () => {
  fx.bloodPillar({ x: 0, y: 0, z: 0 }, 2);
  for (const time of [1050, 1100, 1150]) frameAt(time);
  const sparks = () => scene.particleSystems.find(({ name }) => name === "mageFx_spark:blood") as ParticleSystem;
  expect(sparks()).toBeUndefined();
  frameAt(1170);
  expect(sparks().manualEmitCount).toBe(11);
});

test("lightning jumps from point to point", () => {
  const points = [0, 3, 6].map((x) => ({ x, y: 1.15, z: 0 }));
  fx.chainLightning(points.slice(0, 1));
  expect(shown()).toHaveLength(0);
  fx.chainLightning(points);
  const arcs = shown("electro");
  expect(arcs.map(({ position, scaling }) => [position.x, scaling.x])).toEqual([
    [1.5, 3],
    [4.5, 3],
    [1.5, 3],
    [4.5, 3],
  ]);
});

test("a build without sprites draws plain shapes, and none after its end", () => {
  expect(createSpellFx(scene, "high")).toBeInstanceOf(MageFx);
  const plain = createSpellFx(scene, "high", {});
  expect(plain).toBeInstanceOf(MageFxFallback);
  const orbs = () => scene.meshes.filter(({ name }) => name === "mageFxOrb").length;
  plain.bolt({ x: 0, y: 1, z: 0 }, { x: 5, y: 1, z: 0 }, 300);
  vi.advanceTimersByTime(300);
  expect(orbs()).toBe(2); // the bolt waits for a frame, its impact does not
  plain.bolt({ x: 0, y: 1, z: 0 }, { x: 5, y: 1, z: 0 }, 300);
  plain.dispose();
  vi.advanceTimersByTime(300);
  expect(orbs()).toBe(0);
});
