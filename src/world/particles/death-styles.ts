/** In which colours the dead dissolve. */
import type { StoneFamily } from "#shared/protocol/catalogue/systems";
import type { Rgb } from "#world/scene/rgb";

export type DeathStyle = StoneFamily;

export interface DeathFxStyle {
  glow: Rgb;
  mote: Rgb;
  moteEnd: Rgb;
  motes: number;
  moteSize: readonly [min: number, max: number];
  /** Upward; what is below 0 sinks. */
  rise: number;
  power: readonly [min: number, max: number];
  puff: readonly [r: number, g: number, b: number, a: number];
  puffTex: string;
  puffs: number;
}

export const DEATH_FX_STYLES: Readonly<Record<DeathStyle, DeathFxStyle>> = {
  toz: {
    glow: [1, 0.82, 0.42],
    mote: [1, 0.86, 0.45],
    moteEnd: [1, 0.6, 0.15],
    motes: 150,
    moteSize: [0.18, 0.42],
    rise: 0.9,
    power: [0.3, 1],
    puff: [0.95, 0.85, 0.62, 0.7],
    puffTex: "smoke_01",
    puffs: 14,
  },
  ruh: {
    glow: [0.45, 1, 0.55],
    mote: [0.55, 1, 0.6],
    moteEnd: [0.15, 0.6, 0.35],
    motes: 120,
    moteSize: [0.24, 0.5],
    rise: 1.3,
    power: [0.15, 0.6],
    puff: [0.35, 0.75, 0.45, 0.75],
    puffTex: "smoke_04",
    puffs: 16,
  },
  kor: {
    glow: [1, 0.48, 0.12],
    mote: [1, 0.62, 0.2],
    moteEnd: [0.9, 0.2, 0.02],
    motes: 170,
    moteSize: [0.14, 0.34],
    rise: 1.8,
    power: [0.6, 1.8],
    puff: [0.22, 0.2, 0.2, 0.8],
    puffTex: "smoke_01",
    puffs: 16,
  },
  buz: {
    glow: [0.65, 0.88, 1],
    mote: [0.85, 0.95, 1],
    moteEnd: [0.45, 0.7, 1],
    motes: 130,
    moteSize: [0.16, 0.38],
    rise: -0.6,
    power: [0.8, 2],
    puff: [0.92, 0.96, 1, 0.85],
    puffTex: "smoke_01",
    puffs: 16,
  },
  golge: {
    glow: [0.68, 0.35, 1],
    mote: [0.75, 0.45, 1],
    moteEnd: [0.35, 0.1, 0.6],
    motes: 120,
    moteSize: [0.25, 0.5],
    rise: 1,
    power: [0.2, 0.8],
    puff: [0.3, 0.14, 0.45, 0.85],
    puffTex: "smoke_04",
    puffs: 18,
  },
  kum: {
    glow: [1, 0.86, 0.6],
    mote: [0.98, 0.84, 0.55],
    moteEnd: [0.75, 0.55, 0.3],
    motes: 140,
    moteSize: [0.12, 0.26],
    rise: -1.2,
    power: [0.7, 1.7],
    puff: [0.82, 0.68, 0.45, 0.85],
    puffTex: "dirt_02",
    puffs: 18,
  },
};

export const BOSS_DEATH_SCALE = { count: 2.6, size: 1.6 } as const;
