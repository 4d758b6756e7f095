/** Plain colours of the scene, and what physically based materials become on low quality. */
import { Material } from "@babylonjs/core/Materials/material";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { CreateTorus } from "@babylonjs/core/Meshes/Builders/torusBuilder";
import type { Scene } from "@babylonjs/core/scene";
import { PBR_MULTIPLIERS } from "#world/scene/map-themes";
import type { Rgb } from "#world/scene/rgb";

export interface PlainLook {
  /** Shine; 0.05 when absent. */
  spec?: number;
  emissive?: Rgb;
}

const PROP_ROUGHNESS = 0.9;

/** PBR or standard, by the flag. */
export function worldMaterial(
  scene: Scene,
  pbr: boolean,
  name: string,
  color: Rgb,
  look: PlainLook = {},
): PBRMaterial | StandardMaterial {
  if (!pbr) return plainMaterial(scene, name, color, look);
  const material = new PBRMaterial(name, scene);
  material.albedoColor = new Color3(...color).toLinearSpace().scale(PBR_MULTIPLIERS.albedo);
  material.metallic = 0;
  material.roughness = (look.spec ?? 0) > 0.1 ? 0.45 : PROP_ROUGHNESS;
  if (look.emissive) material.emissiveColor = new Color3(...look.emissive).toLinearSpace();
  return material;
}

export function plainMaterial(
  scene: Scene,
  name: string,
  color: Rgb,
  { spec = 0.05, emissive }: PlainLook = {},
): StandardMaterial {
  const material = new StandardMaterial(name, scene);
  material.diffuseColor = new Color3(...color);
  material.specularColor = new Color3(spec, spec, spec);
  if (emissive) material.emissiveColor = new Color3(...emissive);
  return material;
}

/** A flat glowing ring on the ground. */
export function glowTorus(
  scene: Scene,
  x: number,
  y: number,
  z: number,
  radius: number,
  color: Rgb,
  name: string,
): void {
  const ring = CreateTorus(name, { diameter: 2 * radius, thickness: 0.07, tessellation: 64 }, scene);
  ring.scaling.y = 0.12;
  ring.position.set(x, y, z);
  ring.isPickable = false;
  const material = new StandardMaterial(name, scene);
  material.disableLighting = true;
  material.emissiveColor = new Color3(...color);
  material.alpha = 0.55;
  ring.material = material;
}

/**
 * Brightness of albedo textures in standard materials, and of the ambient light on them. The GPU decodes these textures
 * from sRGB, but standard materials don't encode the result again: it would be darker than it was painted.
 */
const LEGACY_COPY: { level: number; fill: Rgb } = { level: 1.7, fill: [1.4, 1.4, 1.4] };
const LEGACY_COPIES: readonly { name: RegExp; level: number; fill: Rgb; tint?: Rgb; glow: Rgb }[] = [
  { name: /^leafcards_/, level: 2.8, fill: [1.9, 1.995, 1.805], tint: [1, 1.04, 0.94], glow: [0.06, 0.08, 0.03] },
  { name: /^deadbark_.*grey/, level: 2.9, fill: [2.2, 2.2, 2.2], glow: [0.05, 0.05, 0.055] },
  { name: /^deadbark_.*charred/, level: 2.4, fill: [1.9, 1.9, 1.9], glow: [0.03, 0.022, 0.018] },
];

const legacyCopies = new WeakMap<PBRMaterial, StandardMaterial>();

/** The standard copy of a PBR material; shared by all callers until it is frozen. */
export function legacyMaterialFrom(scene: Scene, source: PBRMaterial): StandardMaterial {
  const known = legacyCopies.get(source);
  if (known && !known.isFrozen) return known;
  const look = LEGACY_COPIES.find(({ name }) => name.test(source.name));
  const { level, fill } = look ?? LEGACY_COPY;
  const copy = new StandardMaterial(`${source.name}_legacy`, scene);
  copy.diffuseColor = new Color3(...(look?.tint ?? [1, 1, 1]));
  copy.specularColor = new Color3(0.03, 0.03, 0.03);
  copy.ambientColor = new Color3(...fill);
  if (look) copy.emissiveColor = new Color3(...look.glow);
  copy.backFaceCulling = source.backFaceCulling;
  copy.sideOrientation = source.sideOrientation;
  const texture = source.albedoTexture;
  if (texture) {
    texture.level = level;
    copy.diffuseTexture = texture;
    if (source.transparencyMode === Material.MATERIAL_ALPHATEST || source.needAlphaTesting()) {
      texture.hasAlpha = true;
      copy.useAlphaFromDiffuseTexture = true;
      copy.alphaCutOff = source.alphaCutOff;
      copy.transparencyMode = Material.MATERIAL_ALPHATEST;
    }
  } else {
    copy.diffuseColor = source.albedoColor.toGammaSpace();
  }
  legacyCopies.set(source, copy);
  return copy;
}
