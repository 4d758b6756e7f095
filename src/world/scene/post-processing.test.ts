import { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { themeOf } from "./map-themes";
import { PostProcessing } from "./post-processing";
import "./engine-features";

function build(quality: "low" | "high"): { scene: Scene; post: PostProcessing } {
  const engine = new NullEngine();
  engine.getCaps().textureFloatRender = true;
  const scene = new Scene(engine);
  const camera = new ArcRotateCamera("eye", 0, 1, 10, Vector3.Zero(), scene);
  const post = new PostProcessing(scene, camera, themeOf("ova"), quality, quality === "low" ? "legacy" : "pbr");
  return { scene, post };
}

test("low quality grades the frame without any pass, and passes come and go with the quality", () => {
  const { scene, post } = build("low");
  const { imageProcessingConfiguration: grade } = scene;
  expect(post.passNames).toEqual([]);
  expect([grade.applyByPostProcess, grade.toneMappingEnabled, grade.vignetteEnabled]).toEqual([false, true, false]);
  post.setQuality("high");
  const few = post.passNames;
  expect(few.length).toBeGreaterThan(1);
  expect([grade.applyByPostProcess, grade.vignetteEnabled]).toEqual([true, true]);
  post.setQuality("ultra");
  expect(post.passNames.length).toBeGreaterThan(few.length);
  post.setQuality("low");
  expect(post.passNames).toEqual([]);
  expect([grade.applyByPostProcess, grade.vignetteEnabled]).toEqual([false, false]);
});
