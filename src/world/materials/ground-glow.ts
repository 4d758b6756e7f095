/** Light that lies on the ground: it follows the terrain, hides nothing and needs no lamp. */

import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { DynamicTexture } from "@babylonjs/core/Materials/Textures/dynamicTexture";
import type { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { CreateGround } from "@babylonjs/core/Meshes/Builders/groundBuilder";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Scene } from "@babylonjs/core/scene";
import type { Rgb } from "#world/scene/rgb";
import { attachTerrainDrape } from "./terrain-drape";

const SIZE = 64;
/** Finer than the terrain, which bends every two metres. */
const METRES_A_PART = 1.3;

/** White, fading from the middle to the rim. Each stop: share of the radius, opacity. */
export function radialTexture(
  scene: Scene,
  name: string,
  stops: readonly (readonly [at: number, alpha: number])[],
): DynamicTexture {
  const texture = new DynamicTexture(name, SIZE, scene, true);
  const context = texture.getContext() as CanvasRenderingContext2D;
  const middle = SIZE / 2;
  const light = context.createRadialGradient(middle, middle, 0, middle, middle, middle);
  for (const [at, alpha] of stops) light.addColorStop(at, `rgba(255, 255, 255, ${alpha})`);
  context.clearRect(0, 0, SIZE, SIZE);
  context.fillStyle = light;
  context.fillRect(0, 0, SIZE, SIZE);
  texture.update();
  texture.hasAlpha = true;
  return texture;
}

export function groundGlowMaterial(
  scene: Scene,
  name: string,
  [r, g, b]: Rgb,
  shape: Texture,
  alpha: number,
): StandardMaterial {
  const material = new StandardMaterial(name, scene);
  material.disableLighting = true;
  material.diffuseColor = material.specularColor = Color3.Black();
  material.emissiveColor = new Color3(r, g, b);
  material.opacityTexture = shape;
  material.alpha = alpha;
  material.disableDepthWrite = true;
  material.zOffset = -2;
  return attachTerrainDrape(material);
}

/** A square of light; place it at the height of the ground. */
export function groundGlow(scene: Scene, name: string, side: number, material: StandardMaterial): Mesh {
  const glow = CreateGround(name, { width: side, height: side, subdivisions: Math.ceil(side / METRES_A_PART) }, scene);
  glow.material = material;
  glow.isPickable = false;
  return glow;
}
