import { FreeCamera } from "@babylonjs/core/Cameras/freeCamera";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { Scene } from "@babylonjs/core/scene";
import { expect, test, vi } from "vitest";
import { resizeWhenDrawn } from "./resize-when-drawn";

test("the canvas keeps its picture until the next land is drawn, then takes its size and resolution once", () => {
  const engine = new NullEngine();
  resizeWhenDrawn(engine);
  new Scene(engine).dispose(); // the land of the character that was not chosen
  const scene = new Scene(engine);
  new FreeCamera("eye", Vector3.Zero(), scene);
  const setSize = vi.spyOn(engine, "setSize");
  engine.resize();
  engine.setHardwareScalingLevel(1.25);
  expect(setSize).not.toHaveBeenCalled();
  scene.render();
  scene.render();
  expect(setSize).toHaveBeenCalledOnce();
  vi.stubGlobal("devicePixelRatio", 2); // the window moves to a finer screen
  scene.render();
  scene.render();
  expect(setSize).toHaveBeenCalledTimes(2);
});
