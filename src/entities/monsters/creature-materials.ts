/** Materials of beasts and dragons: less shiny than gear, with a slight sheen of fur, or with scales. */
import type { Material } from "@babylonjs/core/Materials/material";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { rememberPlain, type TintedMaterials } from "#entities/gear/tinted-materials";
import type { ModelCache } from "#entities/models/model-cache";
import { copyMaterial } from "#world/materials/copy-material";
import type { Rgb } from "#world/scene/rgb";
import type { MonsterLook, SkinPart } from "./monster-looks";

const CREATURE_ROUGHNESS = 0.88;
const CREATURE_SHEEN = 0.1;
const WHITE: Rgb = [1, 1, 1];

export class CreatureMaterials {
  private readonly copies = new Map<string, Material>();

  constructor(
    private readonly models: ModelCache,
    private readonly tints: TintedMaterials,
  ) {}

  creatureMat(material: Material, tint: Rgb): Material {
    if (this.models.lowDetail || !(material instanceof PBRMaterial)) return this.tints.tintedMat(material, tint);
    const dyed = this.copy(material, `crea|${material.uniqueId}|${tint.join(",")}`, "_crea", (copy) => {
      const [r, g, b] = tint;
      const most = Math.max(r, g, b, 0.01);
      copy.albedoColor = copy.albedoColor.multiply(new Color3(r, g, b));
      copy.roughness = Math.min(copy.roughness ?? 1, CREATURE_ROUGHNESS);
      copy.sheen.isEnabled = true;
      copy.sheen.intensity = CREATURE_SHEEN;
      copy.sheen.color = new Color3(0.35 + (0.6 * r) / most, 0.3 + (0.58 * g) / most, 0.26 + (0.54 * b) / most);
      copy.sheen.roughness = 0.3;
    });
    // Treated as copies of one material, so that they are drawn together: their sheens hardly differ.
    if (tint !== WHITE) rememberPlain(dyed, this.creatureMat(material, WHITE));
    return dyed;
  }

  skinnedMat(material: Material, skin: NonNullable<MonsterLook["skin"]>): Material {
    if (!(material instanceof PBRMaterial)) return material;
    const part = /membrane/i.test(material.name) ? skin.membrane : skin.scales;
    const key = `skin|${material.uniqueId}|${JSON.stringify(part)}`;
    return this.copy(material, key, "_skin", (copy) => this.applySkin(copy, part));
  }

  private applySkin(copy: PBRMaterial, part: SkinPart): void {
    const { gearEnvironment } = this.models;
    const sceneEnvironment = copy.getScene().environmentTexture;
    copy.albedoColor = new Color3(...part.albedo);
    copy.metallic = part.metallic;
    copy.roughness = part.roughness;
    if (copy.bumpTexture && part.bump !== undefined) {
      // Cloned, because `level` is a property of the texture, and the parts of a body need different values.
      copy.bumpTexture = copy.bumpTexture.clone();
      if (copy.bumpTexture) copy.bumpTexture.level = part.bump;
    }
    if (copy.albedoTexture && part.occlusion !== undefined) {
      copy.ambientTexture = copy.albedoTexture;
      copy.ambientTextureStrength = part.occlusion;
    }
    if (!sceneEnvironment && gearEnvironment && part.metallic > 0.2) {
      copy.reflectionTexture = gearEnvironment.texture;
      copy.environmentIntensity = gearEnvironment.intensity * 1.25;
    }
    if (part.env !== undefined) copy.environmentIntensity *= part.env;
    if (part.clearcoat !== undefined && sceneEnvironment) {
      copy.clearCoat.isEnabled = true;
      copy.clearCoat.intensity = part.clearcoat;
      copy.clearCoat.roughness = 0.12;
    }
  }

  private copy(material: PBRMaterial, key: string, ending: string, paint: (copy: PBRMaterial) => void): Material {
    let copy = this.copies.get(key);
    if (!copy) {
      copy = copyMaterial(material, material.name + ending, paint);
      this.copies.set(key, copy);
    }
    return copy;
  }
}
