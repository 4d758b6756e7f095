import { Ray } from "@babylonjs/core/Culling/ray";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import "@babylonjs/core/Meshes/instancedMesh";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { freeCpuGeometry } from "./free-cpu-geometry";

test("the land is still drawn whole, and what stands on it can still be clicked", () => {
  const scene = new Scene(new NullEngine());
  const [wall, gate] = ["wall", "gate"].map((name) => CreateBox(name, {}, scene));
  const copy = wall!.createInstance("copy");
  wall!.isPickable = false;
  for (const mesh of [wall!, gate!]) mesh.freezeWorldMatrix();
  freeCpuGeometry(scene);

  expect(wall!.getIndices()).toHaveLength(0);
  for (const mesh of [wall!, copy, wall!.createInstance("later")]) {
    expect(mesh.subMeshes[0]!.indexCount).toBe(36);
    expect(mesh.getBoundingInfo().boundingBox.maximum.x).toBe(0.5);
  }
  const down = new Ray(new Vector3(0, 5, 0), Vector3.Down());
  expect(scene.pickWithRay(down)?.pickedMesh).toBe(gate);
});
