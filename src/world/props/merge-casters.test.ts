import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { mergeCasters } from "./merge-casters";

test("one mesh throws the shadows of a part of the land, and is never in the frame", () => {
  const scene = new Scene(new NullEngine());
  const stand = (name: string, twoSided = false) => {
    const mesh = CreateBox(name, {}, scene);
    mesh.material = new StandardMaterial(name, scene);
    mesh.material.backFaceCulling = !twoSided;
    return mesh;
  };
  const alone = stand("kit_wood|5,0");
  const cloth = stand("town_cloth", true);
  const casters = mergeCasters([stand("town_stone"), stand("town_wood"), alone, cloth]);
  expect(casters.map((mesh) => [mesh.getTotalVertices(), mesh.layerMask !== 0])).toEqual([
    [48, false],
    [24, true],
    [24, true],
  ]);
  expect(casters.slice(1)).toEqual([alone, cloth]);
  expect(scene.meshes).toHaveLength(5);
});
