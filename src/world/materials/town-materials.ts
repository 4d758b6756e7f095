/** Surfaces of the town's houses and walls. */
import type { Material } from "@babylonjs/core/Materials/material";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import type { Scene } from "@babylonjs/core/scene";
import { surfaceTexture } from "./surface-texture";
import { SURFACE_FOLDER } from "./texture-sets";

/** `tile`: metres a repeat; `lift`: brightness; `env`: share of the sky's light. */
export const TOWN_SURFACES = {
  stone: { texture: "castle_wall_varriation", tile: 3, lift: 1.15, env: 1 },
  plaster: { texture: "plastered_stone_wall", tile: 3, lift: 2, env: 1.7 },
  wood: { texture: "medieval_wood", tile: 2, lift: 1.35, env: 1.5 },
  thatch: { texture: "thatch_roof_angled", tile: 2.5, lift: 1.35, env: 1 },
  slate: { texture: "roof_slates_02", tile: 2, lift: 1.1, env: 1 },
  planks: { texture: "weathered_planks", tile: 2, lift: 1.4, env: 1.6 },
  cloth: { texture: "quatrefoil_jacquard_fabric", tile: 0.9, lift: 0.75, env: 1.3 },
} as const;

export type TownMaterial = keyof typeof TOWN_SURFACES;

export function townMaterial(scene: Scene, key: TownMaterial, pbr: boolean, normals: boolean): Material {
  const { texture, lift, env } = TOWN_SURFACES[key];
  const file = SURFACE_FOLDER + texture;
  if (!pbr) {
    const material = new StandardMaterial(`real_${key}`, scene);
    const level = Math.sqrt(lift);
    material.diffuseTexture = surfaceTexture(scene, `${file}_Color.jpg`, "color", () => {
      material.diffuseTexture = null;
    });
    material.diffuseColor.set(level, level, level);
    material.specularColor.set(0.04, 0.04, 0.04);
    material.ambientColor.set(1, 1, 1);
    return material;
  }
  const material = new PBRMaterial(`real_${key}`, scene);
  material.albedoColor.set(lift, lift, lift);
  material.environmentIntensity = env;
  setSurfaceMaps(scene, material, file, normals);
  return material;
}

/** The colour textures of all town materials. */
export function townTextures(): string[] {
  return Object.values(TOWN_SURFACES).map(({ texture }) => `${SURFACE_FOLDER}${texture}_Color.jpg`);
}

/** Colour, normals, and one texture for ambient occlusion, roughness and metal. */
export function setSurfaceMaps(scene: Scene, material: PBRMaterial, file: string, normals: boolean): void {
  material.albedoTexture = surfaceTexture(scene, `${file}_Color.jpg`, "color", () => {
    material.albedoTexture = null;
  });
  if (normals) {
    material.bumpTexture = surfaceTexture(scene, `${file}_NormalGL.jpg`, "data", () => {
      material.bumpTexture = null;
    });
  }
  material.metallic = material.roughness = 1;
  material.useAmbientOcclusionFromMetallicTextureRed = true;
  material.useRoughnessFromMetallicTextureGreen = true;
  material.useRoughnessFromMetallicTextureAlpha = false;
  material.useMetallnessFromMetallicTextureBlue = true;
  material.metallicTexture = surfaceTexture(scene, `${file}_ARM.jpg`, "data", () => {
    material.metallicTexture = null;
    material.metallic = 0;
  });
}
