/** Surfaces of everything that is built from simple solids: tents, graves, ice, lava, the halls of dungeons. */
import { DirectionalLight } from "@babylonjs/core/Lights/directionalLight";
import { HemisphericLight } from "@babylonjs/core/Lights/hemisphericLight";
import { Material } from "@babylonjs/core/Materials/material";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import type { Scene } from "@babylonjs/core/scene";
import { mapRgb, type Rgb } from "#world/scene/rgb";
import { surfaceTexture } from "./surface-texture";
import { AMBIENT_GROUND_FOLDER, SURFACE_FOLDER } from "./texture-sets";
import { setSurfaceMaps } from "./town-materials";

interface KitSurface {
  /** File name without its kind; a plain colour when absent. */
  texture?: string;
  /** Folder of the texture; `SURFACE_FOLDER` when absent. */
  dir?: string;
  /** Metres a repeat. */
  tile: number;
  tint: Rgb;
  colorOnly?: boolean;
  emissive?: Rgb;
  emissiveMap?: boolean;
  alpha?: number;
  roughness?: number;
  metallic?: number;
  twoSided?: boolean;
}

const uniformTint = (level: number): Rgb => [level, level, level];

export const KIT_MATERIALS = {
  stone: { texture: "castle_wall_varriation", tile: 3, tint: uniformTint(1.15) },
  wood: { texture: "medieval_wood", tile: 2, tint: uniformTint(1.3) },
  planks: { texture: "weathered_planks", tile: 2, tint: uniformTint(1.35) },
  thatch: { texture: "thatch_roof_angled", tile: 2.5, tint: uniformTint(1.35) },
  canvas: { texture: "hessian_380", tile: 1.6, tint: [0.86, 0.8, 0.68] },
  canvasDark: { texture: "hessian_380", tile: 1.6, tint: [0.62, 0.55, 0.46] },
  canvasRed: { texture: "hessian_380", tile: 1.2, tint: [1.35, 0.32, 0.22], twoSided: true },
  canvasShade: { texture: "hessian_380", tile: 1.6, tint: [0.16, 0.13, 0.1] },
  mossyStone: { texture: "mossy_stone_wall", tile: 2.5, tint: uniformTint(1.2) },
  paleStone: { texture: "rock_boulder_dry", tile: 2.2, tint: [0.92, 0.9, 0.96] },
  darkStone: { texture: "rock_boulder_dry", tile: 2.2, tint: [0.34, 0.31, 0.4] },
  flagstone: { texture: "monastery_stone_floor", tile: 3, tint: uniformTint(1) },
  snow: { texture: "snow_02", tile: 3, tint: uniformTint(1.05) },
  charred: { texture: "medieval_wood", tile: 2, tint: [0.22, 0.2, 0.19] },
  basalt: { texture: "dark_rock", tile: 2.5, tint: uniformTint(1.1) },
  ember: { tile: 1, tint: [0.25, 0.06, 0.02], emissive: [1.4, 0.42, 0.1], roughness: 0.9 },
  ice: { tile: 1, tint: [0.55, 0.75, 0.95], emissive: [0.08, 0.2, 0.32], alpha: 0.62, roughness: 0.08 },
  iceCore: { tile: 1, tint: [0.7, 0.88, 1], emissive: [0.3, 0.65, 1], alpha: 0.85, roughness: 0.1 },
  rune: { tile: 1, tint: [0.3, 0.15, 0.5], emissive: [0.9, 0.35, 1.6], roughness: 0.4 },
  cryptWall: { texture: "rock_wall_08", tile: 2.6, tint: [0.92, 0.9, 0.88] },
  cryptTrim: { texture: "castle_wall_varriation", tile: 2.2, tint: [0.8, 0.78, 0.76] },
  cryptFloor: { texture: "rock_tile_floor", tile: 3.2, tint: [0.62, 0.6, 0.6] },
  cryptBorder: { texture: "castle_wall_varriation", tile: 1.8, tint: [0.66, 0.64, 0.62] },
  caveRock: { texture: "rock_face_03", tile: 3.2, tint: [0.62, 0.74, 0.9] },
  iceFloor: {
    texture: "Ice003",
    dir: AMBIENT_GROUND_FOLDER,
    tile: 4,
    tint: [0.9, 0.98, 1.08],
    colorOnly: true,
    roughness: 0.26,
  },
  lairRock: { texture: "dark_rock_02", tile: 3, tint: [1.05, 0.92, 0.86] },
  lairFloor: { texture: "dark_rock", tile: 3, tint: [0.78, 0.68, 0.64] },
  lava: {
    texture: "Lava004",
    dir: AMBIENT_GROUND_FOLDER,
    tile: 2.5,
    tint: [1, 0.8, 0.7],
    colorOnly: true,
    emissiveMap: true,
    emissive: [2.4, 1.1, 0.5],
    roughness: 0.7,
  },
  iron: { tile: 1, tint: [0.1, 0.095, 0.09], roughness: 0.48, metallic: 0.55 },
  wax: { tile: 1, tint: [0.86, 0.8, 0.64], emissive: [0.12, 0.07, 0.02], roughness: 0.55 },
  bone: { texture: "rock_boulder_dry", tile: 0.7, tint: [1.12, 1.02, 0.84] },
  voidShade: { tile: 1, tint: [0.012, 0.011, 0.01], roughness: 1 },
  gold: { tile: 1, tint: [1, 0.7, 0.28], emissive: [0.16, 0.09, 0.02], roughness: 0.32, metallic: 0.85 },
} satisfies Record<string, KitSurface>;

export type KitMaterial = keyof typeof KIT_MATERIALS;

export function kitMaterial(scene: Scene, key: KitMaterial, pbr: boolean, normals: boolean): Material {
  const surface: KitSurface = KIT_MATERIALS[key];
  const material = pbr
    ? physicalMaterial(scene, `kit_${key}`, surface, normals)
    : standardMaterial(scene, `kit_${key}`, surface);
  if (surface.emissiveMap) {
    if (material instanceof StandardMaterial) {
      // else it multiplies the glow by the surface's texture, which is black in the glowing cracks
      material.emissiveColor = Color3.Black();
      material.useEmissiveAsIllumination = true;
    }
    material.emissiveTexture = surfaceTexture(scene, textureFile(surface, "Emission"), "color", () => {
      material.emissiveTexture = null;
      material.emissiveColor = Color3.Black(); // else all of it glows, not only its cracks
    });
  }
  if (surface.alpha !== undefined) material.alpha = surface.alpha;
  if (surface.alpha !== undefined || surface.twoSided) material.backFaceCulling = false;
  return material;
}

function physicalMaterial(scene: Scene, name: string, surface: KitSurface, normals: boolean): PBRMaterial {
  const material = new PBRMaterial(name, scene);
  material.albedoColor = new Color3(...surface.tint);
  material.metallic = surface.metallic ?? 0;
  material.roughness = surface.roughness ?? 0.6;
  if (surface.texture && surface.colorOnly) {
    material.albedoTexture = surfaceTexture(scene, textureFile(surface, "Color"), "color", () => {
      material.albedoTexture = null;
    });
  } else if (surface.texture) {
    setSurfaceMaps(scene, material, SURFACE_FOLDER + surface.texture, normals);
  }
  if (surface.emissive) material.emissiveColor = new Color3(...surface.emissive);
  if (surface.alpha !== undefined) {
    material.transparencyMode = Material.MATERIAL_ALPHABLEND;
    material.indexOfRefraction = 1.31;
  }
  return material;
}

/** Ambient level of surfaces with a texture. */
const TEXTURE_FILL = 1.25;

function standardMaterial(scene: Scene, name: string, surface: KitSurface): StandardMaterial {
  const material = new StandardMaterial(name, scene);
  const [r, g, b] = mapRgb(surface.tint, (part) => Math.min(1.6, Math.sqrt(part) * 1.15));
  material.diffuseColor = new Color3(r, g, b);
  material.specularColor = new Color3(0.04, 0.04, 0.04);
  if (surface.texture && r === g && g === b) {
    material.ambientColor = new Color3(TEXTURE_FILL, TEXTURE_FILL, TEXTURE_FILL);
  } else {
    material.ambientColor = material.diffuseColor.scale(surface.texture ? TEXTURE_FILL : 1.1);
    // Without a texture, only bright colours are dimmed: the iron bars that close a dungeon's way must stay visible.
    const brightest = surface.texture ? 1 : Math.max(r, g, b);
    material.diffuseColor.scaleInPlace(Math.min(1, sunlitLevel(scene) / brightest));
  }
  if (surface.texture) {
    material.diffuseTexture = surfaceTexture(scene, textureFile(surface, "Color"), "color", () => {
      material.diffuseTexture = null;
    });
  }
  if (surface.emissive) {
    const glow = mapRgb(surface.emissive, (part) => Math.min(1, part * 0.45));
    material.emissiveColor = new Color3(...glow);
  }
  if ((surface.roughness ?? 1) < 0.3) {
    material.specularColor = new Color3(0.32, 0.36, 0.4);
    material.specularPower = 48;
  }
  if (surface.alpha !== undefined) material.specularColor = new Color3(0.5, 0.6, 0.7);
  return material;
}

/**
 * Level at which dyed cloth in the sun keeps its colour: the engine cuts off light above 1, and red would turn beige.
 */
function sunlitLevel({ lights, ambientColor }: Scene): number {
  let light = 0;
  for (const lamp of lights) {
    if (lamp instanceof HemisphericLight) light += lamp.intensity * lamp.diffuse.toLuminance();
    else if (lamp instanceof DirectionalLight) light -= lamp.direction.y * lamp.intensity * lamp.diffuse.toLuminance();
  }
  return (1 - TEXTURE_FILL * ambientColor.r) / Math.max(1, light);
}

function textureFile(surface: KitSurface, kind: "Color" | "Emission"): string {
  return `${surface.dir ?? SURFACE_FOLDER}${surface.texture}_${kind}.jpg`;
}
