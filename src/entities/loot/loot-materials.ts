/** Cache of the drops' materials: cloth, leather, gold, light. They are shared, so never change or dispose them. */
import { Constants } from "@babylonjs/core/Engines/constants";
import type { Material } from "@babylonjs/core/Materials/material";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import type { Scene } from "@babylonjs/core/scene";
import type { ModelCache } from "#entities/models/model-cache";
import { copyMaterial } from "#world/materials/copy-material";
import { attachTerrainDrape } from "#world/materials/terrain-drape";
import { SURFACE_FOLDER } from "#world/materials/texture-sets";
import type { Rgb } from "#world/scene/rgb";
import { beamTexture, coinRelief, ringTexture, starTexture } from "./loot-textures";

const LOOT_FOLDER = "/assets/loot/";
/** Materials without reflections glow with this share of their colour, so that they are never black. */
const OWN_LIGHT = 0.16;

/** Cache key of a colour. Rounded, so that nearly equal colours share materials and meshes. */
export function colorKey(color: Rgb | null): string {
  return color ? color.map((channel) => channel.toFixed(2)).join(",") : "plain";
}

export class LootMaterials {
  readonly starTex: Texture;
  private readonly made = new Map<string, Material>();
  private readonly textures = new Map<string, Texture>();

  constructor(
    private readonly scene: Scene,
    private readonly models: ModelCache,
  ) {
    this.starTex = starTexture(scene);
  }

  gold(): Material {
    return this.metal("gold", (gold) => {
      gold.albedoTexture = this.texture(`${LOOT_FOLDER}gold_Color.jpg`);
      packed(gold, this.texture(`${LOOT_FOLDER}gold_ORM.jpg`));
      gold.metallic = 1;
      gold.roughness = 0.45;
      gold.bumpTexture = this.drawn("coinNormal", coinRelief);
      gold.albedoColor.set(0.9, 0.62, 0.24);
      gold.emissiveColor.set(0.05, 0.028, 0.005);
    });
  }

  /** Material of the mound below the coins, which are too few to fill the pile. */
  goldMass(): Material {
    return this.metal("goldMass", (gold) => {
      gold.albedoTexture = this.texture(`${LOOT_FOLDER}gold_Color.jpg`, 3);
      gold.bumpTexture = this.texture(`${LOOT_FOLDER}gold_NormalGL.jpg`, 3);
      gold.metallic = 1;
      gold.roughness = 0.42;
      gold.albedoColor.set(0.55, 0.4, 0.18);
    });
  }

  brass(): Material {
    return this.metal("brass", (brass) => {
      brass.albedoColor.set(0.9, 0.6, 0.24);
      brass.metallic = 1;
      brass.roughness = 0.38;
    });
  }

  steel(): Material {
    return this.metal("steel", (steel) => {
      steel.albedoColor.set(0.45, 0.46, 0.5);
      steel.metallic = 1;
      steel.roughness = 0.5;
    });
  }

  glass(): Material {
    return this.metal("glass", (glass) => {
      glass.albedoColor.set(0.85, 0.92, 0.95);
      glass.alpha = 0.28;
      glass.transparencyMode = PBRMaterial.PBRMATERIAL_ALPHABLEND;
      glass.useRadianceOverAlpha = glass.useSpecularOverAlpha = true;
      glass.roughness = 0.04;
      glass.environmentIntensity *= 2.2;
    });
  }

  leather(tint: Rgb | null): Material {
    return this.matt(`leather_${colorKey(tint)}`, (leather) => {
      this.surface(leather, `${LOOT_FOLDER}leather`, 0.5);
      packed(leather, this.texture(`${LOOT_FOLDER}leather_ARM.jpg`, 0.5));
      leather.metallic = leather.roughness = 1;
      const [r, g, b] = tint ? tint.map((channel) => 1.6 * (0.55 + 0.45 * channel)) : [1.5, 1.35, 1.2];
      leather.albedoColor.set(r!, g!, b!);
    });
  }

  cloth(tint: Rgb | null): Material {
    return this.matt(`cloth_${colorKey(tint)}`, (cloth) => {
      this.surface(cloth, `${SURFACE_FOLDER}hessian_380`, 0.6);
      cloth.roughness = 0.95;
      const [r, g, b] = tint ? tint.map((channel) => 0.5 + 0.5 * channel) : [0.9, 0.85, 0.78];
      cloth.albedoColor.set(r!, g!, b!);
    });
  }

  oreRock(): Material {
    return this.matt("oreRock", (rock) => {
      this.surface(rock, `${SURFACE_FOLDER}dark_rock`, 0.4);
      rock.roughness = 0.85;
    });
  }

  chestWood(): Material {
    return this.matt("chestWood", (wood) => {
      wood.albedoTexture = this.texture(`${SURFACE_FOLDER}medieval_wood_Color.jpg`);
    });
  }

  /** `glow`: the material glows with this share of its colour. */
  plain(kind: string, color: Rgb, roughness: number, glow = 0): Material {
    return this.matt(`${kind}_${colorKey(color)}`, (material) => {
      material.albedoColor.set(...color);
      material.albedoColor.scaleToRef(glow, material.emissiveColor);
      material.roughness = roughness;
      material.backFaceCulling = kind !== "fluid";
    });
  }

  gem(color: Rgb): Material {
    return this.matt(`gem_${colorKey(color)}`, (material) => {
      material.albedoColor.set(...color);
      material.albedoColor.scaleToRef(0.45, material.emissiveColor);
      material.roughness = 0.08;
      material.metallic = 0.1;
    });
  }

  beamLight(color: Rgb, alpha: number): Material {
    return this.additive(`beam_${colorKey(color)}_${alpha}`, this.drawn("beam", beamTexture), color, alpha);
  }

  ringLight(color: Rgb, alpha: number): Material {
    const material = this.additive(`ring_${colorKey(color)}_${alpha}`, this.drawn("ring", ringTexture), color, alpha);
    material.zOffset = -3;
    return attachTerrainDrape(material);
  }

  glint(): Material {
    return this.additive("glint", this.starTex, [1, 0.86, 0.55], 1);
  }

  /** Rings are too small for visible reflections, so they glow a little. */
  ringMat(material: Material, tint: Rgb | null): Material {
    return this.copy(material, `ring|${colorKey(tint)}`, (metal) => {
      if (tint) metal.albedoColor.multiplyInPlace(new Color3(...tint));
      metal.metallic = 0.55;
      metal.emissiveColor = metal.albedoColor.scale(0.18);
      metal.emissiveTexture = metal.albedoTexture;
    });
  }

  glowing(material: Material, glow: number): Material {
    if (!(material instanceof PBRMaterial) || !material.emissiveTexture || glow === 1) return material;
    return this.copy(material, `glow|${glow}`, (rune) => rune.emissiveColor.set(glow, glow, glow));
  }

  dispose(): void {
    for (const material of this.made.values()) material.dispose();
    for (const texture of this.textures.values()) texture.dispose();
    this.starTex.dispose();
  }

  private copy(material: Material, look: string, setUp: (copy: PBRMaterial) => void): Material {
    if (!(material instanceof PBRMaterial)) return material;
    return this.once(`${material.uniqueId}|${look}`, () => copyMaterial(material, `${material.name}_loot`, setUp));
  }

  private metal(key: string, setUp: (material: PBRMaterial) => void): Material {
    return this.once(key, () => {
      const material = this.pbr(key);
      const environment = this.models.gearEnvironment;
      if (environment) {
        material.reflectionTexture = environment.texture;
        material.environmentIntensity = Math.min(environment.intensity, 1.1) * 0.75;
      }
      setUp(material);
      return material;
    });
  }

  private matt(key: string, setUp: (material: PBRMaterial) => void): Material {
    return this.once(key, () => {
      const material = this.pbr(key);
      setUp(material);
      if (!this.scene.environmentTexture && material.emissiveColor.equals(Color3.BlackReadOnly)) {
        material.emissiveColor = material.albedoColor.scale(OWN_LIGHT);
        material.emissiveTexture = material.albedoTexture;
      }
      return material;
    });
  }

  private pbr(key: string): PBRMaterial {
    const material = new PBRMaterial(`loot_${key}`, this.scene);
    material.metallic = 0;
    material.roughness = 0.8;
    return material;
  }

  private additive(key: string, shape: Texture, [r, g, b]: Rgb, alpha: number): StandardMaterial {
    return this.once(key, () => {
      const material = new StandardMaterial(`loot_${key}`, this.scene);
      material.diffuseColor = material.specularColor = Color3.Black();
      material.emissiveColor.set(r, g, b);
      material.opacityTexture = shape;
      material.alpha = alpha;
      material.disableLighting = true;
      material.backFaceCulling = false;
      material.disableDepthWrite = true;
      material.alphaMode = Constants.ALPHA_ADD;
      return material;
    });
  }

  private once<M extends Material>(key: string, make: () => M): M {
    let material = this.made.get(key);
    if (!material) {
      material = make();
      this.made.set(key, material);
    }
    return material as M;
  }

  private surface(material: PBRMaterial, path: string, repeat: number): void {
    material.albedoTexture = this.texture(`${path}_Color.jpg`, repeat);
    material.bumpTexture = this.texture(`${path}_NormalGL.jpg`, repeat);
  }

  private texture(path: string, repeat = 1): Texture {
    return this.drawn(`${path}|${repeat}`, (scene) => {
      const texture = new Texture(path, scene);
      texture.uScale = texture.vScale = repeat;
      return texture;
    });
  }

  private drawn(key: string, draw: (scene: Scene) => Texture): Texture {
    let texture = this.textures.get(key);
    if (!texture) {
      texture = draw(this.scene);
      this.textures.set(key, texture);
    }
    return texture;
  }
}

/** Uses one texture for three values: ambient occlusion in red, roughness in green, metalness in blue. */
function packed(material: PBRMaterial, texture: Texture): void {
  material.metallicTexture = texture;
  material.useAmbientOcclusionFromMetallicTextureRed = true;
  material.useRoughnessFromMetallicTextureGreen = true;
  material.useMetallnessFromMetallicTextureBlue = true;
}
