import { FreeCamera } from "@babylonjs/core/Cameras/freeCamera";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { precompileShaders } from "./precompile-shaders";

test("what nobody has seen yet has its shader, and no frame compiles two", () => {
  const scene = new Scene(new NullEngine());
  new FreeCamera("eye", Vector3.Zero(), scene);
  const behind = ["wolf", "house", "tree"].map((name) => {
    const box = CreateBox(name, {}, scene);
    box.position.z = -50;
    box.material = new StandardMaterial(name, scene);
    return box;
  });
  precompileShaders(scene);
  const counts = [0];
  while (counts.length < 10) {
    scene.render();
    counts.push(behind.filter(({ subMeshes }) => subMeshes[0]!.effect).length);
  }
  expect(counts.at(-1)).toBe(behind.length);
  for (const [frame, count] of counts.slice(1).entries()) expect(count - counts[frame]!).toBeLessThanOrEqual(1);
});
