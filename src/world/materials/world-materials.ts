/** Plain colours of the scene, and what physically based materials become on low quality. */
import { Material } from "@babylonjs/core/Materials/material";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { CreateTorus } from "@babylonjs/core/Meshes/Builders/torusBuilder";
import type { Scene } from "@babylonjs/core/scene";
import { PBR_MULTIPLIERS, type Rgb } from "../scene/map-themes";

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

/** Brightness of a copy: `level` of its picture, `fill` of the light from everywhere. */
interface LegacyLook {
  name: RegExp;
  level: number;
  fill: Rgb;
  diffuse?: Rgb;
  emissive?: Rgb;
}

/** Sun and sky add up to nearly 2, and the engine cuts off light above 1: white stone would shine by night. */
const PLAIN_COPY: LegacyLook = { name: /^/, level: 1.15, fill: [0.7, 0.7, 0.7], diffuse: [0.72, 0.72, 0.72] };
/** Painted dark for the sky's light, which low quality does not have. */
const LEGACY_COPIES: readonly LegacyLook[] = [
  { name: /^painted/, level: 1.5, fill: [0.7, 0.7, 0.7], diffuse: [0.8, 0.8, 0.8] },
  {
    name: /^leafcards_/,
    level: 2,
    fill: [3, 3.1, 2.8],
    diffuse: [1, 1.04, 0.94],
    emissive: [0.06, 0.08, 0.03],
  },
  { name: /^deadbark_.*grey/, level: 1.2, fill: [2, 2, 2] },
  { name: /^deadbark_.*charred/, level: 2.4, fill: [1.9, 1.9, 1.9], emissive: [0.03, 0.022, 0.018] },
];

const legacyCopies = new WeakMap<PBRMaterial, StandardMaterial>();

/** The standard copy of a PBR material; one copy for each, unless somebody has frozen it. */
export function legacyMaterialFrom(scene: Scene, source: PBRMaterial): StandardMaterial {
  const known = legacyCopies.get(source);
  if (known && !known.isFrozen) return known;
  const look = LEGACY_COPIES.find(({ name }) => name.test(source.name)) ?? PLAIN_COPY;
  const copy = new StandardMaterial(`${source.name}_legacy`, scene);
  copy.diffuseColor = new Color3(...(look.diffuse ?? ([1, 1, 1] as const)));
  copy.specularColor = new Color3(0.03, 0.03, 0.03);
  copy.ambientColor = new Color3(...look.fill);
  if (look.emissive) copy.emissiveColor = new Color3(...look.emissive);
  copy.backFaceCulling = source.backFaceCulling;
  copy.sideOrientation = source.sideOrientation;
  const picture = source.albedoTexture;
  if (picture) {
    picture.level = look.level;
    copy.diffuseTexture = picture;
    if (source.transparencyMode === Material.MATERIAL_ALPHATEST || source.needAlphaTesting()) {
      picture.hasAlpha = true;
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
