/** Cache of coloured copies of materials. Equal colours share a copy, which lives as long as the scene. */
import type { Material } from "@babylonjs/core/Materials/material";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { copyMaterial } from "#world/materials/copy-material";
import type { Rgb } from "#world/scene/rgb";

const plainOnes = new WeakMap<Material, Material>();

/** The original material, if this one is a copy that differs only in its colours; else the material itself. */
export function plainMaterial(material: Material): Material {
  return plainOnes.get(material) ?? material;
}

export function rememberPlain(copy: Material, material: Material): void {
  if (copy !== material) plainOnes.set(copy, plainMaterial(material));
}

/** Call it when a copy is changed in more than its colours. */
export function forgetPlain(copy: Material): void {
  plainOnes.delete(copy);
}

export class TintedMaterials {
  private readonly tintMats = new Map<string, Material>();

  /** Returns a shared copy: never dispose it. The tint is multiplied with the material's colour, the glow is added. */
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
