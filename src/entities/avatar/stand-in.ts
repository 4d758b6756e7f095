/** Simple shapes that are shown while a body's model is missing. */
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import { CreateCapsule } from "@babylonjs/core/Meshes/Builders/capsuleBuilder";
import { CreateCylinder } from "@babylonjs/core/Meshes/Builders/cylinderBuilder";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Scene } from "@babylonjs/core/scene";
import type { Rgb } from "#world/scene/rgb";

/** Only the first mesh of the result casts a shadow. */
export function buildStandIn(root: TransformNode, kind: "crystal" | "body", height: number, color: Rgb): Mesh[] {
  const scene = root.getScene();
  const meshes = kind === "crystal" ? crystal(scene, height, color) : capsule(scene, height, color);
  for (const mesh of meshes) {
    mesh.parent = root;
    mesh.isPickable = false;
  }
  return meshes;
}

function crystal(scene: Scene, height: number, color: Rgb): Mesh[] {
  const stone = CreateCylinder("crystal", { diameterTop: 0.2, diameterBottom: 1.8, height, tessellation: 5 }, scene);
  stone.convertToFlatShadedMesh();
  stone.position.y = height / 2;
  const glass = paint(scene, "crystalMat", color);
  glass.emissiveColor = glass.diffuseColor.scale(0.45);
  glass.specularColor = new Color3(0.6, 0.6, 0.8);
  stone.material = glass;

  const foot = CreateCylinder("crystalBase", { diameter: 2.2, height: 0.5, tessellation: 7 }, scene);
  foot.convertToFlatShadedMesh();
  foot.position.y = 0.25;
  foot.material = paint(scene, "crystalBaseMat", [0.35, 0.33, 0.32]);
  return [stone, foot];
}

function capsule(scene: Scene, height: number, color: Rgb): Mesh[] {
  const body = CreateCapsule("standIn", { radius: 0.22 * height, height }, scene);
  body.position.y = height / 2;
  body.material = paint(scene, "standInMat", color);
  const nose = CreateBox("standInNose", { width: 0.15, height: 0.15, depth: 0.35 }, scene);
  nose.position.set(0, 0.75 * height, 0.22 * height);
  nose.material = body.material;
  return [body, nose];
}

function paint(scene: Scene, name: string, [r, g, b]: Rgb): StandardMaterial {
  const material = new StandardMaterial(name, scene);
  material.diffuseColor = new Color3(r, g, b);
  return material;
}
