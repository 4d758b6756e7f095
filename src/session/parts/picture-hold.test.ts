import { FreeCamera } from "@babylonjs/core/Cameras/freeCamera";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { Scene } from "@babylonjs/core/scene";
import { expect, test, vi } from "vitest";
import { PictureHold } from "./picture-hold";

test("a new quality is drawn once its shaders are there, also after two changes in a row, or when it takes too long", () => {
  const engine = new NullEngine();
  const scene = new Scene(engine);
  new FreeCamera("eye", Vector3.Zero(), scene);
  let areReady = false;
  engine.areAllEffectsReady = () => areReady;
  const clock = vi.spyOn(performance, "now").mockReturnValue(0);
  const hold = new PictureHold(scene);
  expect(hold.isOver(0)).toBe(true);
  hold.begin();
  expect(hold.isOver(3000)).toBe(false);
  clock.mockReturnValue(3000);
  hold.begin();
  expect(hold.isOver(6000)).toBe(false);
  expect(hold.isOver(7000)).toBe(true);
  hold.begin();
  areReady = true;
  expect(hold.isOver(3100)).toBe(true);
  areReady = false; // somebody new comes into view
  expect(hold.isOver(3200)).toBe(true);
});
