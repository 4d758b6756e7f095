import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { DirectionalLight } from "@babylonjs/core/Lights/directionalLight";
import { HemisphericLight } from "@babylonjs/core/Lights/hemisphericLight";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { sunlitLevel } from "./world-materials";

test.each([
  { place: "a bright noon", sky: 0.6, sun: 1.4, level: 0.5 },
  { place: "a dim hall", sky: 0.5, sun: 0.3, level: 1 },
])("colours take no more light than the engine draws: $place", ({ sky, sun, level }) => {
  const scene = new Scene(new NullEngine());
  new HemisphericLight("sky", Vector3.Up(), scene).intensity = sky;
  new DirectionalLight("sun", Vector3.Down(), scene).intensity = sun;
  scene.ambientColor = new Color3(0.3, 0.3, 0.3);
  expect(sunlitLevel(scene, false)).toBeCloseTo(level);
  expect(sunlitLevel(scene, true)).toBeLessThan(level);
});
