/** Colours of the rings and glows that players can buy, by the names in a player's look string. */
import type { Rgb } from "#world/scene/rgb";

export interface CosRingLook {
  /** File name of the texture in "/assets/cosmetic-fx/", without ".png". */
  tex: string;
  c1: Rgb;
  c2: Rgb;
  edge: Rgb;
  /** Rotation in radians per second; negative in the other direction. */
  spin: number;
  /** Diameter in metres. */
  size: number;
  noise: "soft" | "electro";
  dissolve: number;
  motes: Rgb;
}

export const COS_RING_LOOKS: ReadonlyMap<string, CosRingLook> = new Map<string, CosRingLook>([
  [
    "arcane",
    {
      tex: "ring_arcane",
      c1: [0.15, 0.35, 1],
      c2: [0.55, 0.85, 1],
      edge: [0.9, 0.97, 1],
      spin: 0.5,
      size: 2.7,
      noise: "soft",
      dissolve: 0.45,
      motes: [0.5, 0.75, 1],
    },
  ],
  [
    "fire",
    {
      tex: "ring_fire",
      c1: [1, 0.22, 0.03],
      c2: [1, 0.62, 0.12],
      edge: [1, 0.95, 0.6],
      spin: 0.7,
      size: 2.7,
      noise: "soft",
      dissolve: 0.6,
      motes: [1, 0.55, 0.15],
    },
  ],
  [
    "frost",
    {
      tex: "ring_frost",
      c1: [0.25, 0.6, 1],
      c2: [0.75, 0.95, 1],
      edge: [1, 1, 1],
      spin: 0.3,
      size: 2.8,
      noise: "soft",
      dissolve: 0.35,
      motes: [0.8, 0.95, 1],
    },
  ],
  [
    "nature",
    {
      tex: "ring_nature",
      c1: [0.1, 0.75, 0.2],
      c2: [0.6, 1, 0.35],
      edge: [0.95, 1, 0.7],
      spin: 0.4,
      size: 2.7,
      noise: "soft",
      dissolve: 0.4,
      motes: [0.55, 1, 0.4],
    },
  ],
  [
    "storm",
    {
      tex: "ring_storm",
      c1: [0.25, 0.45, 1],
      c2: [0.75, 0.9, 1],
      edge: [1, 1, 0.75],
      spin: 0.9,
      size: 2.8,
      noise: "electro",
      dissolve: 0.7,
      motes: [0.85, 0.92, 1],
    },
  ],
  [
    "blood",
    {
      tex: "ring_blood",
      c1: [0.95, 0.02, 0.05],
      c2: [1, 0.2, 0.12],
      edge: [1, 0.6, 0.45],
      spin: 0.35,
      size: 2.7,
      noise: "soft",
      dissolve: 0.5,
      motes: [1, 0.15, 0.12],
    },
  ],
  [
    "void",
    {
      tex: "ring_void",
      c1: [0.42, 0.1, 0.95],
      c2: [0.85, 0.35, 1],
      edge: [1, 0.75, 1],
      spin: -0.45,
      size: 2.9,
      noise: "soft",
      dissolve: 0.75,
      motes: [0.75, 0.4, 1],
    },
  ],
  [
    "holy",
    {
      tex: "ring_holy",
      c1: [1, 0.62, 0.1],
      c2: [1, 0.88, 0.4],
      edge: [1, 1, 0.85],
      spin: 0.3,
      size: 2.9,
      noise: "soft",
      dissolve: 0.3,
      motes: [1, 0.9, 0.5],
    },
  ],
]);

export interface CosGlowLook {
  edge: Rgb;
  motes: readonly [Rgb, Rgb];
  /** Pulses per second. */
  pulse: number;
}

export const COS_GLOW_LOOKS: ReadonlyMap<string, CosGlowLook> = new Map<string, CosGlowLook>([
  [
    "kor",
    {
      edge: [1, 0.42, 0.08],
      motes: [
        [1, 0.8, 0.35],
        [1, 0.25, 0.03],
      ],
      pulse: 1.1,
    },
  ],
  [
    "buz",
    {
      edge: [0.35, 0.8, 1],
      motes: [
        [0.9, 0.98, 1],
        [0.3, 0.65, 1],
      ],
      pulse: 0.7,
    },
  ],
  [
    "zehir",
    {
      edge: [0.35, 1, 0.25],
      motes: [
        [0.75, 1, 0.45],
        [0.15, 0.7, 0.1],
      ],
      pulse: 0.9,
    },
  ],
  [
    "golge",
    {
      edge: [0.7, 0.3, 1],
      motes: [
        [0.9, 0.7, 1],
        [0.4, 0.1, 0.85],
      ],
      pulse: 0.6,
    },
  ],
  [
    "altin",
    {
      edge: [1, 0.8, 0.25],
      motes: [
        [1, 0.97, 0.7],
        [1, 0.65, 0.1],
      ],
      pulse: 0.8,
    },
  ],
]);
