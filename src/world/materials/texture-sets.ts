/** Ground layers: a texture, how it is tinted and how many metres it covers. */
import type { Rgb } from "#world/scene/rgb";

export interface GroundLayer {
  /** Folder of the files; the common ground folder when absent. */
  dir?: string;
  color: string;
  normal?: string;
  emission?: string;
  tint: Rgb;
  /** Metres a repeat. */
  tile: number;
}

export const AMBIENT_GROUND_FOLDER = "/assets/ambientcg-ground/";
export const HAVEN_GROUND_FOLDER = "/assets/polyhaven-ground/";
const ENVPACK_GROUND_FOLDER = "/assets/envpack-ground/";
export const SURFACE_FOLDER = "/assets/polyhaven-surfaces/";

/** Names of their files. */
export const ENVPACK_GROUNDS = {
  sand: "env_sand",
  groundA: "env_ground_a",
  groundB: "env_ground_b",
  land: "env_land",
  rockGround: "env_rockground",
} as const;

const WHITE: Rgb = [1, 1, 1];

export function ambientLayer(
  name: string,
  tile: number,
  tint: Rgb = WHITE,
  maps: { normal?: boolean; emission?: boolean } = {},
): GroundLayer {
  return {
    color: `${name}_Color.jpg`,
    ...(maps.normal && { normal: `${name}_NormalGL.jpg` }),
    ...(maps.emission && { emission: `${name}_Emission.jpg` }),
    tint,
    tile,
  };
}

export function havenLayer(name: string, tile: number, tint: Rgb = WHITE): GroundLayer {
  return {
    dir: HAVEN_GROUND_FOLDER,
    color: `${name}_Color.jpg`,
    normal: `${name}_NormalGL.jpg`,
    tint,
    tile,
  };
}

export function envpackLayer(name: string, tile: number, tint: Rgb = WHITE): GroundLayer {
  return {
    dir: ENVPACK_GROUND_FOLDER,
    color: `${name}_Color.webp`,
    normal: `${name}_NormalGL.webp`,
    tint,
    tile,
  };
}

export function layerFolder(layer: GroundLayer): string {
  return layer.dir ?? AMBIENT_GROUND_FOLDER;
}
