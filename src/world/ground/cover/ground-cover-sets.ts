/** What lies and grows on the ground of each land, and the sprites it is made of. */
import { ownEntry } from "#shared/own-entry";
import type { BiomeId } from "#shared/protocol/words";
import { HAVEN_GROUND_FOLDER, SURFACE_FOLDER } from "#world/materials/texture-sets";
import type { Rgb } from "#world/scene/rgb";

/** Channels 0 to 255. */
export type Paint = readonly [number, number, number];
type Wash = readonly [r: number, g: number, b: number, alpha: number];

/** How a sprite is painted; a `photo` is a piece of a photo. */
export type SpritePaint =
  | { kind: "photo"; url: string; tint: Rgb }
  | {
      kind: "clump";
      /** Quarter of the atlas of grass cards. */
      cell: 0 | 1 | 2 | 3;
      tint: Rgb;
      wash?: Wash;
      flowers?: { colors: readonly Paint[]; count: number; size: number; heart?: Paint };
    }
  | { kind: "leaves"; colors: readonly Paint[]; count: number; size?: number }
  | {
      kind: "patch";
      colors: readonly Paint[];
      fill?: number;
      bands?: Paint;
      dots?: { colors: readonly Paint[]; count: number; size?: number };
    }
  | { kind: "cracks"; color: Paint; glow?: Paint; width?: number }
  | { kind: "twigs"; colors: readonly Paint[]; count: number; width: number }
  | { kind: "bones"; color: Paint }
  | { kind: "shrub"; color: Paint; leaves?: readonly Paint[] }
  | { kind: "fern"; colors: readonly Paint[] };

/** Width and height are pixels in an atlas of 1,024 pixels a side. */
export interface CoverSprite {
  name: string;
  w: number;
  h: number;
  paint: SpritePaint;
}

export interface CoverPiece {
  shape: "rock" | "slab" | "shard" | "tuft" | "flat";
  sprite: string;
  /** On 100 square metres. */
  per100: number;
  /** Metres. */
  size: readonly [min: number, max: number];
  /** 0 to 1: how much they keep together. */
  patchy?: number;
  sway?: boolean;
  /** Does not grow where monsters live. */
  tall?: boolean;
  /** Factor on their number with low quality. */
  low?: number;
  tint?: Rgb;
  /** Tint of what faces up: moss or snow. */
  cap?: Rgb;
}

export interface CoverSet {
  /** Brightness of the atlas with either set of materials. */
  lift: { pbr: Rgb; legacy: number };
  sprites: readonly CoverSprite[];
  pieces: readonly CoverPiece[];
}

const GROUND_COVER_SETS: Readonly<Record<BiomeId, CoverSet>> = {
  ova: {
    lift: { pbr: [1.5, 1.5, 1.45], legacy: 1.15 },
    sprites: [
      photoSprite("stone", `${SURFACE_FOLDER}rock_boulder_dry_Color.jpg`, [0.92, 0.9, 0.86]),
      clumpSprite("daisy", {
        cell: 0,
        tint: [0.8, 0.95, 0.6],
        flowers: {
          colors: [
            [240, 238, 226],
            [246, 244, 236],
            [238, 208, 86],
          ],
          count: 11,
          size: 10,
        },
      }),
      clumpSprite("violet", {
        cell: 1,
        tint: [0.8, 0.95, 0.6],
        flowers: {
          colors: [
            [150, 112, 196],
            [176, 130, 206],
            [208, 120, 150],
          ],
          count: 10,
          size: 9,
        },
      }),
      clumpSprite("poppy", {
        cell: 3,
        tint: [0.8, 0.95, 0.6],
        flowers: {
          colors: [
            [206, 62, 44],
            [222, 96, 50],
          ],
          count: 6,
          size: 11,
          heart: [40, 30, 26],
        },
      }),
      clumpSprite("tall", { cell: 2, tint: [0.7, 0.88, 0.5] }),
      paintSprite("earth", {
        kind: "patch",
        colors: [
          [104, 86, 58],
          [90, 76, 52],
          [118, 100, 66],
          [96, 92, 54],
        ],
      }),
      paintSprite("clover", {
        kind: "patch",
        colors: [
          [82, 96, 42],
          [94, 106, 46],
          [72, 86, 38],
        ],
        fill: 0.8,
      }),
      paintSprite("twigs", {
        kind: "twigs",
        colors: [
          [96, 74, 50],
          [80, 62, 44],
        ],
        count: 4,
        width: 6,
      }),
      paintSprite("leaves", {
        kind: "leaves",
        colors: [
          [112, 120, 52],
          [134, 118, 58],
          [96, 108, 46],
        ],
        count: 16,
      }),
    ],
    pieces: [
      { shape: "rock", sprite: "stone", per100: 9, size: [0.035, 0.1] },
      { shape: "rock", sprite: "stone", per100: 2.4, size: [0.12, 0.34], low: 2, cap: [0.8, 0.95, 0.62] },
      { shape: "tuft", sprite: "daisy", per100: 5.5, size: [0.26, 0.42], patchy: 0.85, sway: true, low: 1.5 },
      { shape: "tuft", sprite: "violet", per100: 4, size: [0.24, 0.4], patchy: 0.9, sway: true },
      { shape: "tuft", sprite: "poppy", per100: 2, size: [0.3, 0.46], patchy: 0.95, sway: true },
      { shape: "tuft", sprite: "tall", per100: 5, size: [0.5, 0.82], patchy: 0.75, sway: true, tall: true },
      { shape: "flat", sprite: "earth", per100: 2.2, size: [0.8, 1.9] },
      { shape: "flat", sprite: "clover", per100: 2.6, size: [0.7, 1.7], patchy: 0.5 },
      { shape: "flat", sprite: "twigs", per100: 1.1, size: [0.6, 1.1] },
      { shape: "flat", sprite: "leaves", per100: 1.6, size: [0.7, 1.3], patchy: 0.5 },
    ],
  },
  sonbahar: {
    lift: { pbr: [1.45, 1.4, 1.35], legacy: 1.5 },
    sprites: [
      photoSprite("stone", `${SURFACE_FOLDER}rock_boulder_dry_Color.jpg`, [0.82, 0.78, 0.72]),
      paintSprite("red", {
        kind: "leaves",
        colors: [
          [150, 44, 28],
          [176, 70, 30],
          [128, 36, 30],
          [190, 98, 36],
        ],
        count: 26,
      }),
      paintSprite("gold", {
        kind: "leaves",
        colors: [
          [196, 142, 44],
          [170, 110, 40],
          [120, 76, 40],
          [206, 160, 60],
        ],
        count: 24,
      }),
      paintSprite("brown", {
        kind: "leaves",
        colors: [
          [104, 66, 40],
          [88, 56, 36],
          [126, 82, 44],
        ],
        count: 30,
        size: 0.85,
      }),
      paintSprite("fern", {
        kind: "fern",
        colors: [
          [128, 98, 40],
          [104, 96, 40],
          [150, 92, 38],
          [92, 100, 44],
        ],
      }),
      paintSprite("roots", {
        kind: "twigs",
        colors: [
          [70, 50, 36],
          [58, 42, 32],
        ],
        count: 3,
        width: 13,
      }),
      paintSprite("twigs", {
        kind: "twigs",
        colors: [
          [92, 66, 46],
          [74, 54, 40],
        ],
        count: 5,
        width: 6,
      }),
      paintSprite("moss", {
        kind: "patch",
        colors: [
          [72, 84, 40],
          [60, 72, 36],
          [86, 92, 44],
        ],
        fill: 0.7,
      }),
      clumpSprite("dry", { cell: 1, tint: [1, 0.72, 0.36] }),
    ],
    pieces: [
      { shape: "flat", sprite: "red", per100: 7, size: [0.7, 1.5], low: 1.4 },
      { shape: "flat", sprite: "gold", per100: 6, size: [0.7, 1.5] },
      { shape: "flat", sprite: "brown", per100: 5, size: [0.8, 1.7] },
      { shape: "tuft", sprite: "fern", per100: 3, size: [0.32, 0.6], patchy: 0.7, sway: true, tall: true },
      { shape: "tuft", sprite: "dry", per100: 3, size: [0.3, 0.55], patchy: 0.6, sway: true },
      { shape: "flat", sprite: "roots", per100: 1.3, size: [1.2, 2.4], patchy: 0.4 },
      { shape: "flat", sprite: "twigs", per100: 2, size: [0.6, 1.2] },
      { shape: "flat", sprite: "moss", per100: 1.6, size: [0.7, 1.6], patchy: 0.6 },
      { shape: "rock", sprite: "stone", per100: 5, size: [0.04, 0.1] },
      { shape: "rock", sprite: "stone", per100: 2.2, size: [0.12, 0.34], low: 2, cap: [0.62, 0.74, 0.4] },
    ],
  },
  vadi: {
    lift: { pbr: [1.35, 1.35, 1.4], legacy: 1.2 },
    sprites: [
      photoSprite("stone", `${SURFACE_FOLDER}dark_rock_Color.jpg`, [0.95, 0.93, 1]),
      clumpSprite("dead", { cell: 3, tint: [0.9, 0.8, 0.7], wash: [150, 140, 126, 0.55] }),
      clumpSprite("deadB", { cell: 0, tint: [0.9, 0.8, 0.7], wash: [128, 118, 110, 0.6] }),
      paintSprite("bones", { kind: "bones", color: [196, 188, 168] }),
      paintSprite("ash", {
        kind: "patch",
        colors: [
          [92, 90, 98],
          [74, 72, 80],
          [112, 110, 116],
          [60, 58, 66],
        ],
      }),
      paintSprite("twigs", {
        kind: "twigs",
        colors: [
          [88, 80, 76],
          [66, 60, 58],
        ],
        count: 4,
        width: 6,
      }),
      paintSprite("cracks", { kind: "cracks", color: [30, 28, 36], width: 5 }),
    ],
    pieces: [
      { shape: "rock", sprite: "stone", per100: 8, size: [0.04, 0.11], tint: [2.3, 2.3, 2.4] },
      { shape: "rock", sprite: "stone", per100: 2.6, size: [0.12, 0.34], low: 2, tint: [2.1, 2.1, 2.2] },
      { shape: "shard", sprite: "stone", per100: 0.8, size: [0.2, 0.5], patchy: 0.8, tint: [1.9, 1.9, 2] },
      { shape: "tuft", sprite: "dead", per100: 4, size: [0.24, 0.44], patchy: 0.6, sway: true },
      { shape: "tuft", sprite: "deadB", per100: 2.5, size: [0.3, 0.55], patchy: 0.7, sway: true, tall: true },
      { shape: "flat", sprite: "bones", per100: 1.3, size: [0.8, 1.3], patchy: 0.5, low: 1.5 },
      { shape: "flat", sprite: "ash", per100: 3, size: [0.9, 2] },
      { shape: "flat", sprite: "twigs", per100: 1.8, size: [0.6, 1.2] },
      { shape: "flat", sprite: "cracks", per100: 1, size: [1.2, 2.2], patchy: 0.6 },
    ],
  },
  col: {
    lift: { pbr: [1.5, 1.45, 1.35], legacy: 1.1 },
    sprites: [
      photoSprite("stone", `${SURFACE_FOLDER}rock_boulder_dry_Color.jpg`, [1, 0.9, 0.74]),
      paintSprite("thorn", { kind: "shrub", color: [118, 94, 64] }),
      paintSprite("sage", {
        kind: "shrub",
        color: [108, 90, 62],
        leaves: [
          [132, 134, 78],
          [116, 122, 70],
          [150, 144, 88],
        ],
      }),
      paintSprite("ripples", {
        kind: "patch",
        colors: [
          [150, 110, 74],
          [142, 102, 68],
          [158, 118, 80],
        ],
        bands: [120, 84, 56],
      }),
      paintSprite("cracks", { kind: "cracks", color: [112, 86, 56], width: 5 }),
      clumpSprite("straw", { cell: 2, tint: [1, 0.82, 0.5], wash: [196, 166, 108, 0.5] }),
      paintSprite("grit", {
        kind: "patch",
        colors: [
          [120, 88, 60],
          [104, 76, 54],
          [134, 100, 68],
        ],
        fill: 0.35,
      }),
    ],
    pieces: [
      { shape: "rock", sprite: "stone", per100: 12, size: [0.03, 0.09] },
      { shape: "rock", sprite: "stone", per100: 2.4, size: [0.1, 0.3], low: 2 },
      { shape: "slab", sprite: "stone", per100: 1.2, size: [0.15, 0.4] },
      { shape: "tuft", sprite: "thorn", per100: 1.5, size: [0.4, 0.8], patchy: 0.5, tall: true, low: 1.5 },
      { shape: "tuft", sprite: "sage", per100: 1.3, size: [0.35, 0.7], patchy: 0.6, sway: true, tall: true },
      { shape: "tuft", sprite: "straw", per100: 2.6, size: [0.2, 0.4], patchy: 0.5, sway: true },
      { shape: "flat", sprite: "ripples", per100: 3, size: [1.4, 2.8] },
      { shape: "flat", sprite: "grit", per100: 3, size: [0.8, 1.8] },
      { shape: "flat", sprite: "cracks", per100: 1.4, size: [1.2, 2.4], patchy: 0.7 },
    ],
  },
  buz: {
    lift: { pbr: [1.3, 1.32, 1.36], legacy: 1.1 },
    sprites: [
      photoSprite("stone", `${HAVEN_GROUND_FOLDER}gray_rocks_Color.jpg`, [0.9, 0.92, 0.96]),
      photoSprite("ice", `${SURFACE_FOLDER}snow_02_Color.jpg`, [0.7, 0.86, 1]),
      clumpSprite("frost", { cell: 0, tint: [0.9, 0.9, 0.8], wash: [222, 232, 242, 0.72] }),
      clumpSprite("frostB", { cell: 3, tint: [0.9, 0.85, 0.7], wash: [200, 206, 204, 0.55] }),
      paintSprite("drift", {
        kind: "patch",
        colors: [
          [170, 176, 188],
          [162, 169, 182],
          [178, 184, 195],
        ],
      }),
      paintSprite("twigs", {
        kind: "twigs",
        colors: [
          [74, 64, 60],
          [58, 52, 50],
        ],
        count: 4,
        width: 6,
      }),
      paintSprite("stonesnow", {
        kind: "patch",
        colors: [
          [150, 156, 168],
          [124, 130, 144],
          [176, 182, 194],
        ],
        fill: 0.3,
      }),
    ],
    pieces: [
      { shape: "rock", sprite: "stone", per100: 5, size: [0.05, 0.12], cap: [2.3, 2.4, 2.5] },
      { shape: "rock", sprite: "stone", per100: 1.6, size: [0.14, 0.34], low: 2, cap: [2.3, 2.4, 2.5] },
      {
        shape: "shard",
        sprite: "ice",
        per100: 3.6,
        size: [0.18, 0.6],
        patchy: 0.85,
        low: 1.5,
        tint: [0.95, 1.05, 1.15],
      },
      { shape: "tuft", sprite: "frost", per100: 4.5, size: [0.2, 0.4], patchy: 0.55, sway: true },
      { shape: "tuft", sprite: "frostB", per100: 2.5, size: [0.25, 0.5], patchy: 0.7, sway: true },
      { shape: "flat", sprite: "drift", per100: 3.5, size: [1, 2.4] },
      { shape: "flat", sprite: "stonesnow", per100: 2, size: [0.8, 1.8] },
      { shape: "flat", sprite: "twigs", per100: 1, size: [0.5, 1] },
    ],
  },
  ates: {
    lift: { pbr: [1.5, 1.4, 1.35], legacy: 1.25 },
    sprites: [
      photoSprite("stone", `${SURFACE_FOLDER}dark_rock_Color.jpg`, [0.78, 0.68, 0.66]),
      paintSprite("embers", {
        kind: "patch",
        colors: [
          [44, 32, 30],
          [60, 42, 36],
          [30, 24, 24],
        ],
        fill: 0.7,
        dots: {
          colors: [
            [255, 128, 36],
            [240, 84, 20],
            [255, 170, 70],
          ],
          count: 34,
          size: 0.5,
        },
      }),
      paintSprite("cracks", { kind: "cracks", color: [26, 18, 16], glow: [255, 138, 34], width: 9 }),
      paintSprite("ash", {
        kind: "patch",
        colors: [
          [98, 90, 88],
          [78, 72, 72],
          [118, 108, 104],
        ],
      }),
      paintSprite("soot", {
        kind: "patch",
        colors: [
          [30, 24, 24],
          [40, 30, 28],
          [22, 18, 20],
        ],
        fill: 0.8,
      }),
    ],
    pieces: [
      { shape: "rock", sprite: "stone", per100: 10, size: [0.045, 0.13] },
      { shape: "rock", sprite: "stone", per100: 2.6, size: [0.14, 0.36], low: 2 },
      { shape: "shard", sprite: "stone", per100: 1.6, size: [0.22, 0.65], patchy: 0.8, tall: true },
      { shape: "slab", sprite: "stone", per100: 1.5, size: [0.16, 0.4] },
      { shape: "flat", sprite: "embers", per100: 3, size: [0.7, 1.5], patchy: 0.5, low: 1.5, tint: [1.5, 1.5, 1.5] },
      { shape: "flat", sprite: "cracks", per100: 2.2, size: [1.4, 2.8], tint: [1.5, 1.5, 1.5] },
      { shape: "flat", sprite: "ash", per100: 2.5, size: [0.9, 2] },
      { shape: "flat", sprite: "soot", per100: 2, size: [0.9, 2.2] },
    ],
  },
  tapinak: {
    lift: { pbr: [1.5, 1.46, 1.6], legacy: 1.25 },
    sprites: [
      photoSprite("stone", `${HAVEN_GROUND_FOLDER}gray_rocks_Color.jpg`, [0.86, 0.84, 0.94]),
      photoSprite("tile", `${HAVEN_GROUND_FOLDER}monastery_stone_floor_Color.jpg`, [0.82, 0.8, 0.9]),
      paintSprite("moss", {
        kind: "patch",
        colors: [
          [52, 60, 46],
          [44, 52, 42],
          [60, 68, 50],
          [40, 46, 42],
        ],
      }),
      paintSprite("lichen", {
        kind: "patch",
        colors: [
          [96, 104, 96],
          [80, 90, 86],
          [112, 116, 104],
        ],
        fill: 0.4,
      }),
      paintSprite("cracks", { kind: "cracks", color: [20, 18, 28], width: 5 }),
      clumpSprite("dead", { cell: 1, tint: [0.7, 0.7, 0.6], wash: [84, 86, 92, 0.55] }),
    ],
    pieces: [
      { shape: "rock", sprite: "stone", per100: 9, size: [0.05, 0.14], tint: [1.4, 1.36, 1.5] },
      {
        shape: "rock",
        sprite: "stone",
        per100: 2.4,
        size: [0.13, 0.34],
        low: 2,
        tint: [1.3, 1.26, 1.4],
        cap: [0.8, 1.05, 0.8],
      },
      { shape: "slab", sprite: "tile", per100: 3.8, size: [0.18, 0.46], low: 1.5, tint: [1.3, 1.26, 1.4] },
      { shape: "flat", sprite: "moss", per100: 4.2, size: [0.7, 1.9], patchy: 0.5 },
      { shape: "flat", sprite: "lichen", per100: 2.5, size: [0.8, 1.8] },
      { shape: "flat", sprite: "cracks", per100: 1.5, size: [1.2, 2.2], patchy: 0.5 },
      { shape: "tuft", sprite: "dead", per100: 2.4, size: [0.18, 0.34], patchy: 0.6, sway: true },
    ],
  },
};

/** Null for an unknown biome. */
export function groundCoverSet(biome: string): CoverSet | null {
  return ownEntry(GROUND_COVER_SETS, biome) ?? null;
}

function photoSprite(name: string, url: string, tint: Rgb): CoverSprite {
  return { name, w: 256, h: 256, paint: { kind: "photo", url, tint } };
}

function paintSprite(name: string, paint: SpritePaint): CoverSprite {
  return { name, w: 256, h: 256, paint };
}

function clumpSprite(name: string, fields: Omit<Extract<SpritePaint, { kind: "clump" }>, "kind">): CoverSprite {
  return { name, w: 256, h: 128, paint: { kind: "clump", ...fields } };
}
