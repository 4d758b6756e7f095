import "@babylonjs/core/Meshes/thinInstanceMesh";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { CreateGround } from "@babylonjs/core/Meshes/Builders/groundBuilder";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { GroundShades } from "./ground-shades";

test("lies under everybody of a growing crowd, and nowhere when nobody is there", () => {
  const scene = new Scene(new NullEngine());
  const mesh = CreateGround("shade", { width: 1, height: 1 }, scene);
  const shades = new GroundShades(mesh);
  const body = new TransformNode("body", scene);
  for (const crowd of [3, 200, 0, 1]) {
    shades.begin();
    for (let i = 0; i < crowd; i++) {
      body.position.x = i;
      shades.add(body, { width: 2, length: 3, shown: true });
    }
    shades.end();
    expect(mesh.isVisible).toBe(crowd > 0);
    const { instancesCount, matrixData } = mesh._thinInstanceDataStorage;
    expect(instancesCount).toBe(crowd);
    for (let i = 0; i < crowd; i++) {
      const [width, length, x, y] = [0, 10, 12, 13].map((cell) => matrixData![16 * i + cell]!);
      expect([width, length, x]).toEqual([2, 3, i]);
      expect(y).toBeGreaterThan(0);
    }
  }
});
