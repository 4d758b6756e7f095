// @vitest-environment happy-dom
import { FreeCamera } from "@babylonjs/core/Cameras/freeCamera";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Effect } from "@babylonjs/core/Materials/effect";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import { Scene } from "@babylonjs/core/scene";
import { expect, test, vi } from "vitest";
import { liftCurtain } from "./curtain";

/** Renders a frame at each of these times (ms) and returns, for each, whether the curtain fades by then. */
function fadesAfter(scene: Scene, times: readonly number[]): boolean[] {
  const curtain = document.createElement("div");
  const fade = vi.fn(() => ({ onfinish: null }));
  Object.assign(curtain, { animate: fade });
  const clock = vi.spyOn(performance, "now");
  liftCurtain(curtain, scene, []);
  return times.map((after) => {
    clock.mockReturnValue(1000 + after);
    scene.render();
    return fade.mock.calls.length > 0;
  });
}

function sceneWithHouse(z: number): { scene: Scene; house: Mesh } {
  const scene = new Scene(new NullEngine());
  new FreeCamera("eye", Vector3.Zero(), scene);
  const house = CreateBox("house", {}, scene);
  house.position.z = z;
  house.material = new StandardMaterial("wall", scene);
  return { scene, house };
}

test.each([
  { rule: "stays while something in view has no shader yet", z: 10, frames: [3000, 7000], gone: 8000 },
  { rule: "does not wait for long for what is behind the player", z: -10, frames: [2000], gone: 2500 },
])("$rule", ({ z, frames, gone }) => {
  const { scene } = sceneWithHouse(z);
  scene.getEngine().areAllEffectsReady = () => false;
  const isReady = vi.spyOn(Effect.prototype, "isReady").mockReturnValue(false);
  expect(fadesAfter(scene, [0, ...frames, gone])).toEqual([false, ...frames.map(() => false), true]);
  isReady.mockRestore();
});

test("does not wait for the fine model of what is drawn as a coarser one", async () => {
  const { scene, house } = sceneWithHouse(10);
  const hut = house.clone("hut");
  house.addLODLevel(5, hut);
  await vi.waitUntil(() => hut.isReady(true));
  expect(fadesAfter(scene, [0])).toEqual([true]);
});
