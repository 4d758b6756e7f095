import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { DirectionalLight } from "@babylonjs/core/Lights/directionalLight";
import { HemisphericLight } from "@babylonjs/core/Lights/hemisphericLight";
import type { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { Scene } from "@babylonjs/core/scene";
import { beforeEach, expect, test } from "vitest";
import { type KitMaterial, kitMaterial } from "./kit-materials";

let scene: Scene;
beforeEach(() => {
  scene = new Scene(new NullEngine());
  scene.ambientColor = new Color3(0.3, 0.3, 0.3);
  new HemisphericLight("sky", Vector3.Up(), scene).intensity = 0.65;
  new DirectionalLight("sun", Vector3.Down(), scene).intensity = 1.95;
});

/** What the player sees in the sun: the engine cuts off all above 1. */
function inTheSun(key: KitMaterial): Color3 {
  const { diffuseColor, ambientColor } = kitMaterial(scene, key, false, false) as StandardMaterial;
  const lit = diffuseColor.scale(2.6).add(ambientColor.multiply(scene.ambientColor));
  return new Color3(Math.min(1, lit.r), Math.min(1, lit.g), Math.min(1, lit.b));
}

test("on low quality red cloth stays red in the brightest sun, and iron bars can be seen", () => {
  const cloth = inTheSun("canvasRed");
  expect(cloth.r).toBeGreaterThan(1.8 * cloth.b);
  expect(inTheSun("iron").r).toBeGreaterThan(0.5);
});
