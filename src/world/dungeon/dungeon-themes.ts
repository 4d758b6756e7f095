/** The one floor plan below the world looks like a crypt, an ice cave or a dragon's lair. */
import type { KitMaterial } from "../materials/kit-materials";
import type { Rgb } from "../scene/map-themes";

export type DungeonTheme = "vadi" | "buz" | "ates";

export interface DungeonLook {
  wall: KitMaterial;
  trim: KitMaterial;
  floor: KitMaterial;
  /** Rough rock instead of dressed stone. */
  cave: boolean;
  models: readonly string[];
  /** Of the light that props cast on the floor. */
  glow: Rgb;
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
    glow: [1, 0.62, 0.3],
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
    glow: [0.3, 0.7, 1],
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
    glow: [1, 0.36, 0.08],
  },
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
export const WALL_HEIGHT = 4.2;
/** Walls between the camera and a room. */
export const LOW_WALL_HEIGHT = 1.25;
/** Torches reach into the room by this much. */
export const TORCH_REACH = 0.18;
export const GREAT_DOOR = { width: 3.4, height: 3.5 } as const;
