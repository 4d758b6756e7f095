/** The one floor plan below the world looks like a crypt, an ice cave or a dragon's lair. */
import type { KitMaterial } from "#world/materials/kit-materials";
import type { KitPoint } from "#world/props/kits/kit-pose";
import type { Rgb } from "#world/scene/rgb";

export type DungeonTheme = "vadi" | "buz" | "ates";

export interface DungeonLook {
  wall: KitMaterial;
  trim: KitMaterial;
  floor: KitMaterial;
  /** Rough rock instead of dressed stone. */
  cave: boolean;
  models: readonly string[];
}

export const DUNGEON_THEMES: Readonly<Record<DungeonTheme, DungeonLook>> = {
  vadi: {
    wall: "cryptWall",
    trim: "cryptTrim",
    floor: "cryptFloor",
    cave: false,
    models: [
      "ph/candelabra",
      "ph/candles",
      "ph/barrel",
      "ph/barrel_half",
      "ph/crate_b",
      "ph/mossrock_b2",
      "fp/coffin_a",
      "fp/coffin_b",
      "fp/candle_group_a",
      "fp/candle_group_b",
      "fp/candle_group_c",
      "fp/chest_a",
      "fp/chest_b",
      "fp/statue",
      "fp/column_b",
      "fp/door_double",
      "fp/chandelier_d",
    ],
  },
  buz: {
    wall: "caveRock",
    trim: "caveRock",
    floor: "iceFloor",
    cave: true,
    models: [
      "ph/mossrock_b1",
      "ph/mossrock_b2",
      "ph/mossrock_b3",
      "ph/mossrock_b4",
      "fp/chest_a",
      "fp/statue",
      "fp/door_double",
    ],
  },
  ates: {
    wall: "lairRock",
    trim: "basalt",
    floor: "lairFloor",
    cave: true,
    models: [
      "ph/moonrock_01",
      "ph/moonrock_03",
      "ph/moonrock_05",
      "ph/barrel_half",
      "fp/chest_a",
      "fp/chest_b",
      "fp/statue",
    ],
  },
};

/** Colours of the light that props cast on the floor. */
export const DUNGEON_GLOW_COLORS: Readonly<Record<DungeonTheme, Rgb>> = {
  vadi: [1, 0.62, 0.3],
  buz: [0.3, 0.7, 1],
  ates: [1, 0.36, 0.08],
};

/** By the land that the dungeon's map names. */
export function dungeonTheme(biome: string): DungeonTheme {
  return biome === "buz" || biome === "ates" ? biome : "vadi";
}

export function dungeonModelKeys(biome: string): readonly string[] {
  return DUNGEON_THEMES[dungeonTheme(biome)].models;
}

export interface DungeonLight {
  hemi: Rgb;
  hemiIntensity: number;
  hemiGround: Rgb;
  /** Strength of the light that throws the shadows. */
  moon: number;
  torch: Rgb;
  fog: Rgb;
  fogDensity: number;
  /** Factor on `hemiIntensity` with legacy materials. */
  legacyHemi: number;
}

export const DUNGEON_LIGHTS: Readonly<Record<DungeonTheme, DungeonLight>> = {
  vadi: {
    hemi: [0.4, 0.58, 0.54],
    hemiIntensity: 0.62,
    hemiGround: [0.04, 0.07, 0.065],
    moon: 0.35,
    torch: [1, 0.62, 0.32],
    fog: [0.028, 0.062, 0.055],
    fogDensity: 0.036,
    legacyHemi: 1.8,
  },
  buz: {
    hemi: [0.46, 0.7, 1],
    hemiIntensity: 0.8,
    hemiGround: [0.06, 0.12, 0.2],
    moon: 0.45,
    torch: [1, 0.74, 0.5],
    fog: [0.045, 0.105, 0.19],
    fogDensity: 0.03,
    legacyHemi: 1.17,
  },
  ates: {
    hemi: [1, 0.56, 0.36],
    hemiIntensity: 1.05,
    hemiGround: [0.46, 0.14, 0.05],
    moon: 0.55,
    torch: [1, 0.6, 0.3],
    fog: [0.2, 0.062, 0.028],
    fogDensity: 0.023,
    legacyHemi: 1.97,
  },
};

/** `seal`: the sign in the middle of each room; `shade`: dirt and dark corners; `pool`: share of the torches' light. */
export const DUNGEON_FLOOR_FX: Readonly<
  Record<DungeonTheme, { seal: Rgb; sealAlpha: number; shade: Rgb; pool: number }>
> = {
  vadi: { seal: [0.25, 0.95, 0.62], sealAlpha: 0.3, shade: [0.004, 0.01, 0.01], pool: 0.66 },
  buz: { seal: [0.4, 0.8, 1], sealAlpha: 0.34, shade: [0.01, 0.03, 0.06], pool: 0.62 },
  ates: { seal: [1, 0.42, 0.1], sealAlpha: 0.36, shade: [0.03, 0.006, 0.002], pool: 0.58 },
};

export const TORCH_LIGHT_INTENSITY = { pbr: 34, legacy: 1.35 } as const;

/** Metres. */
export const DUNGEON_WALL_HEIGHT = 4.2;
/** Walls between the camera and a room. */
export const DUNGEON_LOW_WALL_HEIGHT = 1.25;
/** Height of a torch's bracket. */
export const TORCH_HEIGHT = 1.75;
/** Torches reach into the room by this much. */
export const TORCH_REACH = 0.18;
export const GREAT_DOOR_SIZE = { width: 3.4, height: 3.5 } as const;

/** Models of the dungeon by their own measures: extent, and where their candles burn. */
export const CANDLE_PROPS = {
  candle_group_a: {
    size: [0.304, 0.55, 0.382],
    wicks: [
      [0.008, 0.289, -0.042],
      [0.067, 0.183, 0.098],
      [-0.093, 0.55, 0.149],
      [-0.065, 0.467, 0.106],
    ],
  },
  candle_group_b: {
    size: [0.3, 0.337, 0.339],
    wicks: [
      [-0.016, 0.327, -0.099],
      [0.034, 0.337, -0.064],
      [-0.035, 0.184, 0.067],
    ],
  },
  candle_group_c: {
    size: [0.409, 0.178, 0.337],
    wicks: [
      [0.085, 0.133, 0.028],
      [-0.074, 0.178, 0.001],
    ],
  },
  chandelier_d: {
    size: [2.98, 2.686, 3.121],
    wicks: [
      [-0.849, 0.754, -1.159],
      [-1.367, 0.754, 0.449],
      [0.847, 0.754, 1.171],
      // biome-ignore lint/suspicious/noApproximativeNumericConstant: a place, not a logarithm
      [1.368, 0.754, -0.434],
    ],
  },
  chest_a: { size: [0.788, 0.852, 1.359], wicks: [] },
  chest_b: { size: [1.265, 1.304, 1.359], wicks: [] },
  coffin_a: { size: [2.896, 0.677, 1.351], wicks: [] },
  coffin_b: { size: [2.898, 0.574, 1.351], wicks: [] },
  column_b: { size: [1.348, 4.067, 1.347], wicks: [] },
  statue: { size: [1.635, 2.018, 2.641], wicks: [] },
  door_double: { size: [0.697, 4.595, 3.13], wicks: [] },
} satisfies Record<string, { size: KitPoint; wicks: KitPoint[] }>;

export type FittedModel = keyof typeof CANDLE_PROPS;
