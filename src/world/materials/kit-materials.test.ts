import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { DirectionalLight } from "@babylonjs/core/Lights/directionalLight";
import { HemisphericLight } from "@babylonjs/core/Lights/hemisphericLight";
import type { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { kitMaterial } from "./kit-materials";

test("on low quality red cloth stays red in the brightest sun", () => {
  const scene = new Scene(new NullEngine());
  const [sky, sun] = [
    new HemisphericLight("sky", Vector3.Up(), scene),
    new DirectionalLight("sun", Vector3.Down(), scene),
  ];
  [sky.intensity, sun.intensity] = [0.65, 1.95];
  scene.ambientColor = new Color3(0.3, 0.3, 0.3);
  const { diffuseColor, ambientColor } = kitMaterial(scene, "canvasRed", false, false) as StandardMaterial;
  const lit = diffuseColor.scale(sky.intensity + sun.intensity).add(ambientColor.multiply(scene.ambientColor));
  const shown = (part: number) => Math.min(1, part); // the engine cuts off all above
  expect(shown(lit.r)).toBeGreaterThan(1.8 * shown(lit.b));
});
