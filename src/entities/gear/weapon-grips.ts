/**
 * How an item is held. The hands of each player model are in a slightly different place, with open fingers. The table
 * moves the handle into the palm, and defines how the fingers close around it.
 */
import type { ClassId } from "#shared/protocol/words";

type Vec3 = readonly [x: number, y: number, z: number];

/** Position and rotation in the space of the hand slot: metres and radians. */
export interface Grip {
  pos: Vec3;
  rot: Vec3;
}

export type Hand = "r" | "l";

export interface HandEntry {
  /** Position of the knuckles, and the offset of the weapon. */
  pos: Vec3;
  /** Direction of the fingers around the vertical axis, degrees. */
  turn: number;
  /** The side to which the fingers close. */
  back: 1 | -1;
  radius: number;
  /** Largest bend of the fingers, degrees. */
  angle: number;
}

export type HeldKind = "sword" | "dagger" | "staff" | "shield";

export const DEFAULT_GRIP: Grip = { pos: [0, 0, 0], rot: [0, Math.PI, 0] };
export const ZERO_GRIP: Grip = { pos: [0, 0, 0], rot: [0, 0, 0] };
export const SHIELD_GRIP: Grip = { pos: [-0.3, 0, -0.27], rot: [0, Math.PI, 0] };

/** By model key. Mages have no entry for the left hand, because they hold nothing in it. */
const GRIP_OFFSETS: ReadonlyMap<string, Partial<Record<Hand, HandEntry>>> = new Map<
  string,
  Partial<Record<Hand, HandEntry>>
>([
  ["mgLvl1", { r: { pos: [-0.091, 0.121, 0.019], turn: 26, back: 1, radius: 0.065, angle: 250 } }],
  ["mgLvl23", { r: { pos: [-0.093, 0.137, 0.02], turn: 26, back: 1, radius: 0.065, angle: 250 } }],
  ["mgLvl34", { r: { pos: [-0.118, -0.018, -0.008], turn: 25, back: 1, radius: 0.065, angle: 250 } }],
  ["mgLvl47", { r: { pos: [-0.122, -0.025, -0.012], turn: 26, back: 1, radius: 0.065, angle: 250 } }],
  ["mgLvl61", { r: { pos: [-0.109, 0.021, 0.005], turn: 29, back: 1, radius: 0.065, angle: 250 } }],
  ["mgLvl75", { r: { pos: [-0.095, 0.168, 0.019], turn: 27, back: 1, radius: 0.07, angle: 250 } }],
  ["mgLvl90", { r: { pos: [-0.123, 0.13, -0.016], turn: 5, back: 1, radius: 0.065, angle: 250 } }],
  [
    "mwLvl1",
    {
      r: { pos: [-0.112, 0.003, -0.06], turn: 29, back: 1, radius: 0.052, angle: 250 },
      l: { pos: [-0.109, 0.008, 0.056], turn: -31, back: -1, radius: 0.052, angle: 250 },
    },
  ],
  [
    "mwLvl10",
    {
      r: { pos: [-0.118, -0.004, -0.068], turn: 29, back: 1, radius: 0.052, angle: 250 },
      l: { pos: [-0.175, -0.007, 0.056], turn: -24, back: -1, radius: 0.052, angle: 250 },
    },
  ],
  [
    "mwLvl20",
    {
      r: { pos: [-0.085, -0.007, -0.063], turn: 9, back: 1, radius: 0.052, angle: 250 },
      l: { pos: [-0.089, 0.011, 0.073], turn: -7, back: -1, radius: 0.052, angle: 250 },
    },
  ],
  [
    "mwLvl30",
    {
      r: { pos: [-0.13, -0.011, -0.046], turn: 19, back: 1, radius: 0.052, angle: 250 },
      l: { pos: [-0.143, -0.032, 0.045], turn: -25, back: -1, radius: 0.052, angle: 250 },
    },
  ],
  [
    "mwLvl50",
    {
      r: { pos: [-0.071, -0.13, 0.016], turn: 1, back: 1, radius: 0.052, angle: 250 },
      l: { pos: [-0.047, 0.153, -0.073], turn: 18, back: -1, radius: 0.052, angle: 250 },
    },
  ],
  [
    "mwLvl80",
    {
      r: { pos: [-0.143, -0.054, 0.005], turn: -10, back: 1, radius: 0.052, angle: 90 },
      l: { pos: [-0.181, -0.074, 0.1], turn: 5, back: -1, radius: 0.052, angle: 90 },
    },
  ],
  [
    "maLvl1",
    {
      r: { pos: [-0.049, -0.021, 0.063], turn: 8, back: -1, radius: 0.046, angle: 250 },
      l: { pos: [-0.051, -0.023, -0.056], turn: -5, back: 1, radius: 0.046, angle: 250 },
    },
  ],
  [
    "maLvl10",
    {
      r: { pos: [-0.047, -0.016, 0.058], turn: 5, back: -1, radius: 0.046, angle: 250 },
      l: { pos: [-0.056, -0.014, -0.057], turn: -4, back: 1, radius: 0.046, angle: 250 },
    },
  ],
  [
    "maLvl20",
    {
      r: { pos: [-0.048, -0.024, 0.069], turn: 7, back: -1, radius: 0.046, angle: 250 },
      l: { pos: [-0.055, -0.031, -0.073], turn: -5, back: 1, radius: 0.046, angle: 250 },
    },
  ],
  [
    "maLvl30",
    {
      r: { pos: [-0.051, -0.014, 0.052], turn: 0, back: -1, radius: 0.046, angle: 250 },
      l: { pos: [-0.064, -0.003, -0.049], turn: 0, back: 1, radius: 0.046, angle: 250 },
    },
  ],
  [
    "maLvl50",
    {
      r: { pos: [-0.069, -0.042, 0.049], turn: 0, back: -1, radius: 0.046, angle: 250 },
      l: { pos: [-0.067, -0.015, -0.042], turn: 2, back: 1, radius: 0.046, angle: 250 },
    },
  ],
  [
    "maLvl80",
    {
      r: { pos: [-0.053, -0.03, 0.032], turn: -2, back: -1, radius: 0.046, angle: 250 },
      l: { pos: [-0.05, -0.017, -0.059], turn: -5, back: 1, radius: 0.046, angle: 250 },
    },
  ],
]);

export function handOffset(body: string, hand: Hand): HandEntry | null {
  return GRIP_OFFSETS.get(body)?.[hand] ?? null;
}

export function weaponKindOf(cls: ClassId): Exclude<HeldKind, "shield"> {
  if (cls === "mage") return "staff";
  return cls === "assassin" ? "dagger" : "sword";
}

/** Position and rotation of an item in its slot. Shields are fixed to the forearm, so the hand doesn't matter. */
export function gripTransform(grip: Grip, body: string, kind: HeldKind, hand: Hand = "r"): Grip {
  const entry = kind === "shield" ? null : handOffset(body, hand);
  if (!entry) return grip;
  const [x, y, z] = grip.pos;
  return { pos: [x + entry.pos[0], y + entry.pos[1], z + entry.pos[2]], rot: grip.rot };
}

/** Mirrors a grip for the second dagger in the left hand. */
export function mirrorGrip(grip: Grip): Grip {
  const [x, y, z] = grip.pos;
  const [rx, ry, rz] = grip.rot;
  return { pos: [-x, y, z], rot: [rx, ry + Math.PI, rz] };
}
