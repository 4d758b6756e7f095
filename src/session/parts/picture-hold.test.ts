import { FreeCamera } from "@babylonjs/core/Cameras/freeCamera";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Effect } from "@babylonjs/core/Materials/effect";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import { Scene } from "@babylonjs/core/scene";
import { beforeEach, expect, test, vi } from "vitest";
import { PictureHold } from "./picture-hold";

let engine: NullEngine;
let scene: Scene;
let hold: PictureHold;
const clock = vi.spyOn(performance, "now");

beforeEach(() => {
  engine = new NullEngine();
  scene = new Scene(engine);
  new FreeCamera("eye", Vector3.Zero(), scene);
  hold = new PictureHold(scene);
  clock.mockReturnValue(0);
});

test("a new quality is drawn once its shaders are there, also after two changes in a row, or when it takes too long", () => {
  let areReady = false;
  engine.areAllEffectsReady = () => areReady;
  scene.render();
  expect(hold.isOver(0)).toBe(true);
  hold.begin();
  expect(hold.isOver(9000)).toBe(false);
  clock.mockReturnValue(9000);
  hold.begin();
  expect(hold.isOver(18_000)).toBe(false);
  expect(hold.isOver(19_000)).toBe(true);
  hold.begin();
  areReady = true;
  expect(hold.isOver(9100)).toBe(true);
  areReady = false; // something new comes into view
  expect(hold.isOver(9200)).toBe(true);
});

test("a slow device is waited for as long as it goes on preparing shaders", () => {
  engine.areAllEffectsReady = () => false;
  hold.begin();
  clock.mockReturnValue(9000);
  engine.onAfterShaderCompilationObservable.notifyObservers(engine);
  expect(hold.isOver(18_000)).toBe(false);
  expect(hold.isOver(19_000)).toBe(true);
});

test("what is in view has to have its shaders, though somebody goes meanwhile", async () => {
  engine.areAllEffectsReady = () => true;
  const [house, wolf] = ["house", "wolf"].map((name) => CreateBox(name, {}, scene));
  house!.position.z = wolf!.position.z = 10;
  house!.material = new StandardMaterial("wall", scene);
  scene.render();
  await vi.waitUntil(() => house!.isReady(true));
  const isReady = vi.spyOn(Effect.prototype, "isReady").mockReturnValue(false);
  wolf!.dispose();
  hold.begin();
  expect(hold.isOver(100)).toBe(false);
  isReady.mockRestore();
  expect(hold.isOver(200)).toBe(true);
});
