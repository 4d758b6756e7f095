/** Puts the game's own effects on materials: each at most once, and a failure only costs the effect. */
import type { Material } from "@babylonjs/core/Materials/material";
import { MultiMaterial } from "@babylonjs/core/Materials/multiMaterial";
import { PBRBaseMaterial } from "@babylonjs/core/Materials/PBR/pbrBaseMaterial";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import type { Scene } from "@babylonjs/core/scene";
import { CloudShadePlugin } from "./plugins/cloud-shade-plugin";
import { RimPlugin } from "./plugins/rim-plugin";
import { SnowPlugin } from "./plugins/snow-plugin";
import { WIND_REACH, WindPlugin } from "./plugins/wind-plugin";

/** Physically based materials only. True when the effect is on the material. */
function attacher(failure: string, Plugin: new (material: Material) => object): (material: Material | null) => boolean {
  const attached = new WeakSet<Material>();
  return (material) => {
    if (!(material instanceof PBRBaseMaterial)) return false;
    if (attached.has(material)) return true;
    attached.add(material);
    try {
      new Plugin(material);
      return true;
    } catch (error) {
      console.warn(failure, material.name, error);
      return false;
    }
  };
}

/** While `RIM_LIGHT.on`, for every material of a character. */
export const attachRimLight = attacher("Kenar ışığı eklenemedi:", RimPlugin);
export const attachWind = attacher("Rüzgâr eklenemedi:", WindPlugin);
/** For the ground and what grows on it. */
export const attachCloudShade = attacher("Bulut gölgesi eklenemedi:", CloudShadePlugin);

/**
 * Alpha of a vertex colour: the foot of a plant stands still, its top sways. Wants `hasVertexAlpha` of the mesh off.
 */
export function swayWeight(heightAboveBase: number, propHeight: number): number {
  const height = Math.max(0.05, propHeight);
  const rise = Math.min(Math.max((heightAboveBase / height - 0.15) / 0.85, 0), 1);
  return 1 - (rise * rise * Math.min(0.14, 0.02 + 0.02 * height)) / WIND_REACH;
}

/** Snow on props and on everything that is built, but not on ice. */
export function applySnowCover(scene: Scene): void {
  snowCoverMeshes(scene, (name) => /^(real_|kit_(?!ice))/.test(name));
}

export function snowCoverMeshes(scene: Scene, filter: (name: string) => boolean): void {
  for (const material of solidMaterials(scene, filter)) new SnowPlugin(material);
}

/** The opaque materials of all meshes whose names pass the filter. */
export function solidMaterials(scene: Scene, filter: (name: string) => boolean): Set<Material> {
  const found = new Set<Material>();
  for (const { name, material } of scene.meshes) {
    if (!material || !filter(name)) continue;
    for (const part of material instanceof MultiMaterial ? material.subMaterials : [material]) {
      if (!part || part.alpha < 1) continue;
      if (part instanceof PBRBaseMaterial || part instanceof StandardMaterial) found.add(part);
    }
  }
  return found;
}
