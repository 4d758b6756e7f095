/**
 * How much ground each placed model takes. All sizes are metres per metre of the model's height, measured on the
 * models; the server keeps the same tables.
 */

import type { Point } from "#shared/protocol/words";
import type { CircleCollider } from "./collider-grid";

export type PlacedKind = "deco" | "fire" | "tower" | "building" | "tree" | "rock" | "border" | "dressing" | "backdrop";

export interface PlacedModel extends Point {
  model: string;
  /** Metres; the model is scaled to it. */
  height: number;
  /** Radians about the vertical axis. */
  yaw: number;
  kind: PlacedKind;
  /** Lift above the ground, metres. */
  y?: number;
}

export interface Circle extends Point {
  r: number;
}

type ShapeCircle = readonly [ox: number, oz: number, r: number];

interface EnvShape {
  /** Half of the sides. */
  hx: number;
  hz: number;
  circles: readonly ShapeCircle[];
}

const MODEL_RADIUS_FACTORS: Record<string, number> = {
  building_blacksmith_blue: 0.52,
  building_home_A_blue: 0.36,
  building_well_blue: 0.36,
  building_home_B_blue: 0.34,
  building_tavern_blue: 0.38,
  building_market_blue: 0.55,
  building_church_blue: 0.28,
  building_tower_A_blue: 0.22,
  "hl/Tower": 0.2,
  "hl/WatchTower": 0.24,
  "hl/Barrel": 0.5,
  "hl/WoodCrate": 0.62,
  rock_single_A: 1.7,
  rock_single_B: 0.8,
  rock_single_C: 0.7,
  rock_single_D: 0.65,
  grave_A: 0.28,
  grave_B: 0.27,
  gravestone: 0.22,
  Rock_B: 0.22,
  gravemarker_A: 0.18,
  pillar: 0.1,
  Rock_A: 0.32,
  Rocks_A: 1.5,
  RockLarge_A: 0.92,
  RockLarge_B: 0.28,
  RockSnow: 0.36,
  CrystalBig: 0.36,
  Crystal: 0.38,
  BushSnow: 0.47,
  tent: 0.42,
  barrel: 0.42,
  "ov/MarketStand_1": 0.42,
  crate_A_big: 0.45,
  "ov/Well": 0.45,
  "ov/Bonfire_Lit": 0.45,
  weaponrack: 0.3,
  "ov/MarketStand_2": 0.33,
  "ov/Cart": 0.35,
  "ov/Bench_1": 0.9,
  "ov/Bench_2": 0.9,
  "ov/Hay": 0.55,
  "ov/Barrel": 0.55,
  "ov/Crate": 0.5,
  "ov/Bags": 0.4,
  "ov/Bonfire": 0.4,
};

/** Models that one circle would not fit. */
const MODEL_CIRCLES: Record<string, readonly ShapeCircle[]> = {
  "hl/Hut": [
    [0, 0, 0.45],
    [0.47, 0, 0.44],
    [-0.47, 0, 0.44],
  ],
  "hl/TownCenter": [
    [0, 0, 0.46],
    [0.16, 0, 0.45],
    [-0.16, 0, 0.45],
  ],
  "hl/Barracks": [
    [0, 0, 0.55],
    [0.4, 0.38, 0.4],
    [-0.4, 0.38, 0.4],
    [0.4, -0.38, 0.4],
    [-0.4, -0.38, 0.4],
  ],
};

const SINGLE_TRUNK = [[0, 0]] as const;
const TREE_TRUNK_OFFSETS: Record<string, readonly (readonly [ox: number, oz: number])[]> = {
  trees_B_medium: [
    [0.505, -0.058],
    [0.14, 0.475],
    [-0.48, 0.243],
    [0.067, -0.545],
    [-0.458, -0.29],
  ],
  trees_A_medium: [
    [0.339, -0.301],
    [0.368, 0.387],
    [-0.53, -0.104],
    [0.489, 0.025],
    [0.031, -0.522],
    [-0.491, 0.231],
    [0.074, 0.547],
    [-0.238, 0.437],
    [0, 0.19],
  ],
};

const ENV_MODEL_SHAPES: Record<string, EnvShape> = {
  "env/arch": {
    hx: 0.884,
    hz: 0.376,
    circles: [
      [0.64, -0.158, 0.221],
      [0.196, 0.078, 0.324],
      [-0.392, 0.093, 0.346],
    ],
  },
  "env/crag_a": {
    hx: 0.856,
    hz: 0.695,
    circles: [
      [-0.493, -0.142, 0.253],
      [0.507, -0.376, 0.195],
      [0.028, -0.625, 0.204],
      [0.715, 0.42, 0.285],
    ],
  },
  "env/crag_b": {
    hx: 0.858,
    hz: 0.818,
    circles: [
      [-0.26, -0.464, 0.218],
      [0.08, -0.774, 0.188],
      [0.613, 0.499, 0.317],
      [0.677, -0.526, 0.23],
    ],
  },
  "env/crag_c": {
    hx: 0.815,
    hz: 0.751,
    circles: [
      [0.383, 0.08, 0.21],
      [-0.613, -0.473, 0.256],
      [0.1, -0.651, 0.181],
      [-0.643, 0.449, 0.324],
    ],
  },
  "env/spire_a": { hx: 0.197, hz: 0.273, circles: [[-0.035, 0.005, 0.193]] },
  "env/spire_b": { hx: 0.211, hz: 0.13, circles: [[0.021, 0.007, 0.161]] },
  "env/carved_col": { hx: 0.264, hz: 0.249, circles: [[-0.04, -0.068, 0.231]] },
  "env/pillar": { hx: 0.299, hz: 0.258, circles: [[-0.026, 0.027, 0.273]] },
  "env/rock_tall": { hx: 0.252, hz: 0.323, circles: [[-0.001, 0.063, 0.222]] },
  "env/layered_a": {
    hx: 1.329,
    hz: 0.869,
    circles: [
      [0.773, 0.532, 0.459],
      [-0.854, -0.367, 0.478],
    ],
  },
  "env/layered_b": {
    hx: 1.367,
    hz: 0.802,
    circles: [
      [-0.964, -0.45, 0.34],
      [-0.11, 0.136, 0.447],
      [0.962, 0.455, 0.378],
    ],
  },
  "env/layered_c": {
    hx: 1.566,
    hz: 0.224,
    circles: [
      [-1.17, 0.096, 0.256],
      [-0.172, 0.172, 0.355],
      [1.023, 0.094, 0.413],
    ],
  },
  "env/pillar_rock": { hx: 0.354, hz: 0.476, circles: [[-0.04, -0.051, 0.35]] },
  "env/redrock_s": { hx: 0.479, hz: 0.477, circles: [[0.049, 0.158, 0.449]] },
  "env/lichen": { hx: 0.532, hz: 0.521, circles: [[-0.176, -0.216, 0.332]] },
  "env/rubble": { hx: 5.705, hz: 5.868, circles: [] },
  "env/redrock": { hx: 0.468, hz: 0.486, circles: [[0.223, 0.016, 0.161]] },
  "env/helmet": { hx: 0.309, hz: 0.389, circles: [[-0.003, 0.061, 0.325]] },
  "env/dead_a": { hx: 0.482, hz: 0.521, circles: [[0, 0, 0.045]] },
  "env/dead_b": { hx: 0.238, hz: 0.373, circles: [[0, 0, 0.05]] },
  "env/dead_c": { hx: 1.346, hz: 0.975, circles: [[0, 0, 0.056]] },
  "env/dead_d": { hx: 1.835, hz: 1.625, circles: [[0, 0, 0.064]] },
  "env/deadfall": { hx: 1.292, hz: 0.921, circles: [] },
  "env/leafy_a": { hx: 0.312, hz: 0.424, circles: [[0, 0, 0.054]] },
  "env/leafy_b": { hx: 0.491, hz: 0.488, circles: [[0, 0, 0.048]] },
};

export function modelRadiusFactor(model: string): number {
  return MODEL_RADIUS_FACTORS[model] ?? 0.3;
}

/** Where the trunks of a tree model stand. */
export function trunkOffsets(model: string): readonly (readonly [ox: number, oz: number])[] {
  return TREE_TRUNK_OFFSETS[model] ?? SINGLE_TRUNK;
}

/** World place of an offset that was measured on the model. */
export function placeOffset({ x, z, height, yaw }: PlacedModel, ox: number, oz: number): Point {
  const a = -ox * height;
  const b = oz * height;
  const cos = Math.cos(yaw);
  const sin = Math.sin(yaw);
  return { x: x + a * cos + b * sin, z: z - a * sin + b * cos };
}

/** What a building, decoration or rock of the layout puts in the way. */
export function modelColliders(placed: PlacedModel): CircleCollider[] {
  const circles = MODEL_CIRCLES[placed.model];
  if (circles) return circleColliders(placed, circles);
  return [{ kind: "circle", x: placed.x, z: placed.z, r: modelRadiusFactor(placed.model) * placed.height }];
}

/** What an environment model puts in the way: nothing for rubble and fallen trunks. */
export function envModelColliders(placed: PlacedModel): CircleCollider[] {
  return circleColliders(placed, ENV_MODEL_SHAPES[placed.model]?.circles ?? []);
}

/** Radius that an environment model keeps free of others. */
export function envModelRadius(model: string, height: number): number {
  const shape = ENV_MODEL_SHAPES[model];
  return (shape ? Math.max(shape.hx, shape.hz) : 0.5) * height;
}

/** Radius of the ground that a model covers. */
export function footprintRadius({ model, height }: PlacedModel): number {
  if (ENV_MODEL_SHAPES[model]) return envModelRadius(model, height);
  const circles = MODEL_CIRCLES[model];
  if (!circles) return modelRadiusFactor(model) * height;
  return Math.max(...circles.map(([ox, oz, r]) => Math.sqrt(ox * ox + oz * oz) + r)) * height;
}

function circleColliders(placed: PlacedModel, circles: readonly ShapeCircle[]): CircleCollider[] {
  return circles.map(([ox, oz, r]) => ({ kind: "circle", ...placeOffset(placed, ox, oz), r: r * placed.height }));
}
