/** Coloured copies of materials: one for all who ask alike, kept as long as the scene. */
import type { Material } from "@babylonjs/core/Materials/material";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { copyMaterial } from "#world/materials/copy-material";
import type { Rgb } from "#world/scene/rgb";

const plainOnes = new WeakMap<Material, Material>();

/** The one from which a copy differs in nothing but its colours. */
export function plainMaterial(material: Material): Material {
  return plainOnes.get(material) ?? material;
}

export function rememberPlain(copy: Material, material: Material): void {
  if (copy !== material) plainOnes.set(copy, plainMaterial(material));
}

/** It differs in more than its colours by now. */
export function forgetPlain(copy: Material): void {
  plainOnes.delete(copy);
}

export class TintedMaterials {
  private readonly tintMats = new Map<string, Material>();

  /** Never dispose what you get. A tint multiplies, a glow is added. */
  tintedMat(material: Material, tint: Rgb | null, glow: Rgb | null = null): Material {
    const key = tintKey(material.uniqueId, tint, glow);
    let copy = this.tintMats.get(key);
    if (!copy) {
      copy = copyMaterial(material, `${material.name}_tint`, (own) => paint(own, tint, glow));
      rememberPlain(copy, material);
      this.tintMats.set(key, copy);
    }
    return copy;
  }
}

function tintKey(materialId: number, tint: Rgb | null, glow: Rgb | null): string {
  return `${materialId}|${tint ? tint.join(",") : "-"}${glow ? `|g${glow.join(",")}` : ""}`;
}

function paint(copy: Material, tint: Rgb | null, glow: Rgb | null): void {
  if (copy instanceof PBRMaterial) {
    if (tint) copy.albedoColor = copy.albedoColor.multiply(new Color3(...tint));
    if (glow) copy.emissiveColor = copy.emissiveColor.add(new Color3(...glow));
  } else if (copy instanceof StandardMaterial) {
    if (tint) copy.diffuseColor = copy.diffuseColor.multiply(new Color3(...tint));
    if (glow) copy.emissiveColor = copy.emissiveColor.add(new Color3(...glow));
  }
}
