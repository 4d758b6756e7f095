/** Look and motion of the particles that spells, blows and events throw. */

import type { EffectParticlesLook, Range, Rgba } from "#fx/effect-particles";
import type { Rgb } from "#world/scene/rgb";
import {
  EVENT_GOLD,
  EVENT_LILAC,
  EVENT_PALE_GOLD,
  EVENT_PURPLE,
  EVENT_SALMON,
  EVENT_VIOLET,
  MELEE_EMBER,
  MELEE_GOLD,
  MELEE_LILAC,
  MELEE_STEEL,
  MELEE_VIOLET,
  SCHOOL_COLORS,
  type School,
} from "./fx-palettes";

export interface PuffPreset extends EffectParticlesLook {
  texture: string;
  /** A sprite sheet: played once over a particle's life, or one cell for good. */
  sheet?: { columns: number; rows: number; play: "once" | "random cell" };
  /** Born between the first two, faded to the last. */
  colors: readonly [first: Rgba, second: Rgba, dying: Rgba];
  /** Factors of the size over a particle's life, from 0 to 1. */
  growth?: readonly (readonly [at: number, factor: number])[];
  /** Radians. */
  rotation?: Range;
  /** Radians a second. */
  spin?: Range;
}

const ANY_TURN: Range = [0, 2 * Math.PI];

const rgba = ([r, g, b]: Rgb, alpha = 1): Rgba => [r, g, b, alpha];

function sparks(school: School): PuffPreset {
  const { glow, core } = SCHOOL_COLORS[school];
  return {
    texture: "star",
    blend: "add",
    capacity: 260,
    colors: [rgba(core), rgba(glow), rgba(glow, 0)],
    size: [0.06, 0.2],
    life: [0.3, 0.75],
    power: [0.5, 1.6],
    gravity: school === "fire" ? 1.5 : -1.5,
  };
}

export const MAGE_PUFFS: ReadonlyMap<string, PuffPreset> = new Map<string, PuffPreset>([
  ["spark:arcane", sparks("arcane")],
  ["spark:fire", sparks("fire")],
  ["spark:ice", sparks("ice")],
  ["spark:blood", sparks("blood")],
  ["spark:lightning", sparks("lightning")],
  [
    "fire",
    {
      texture: "fire_4x4",
      sheet: { columns: 4, rows: 4, play: "once" },
      blend: "add",
      capacity: 220,
      colors: [
        [1, 0.9, 0.7, 1],
        [1, 0.6, 0.3, 1],
        [0.6, 0.1, 0, 0],
      ],
      size: [0.35, 0.8],
      life: [0.45, 0.8],
      power: [0.6, 1.4],
      gravity: 2.2,
      rotation: [-0.4, 0.4],
    },
  ],
  [
    "explosion",
    {
      texture: "explosion_3x3",
      sheet: { columns: 3, rows: 3, play: "once" },
      blend: "mix",
      capacity: 80,
      colors: [
        [1, 1, 1, 1],
        [1, 0.9, 0.8, 1],
        [1, 0.8, 0.6, 0],
      ],
      size: [1, 1.8],
      life: [0.45, 0.6],
      power: [0.3, 1],
      gravity: 0.5,
      rotation: ANY_TURN,
    },
  ],
  [
    "shard",
    {
      texture: "ice_shards_2x2",
      sheet: { columns: 2, rows: 2, play: "random cell" },
      blend: "add",
      capacity: 80,
      colors: [
        [0.85, 0.97, 1, 1],
        [0.4, 0.8, 1, 1],
        [0.3, 0.6, 1, 0],
      ],
      size: [0.15, 0.35],
      life: [0.5, 0.9],
      power: [2, 4],
      gravity: -9,
      rotation: ANY_TURN,
      spin: [-6, 6],
    },
  ],
  [
    "blood",
    {
      texture: "blood_2x2",
      sheet: { columns: 2, rows: 2, play: "random cell" },
      blend: "mix",
      capacity: 80,
      colors: [
        [0.8, 0.05, 0.07, 1],
        [0.55, 0.01, 0.03, 1],
        [0.25, 0, 0, 0],
      ],
      size: [0.35, 0.75],
      life: [0.5, 0.85],
      power: [1.5, 3],
      gravity: -9,
      rotation: ANY_TURN,
    },
  ],
]);

export const MELEE_PUFF_PRESETS: ReadonlyMap<string, PuffPreset> = new Map<string, PuffPreset>([
  [
    "dust",
    {
      texture: "smoke",
      blend: "mix",
      capacity: 160,
      colors: [
        [0.62, 0.55, 0.46, 0.75],
        [0.5, 0.44, 0.36, 0.65],
        [0.45, 0.4, 0.34, 0],
      ],
      size: [0.7, 1.6],
      growth: [
        [0, 0.5],
        [1, 1.4],
      ],
      life: [0.7, 1.25],
      power: [0.8, 2.2],
      gravity: 0.5,
      rotation: ANY_TURN,
      spin: [-0.8, 0.8],
    },
  ],
  [
    "rock",
    {
      texture: "ice_shards_2x2",
      sheet: { columns: 2, rows: 2, play: "random cell" },
      blend: "mix",
      capacity: 90,
      colors: [
        [0.36, 0.29, 0.22, 1],
        [0.24, 0.2, 0.16, 1],
        [0.2, 0.17, 0.14, 0],
      ],
      size: [0.12, 0.32],
      life: [0.6, 1],
      power: [3, 6],
      gravity: -14,
      rotation: ANY_TURN,
      spin: [-8, 8],
    },
  ],
  [
    "steel",
    {
      texture: "star",
      blend: "add",
      capacity: 240,
      colors: [[1, 0.95, 0.8, 1], rgba(MELEE_GOLD), rgba(MELEE_EMBER, 0)],
      size: [0.05, 0.16],
      life: [0.25, 0.6],
      power: [3, 7],
      gravity: -9,
    },
  ],
  [
    "ember",
    {
      texture: "star",
      blend: "add",
      capacity: 200,
      colors: [[1, 0.85, 0.45, 1], rgba(MELEE_EMBER), [0.6, 0.08, 0, 0]],
      size: [0.08, 0.22],
      life: [0.8, 1.4],
      power: [0.6, 1.8],
      gravity: 2.2,
    },
  ],
  [
    "wind",
    {
      texture: "glow_ball",
      blend: "add",
      capacity: 160,
      colors: [[0.85, 0.92, 1, 0.6], rgba(MELEE_STEEL, 0.45), rgba(MELEE_STEEL, 0)],
      size: [0.12, 0.3],
      life: [0.25, 0.5],
      power: [4, 7],
      gravity: 0.5,
    },
  ],
  [
    "shadow",
    {
      texture: "shadow_4x4",
      sheet: { columns: 4, rows: 4, play: "once" },
      blend: "mix",
      capacity: 160,
      colors: [
        [0.3, 0.14, 0.42, 0.95],
        [0.12, 0.05, 0.2, 0.9],
        [0.05, 0.02, 0.08, 0],
      ],
      size: [0.7, 1.5],
      life: [0.55, 0.95],
      power: [0.5, 1.6],
      gravity: 0.9,
      rotation: ANY_TURN,
    },
  ],
  [
    "violet",
    {
      texture: "star",
      blend: "add",
      capacity: 220,
      colors: [rgba(MELEE_LILAC), rgba(MELEE_VIOLET), [0.3, 0.05, 0.6, 0]],
      size: [0.05, 0.17],
      life: [0.25, 0.6],
      power: [2.5, 6],
      gravity: -5,
    },
  ],
]);

/** Rising motes that swell and shrink. */
function motePreset(first: Rgb, second: Rgb, capacity: number): PuffPreset {
  return {
    texture: "star",
    blend: "add",
    capacity,
    colors: [rgba(first), rgba(second), rgba(second, 0)],
    size: [0.08, 0.26],
    growth: [
      [0, 0.4],
      [0.25, 1],
      [1, 0.2],
    ],
    life: [0.7, 1.4],
    power: [0.8, 2.6],
    gravity: 1.6,
    rotation: ANY_TURN,
    spin: [-4, 4],
  };
}

/** A falling spray of sparks. */
function burstPreset(first: Rgb, second: Rgb, capacity: number): PuffPreset {
  return {
    texture: "star",
    blend: "add",
    capacity,
    colors: [rgba(first), rgba(second), rgba(second, 0)],
    size: [0.06, 0.2],
    life: [0.35, 0.85],
    power: [3, 7.5],
    gravity: -7,
  };
}

export const EVENT_PUFF_PRESETS: ReadonlyMap<string, PuffPreset> = new Map<string, PuffPreset>([
  ["mote:gold", motePreset(EVENT_PALE_GOLD, EVENT_GOLD, 220)],
  ["mote:purple", motePreset(EVENT_LILAC, EVENT_PURPLE, 160)],
  ["mote:boss", motePreset(EVENT_SALMON, EVENT_VIOLET, 160)],
  ["burst:gold", burstPreset(EVENT_PALE_GOLD, EVENT_GOLD, 200)],
  ["burst:purple", burstPreset(EVENT_LILAC, EVENT_PURPLE, 160)],
  [
    "ash",
    {
      texture: "smoke",
      blend: "mix",
      capacity: 120,
      colors: [
        [0.5, 0.47, 0.45, 0.7],
        [0.36, 0.33, 0.32, 0.6],
        [0.25, 0.23, 0.22, 0],
      ],
      size: [0.6, 1.4],
      growth: [
        [0, 0.5],
        [1, 1.5],
      ],
      life: [0.7, 1.3],
      power: [0.5, 1.6],
      gravity: 0.7,
      rotation: ANY_TURN,
      spin: [-0.8, 0.8],
    },
  ],
]);
