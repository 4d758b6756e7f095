import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { mergeMeshes } from "./merge-meshes";

test.each([1, 2])("%i mirrored part(s) come out the right way round, and the next copy does too", (count) => {
  const scene = new Scene(new NullEngine());
  const model = CreateBox("model", {}, scene);
  const before = Array.from(model.getIndices()!);
  const mirror = new TransformNode("mirror", scene);
  mirror.scaling.z = -1;
  const copies = Array.from({ length: count }, (_, i) => model.clone(`copy${i}`, mirror));
  const merged = mergeMeshes(copies)!;
  expect(Math.sign(volumeOf(merged))).toBe(Math.sign(volumeOf(model)));
  expect(Array.from(model.getIndices()!)).toEqual(before);
});

/** Below 0 for a body that is inside out. */
function volumeOf(mesh: Mesh): number {
  const positions = mesh.getVerticesData("position")!;
  const indices = mesh.getIndices()!;
  let volume = 0;
  for (let i = 0; i < indices.length; i += 3) {
    const [a, b, c] = [0, 1, 2].map((k) => 3 * indices[i + k]!) as [number, number, number];
    volume +=
      positions[a]! * (positions[b + 1]! * positions[c + 2]! - positions[b + 2]! * positions[c + 1]!) +
      positions[a + 1]! * (positions[b + 2]! * positions[c]! - positions[b]! * positions[c + 2]!) +
      positions[a + 2]! * (positions[b]! * positions[c + 1]! - positions[b + 1]! * positions[c]!);
  }
  return volume;
}
