import { FreeCamera } from "@babylonjs/core/Cameras/freeCamera";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { DirectionalLight } from "@babylonjs/core/Lights/directionalLight";
import { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import "./engine-features";
import { castInFullDetail } from "./sun-shadows";

test("a tree drawn at a coarse level of detail casts the shadow of the fine one", () => {
  const scene = new Scene(new NullEngine());
  const eye = new FreeCamera("eye", Vector3.Zero(), scene);
  const shadows = new ShadowGenerator(64, new DirectionalLight("sun", Vector3.Down(), scene));
  castInFullDetail(shadows, scene);
  const fine = CreateBox("fine", {}, scene);
  const coarse = CreateBox("coarse", {}, scene);
  fine.addLODLevel(38, coarse);
  const tree = fine.createInstance("tree");
  tree.position.z = 45;
  tree.computeWorldMatrix(true);
  expect(tree.getLOD(eye)).toBe(coarse);
  expect(tree.getLOD(shadows.getShadowMap()!.cameraForLOD!)).toBe(fine);
  expect(scene.cameras).toEqual([eye]);
});
