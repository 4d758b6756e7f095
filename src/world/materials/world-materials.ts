/** Plain colours of the scene, and what physically based materials become on low quality. */
import { DirectionalLight } from "@babylonjs/core/Lights/directionalLight";
import { HemisphericLight } from "@babylonjs/core/Lights/hemisphericLight";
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

/** Ambient level of standard materials: without the sky's light, walls turned away from the sun would be nearly black. */
export const SHADE_FILL = 1.4;

/**
 * Level of a standard material at which what lies flat in the sun keeps its own colour. Sun and sky add up to nearly 2,
 * and the engine cuts off light above 1: full colours would turn white, also by night. `filled`: it is also lit by
 * `SHADE_FILL`.
 */
export function sunlitLevel({ lights, ambientColor }: Scene, filled: boolean): number {
  let light = 0;
  for (const lamp of lights) {
    if (lamp instanceof HemisphericLight) light += lamp.intensity * lamp.diffuse.toLuminance();
    else if (lamp instanceof DirectionalLight) light -= lamp.direction.y * lamp.intensity * lamp.diffuse.toLuminance();
  }
  return (filled ? 1 - SHADE_FILL * ambientColor.r : 1) / Math.max(1, light);
}

/** Painted darker for the sky's light, which low quality does not have: factors on their textures. */
const LEGACY_LIFT = [
  { name: /^leafcards_/, lift: 1.15 },
  { name: /^deadbark_.*charred/, lift: 1.3 },
] as const;

const legacyCopies = new WeakMap<PBRMaterial, StandardMaterial>();

/** The standard copy of a PBR material; one copy for each, unless somebody has frozen it. */
export function legacyMaterialFrom(scene: Scene, source: PBRMaterial): StandardMaterial {
  const known = legacyCopies.get(source);
  if (known && !known.isFrozen) return known;
  const copy = new StandardMaterial(`${source.name}_legacy`, scene);
  const level = sunlitLevel(scene, true);
  copy.diffuseColor = new Color3(level, level, level);
  copy.specularColor = new Color3(0.03, 0.03, 0.03);
  copy.ambientColor = new Color3(SHADE_FILL, SHADE_FILL, SHADE_FILL);
  copy.backFaceCulling = source.backFaceCulling;
  copy.sideOrientation = source.sideOrientation;
  const texture = source.albedoTexture;
  if (texture) {
    texture.level = LEGACY_LIFT.find(({ name }) => name.test(source.name))?.lift ?? 1;
    copy.diffuseTexture = texture;
    if (source.transparencyMode === Material.MATERIAL_ALPHATEST || source.needAlphaTesting()) {
      texture.hasAlpha = true;
      copy.useAlphaFromDiffuseTexture = true;
      copy.alphaCutOff = source.alphaCutOff;
      copy.transparencyMode = Material.MATERIAL_ALPHATEST;
    }
  } else {
    copy.diffuseColor = source.albedoColor.toGammaSpace().scale(level);
  }
  legacyCopies.set(source, copy);
  return copy;
}
