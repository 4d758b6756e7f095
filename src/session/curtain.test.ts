// @vitest-environment happy-dom
import { FreeCamera } from "@babylonjs/core/Cameras/freeCamera";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Effect } from "@babylonjs/core/Materials/effect";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import { Scene } from "@babylonjs/core/scene";
import { expect, test, vi } from "vitest";
import { liftCurtain } from "./curtain";

test.each([
  { rule: "stays while something in view has no shader yet", z: 10, frames: [3000, 7000], gone: 8000 },
  { rule: "does not wait for long for what is behind the player", z: -10, frames: [2000], gone: 2500 },
])("$rule", ({ z, frames, gone }) => {
  const engine = new NullEngine();
  engine.areAllEffectsReady = () => false;
  vi.spyOn(Effect.prototype, "isReady").mockReturnValue(false);
  const scene = new Scene(engine);
  new FreeCamera("eye", Vector3.Zero(), scene);
  const house = CreateBox("house", {}, scene);
  house.position.z = z;
  house.material = new StandardMaterial("wall", scene);

  const curtain = document.createElement("div");
  const fade = vi.fn(() => ({ onfinish: null }));
  Object.assign(curtain, { animate: fade });
  const clock = vi.spyOn(performance, "now").mockReturnValue(1000);
  liftCurtain(curtain, scene, []);
  for (const after of [0, ...frames]) {
    clock.mockReturnValue(1000 + after);
    scene.render();
    expect(fade).not.toHaveBeenCalled();
  }
  clock.mockReturnValue(1000 + gone);
  scene.render();
  expect(fade).toHaveBeenCalledOnce();
});
