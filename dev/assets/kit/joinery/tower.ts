/**
 * Rock that stands: spires, pillars, tables and cliffs. Its plan is a polygon with soft corners, drawn up along an
 * outline. Every bed turns a little and stands out or back, so that the sun finds ledges to draw.
 */
import { mulberry32 } from "#shared/random/rng";
import { between } from "../random";
import { add, cross, sub, type Vec3 } from "../vector";
import type { Profile } from "./pieces";
import { addRows, addVertex, type Chart, chart, type Solid, unit } from "./solid";
import type { Substance } from "./substances";

export interface TowerOptions {
  /** Middle of the foot. */
  at?: Vec3;
  /** Metres at girth 1. */
  radius: number;
  height: number;
  /** Girth at each share of the height, from below to above. */
  outline: Profile;
  beds: number;
  corners?: number;
  /** How far beds leave the outline, as a share of the radius. */
  ledge?: number;
  /** How far the middle leans off the vertical at a share of the height, in metres. */
  bow?: (share: number) => readonly [x: number, z: number];
  /** How steeply the top slopes, as if the land had been lifted on one side; the foot stays level. */
  tilt?: number;
  /** Width and depth of the plan. */
  plan?: readonly [x: number, z: number];
  seed: number;
  substance: Substance;
  /** Without soft edges, for the distance. */
  sparse?: boolean;
}

export function tower(options: TowerOptions): Solid {
  const {
    at = [0, 0, 0],
    radius,
    height,
    outline,
    beds,
    ledge = 0.1,
    tilt = 0,
    plan = [1, 1],
    sparse = false,
  } = options;
  const corners = options.corners ?? 6;
  const random = mulberry32(options.seed);
  const bow = options.bow ?? (() => [0, 0]);
  const spread = Array.from({ length: corners }, (_, k) => ({
    angle: ((k + between(random, -0.3, 0.3)) / corners) * Math.PI * 2,
    reach: between(random, 0.88, 1.2),
  }));
  // a high wall, then a thin ledge: equal beds look like a pile of loaves
  const shares = Array.from({ length: beds }, (_, i) => (i % 2 === 0 ? 1 : 0.34) * between(random, 0.75, 1.3));
  const edges = [0];
  for (const share of shares) edges.push((edges[edges.length - 1] as number) + share);
  const whole = edges[beds] as number;
  const soft = Math.min(radius * 0.1, (height / whole) * 0.09);
  // without ledges the sides run through smoothly
  const notch = soft * 0.9 * Math.min(1, ledge / 0.06);
  const ring = (share: number, inset: number, bed: readonly { turn: number; reach: number }[]): Vec3[] => {
    const girth = Math.max(0.02, girthAt(outline, share) - inset / radius) * radius;
    const [bx, bz] = bow(share);
    const plain = spread.map(({ angle, reach }, k): Vec3 => {
      const own = bed[k] as (typeof bed)[number];
      const length = girth * reach * own.reach;
      const [x, z] = [Math.cos(angle + own.turn) * length * plan[0], Math.sin(angle + own.turn) * length * plan[1]];
      const slope = tilt * share * share * (x * Math.cos(options.seed) + z * Math.sin(options.seed));
      return [at[0] + bx + x, at[1] + share * height + slope, at[2] + bz + z];
    });
    if (sparse) return plain;
    return plain.flatMap((corner, k) =>
      [-1, 1].map((side) => {
        const next = plain[(k + side + corners) % corners] as Vec3;
        return add(corner, sub(next, corner), 0.13);
      }),
    );
  };
  const rings: Vec3[][] = [];
  for (let i = 0; i < beds; i++) {
    const out = 1 + between(random, -ledge, ledge);
    const bed = spread.map(() => ({
      turn: between(random, -0.07, 0.07),
      reach: out * (1 + between(random, -ledge, ledge)),
    }));
    const [from, to] = [(edges[i] as number) / whole, (edges[i + 1] as number) / whole];
    const lip = soft / height;
    if (i === 0) rings.push(ring(from, 0, bed));
    else if (!sparse) rings.push(ring(from, notch, bed));
    if (i > 0 || !sparse) rings.push(ring(from + lip, 0, bed));
    rings.push(ring(to - lip, 0, bed));
    if (i < beds - 1) continue;
    rings.push(ring(to, soft * 1.2, bed));
    const rim = rings[rings.length - 1] as Vec3[];
    const middle = rim.reduce((sum, point) => add(sum, point, 1 / rim.length), [0, 0, 0] as Vec3);
    rings.push(rim.map(() => add(middle, [0, soft * 0.4, 0])));
  }
  return [skinned(rings, radius, options.substance, notch > 0)];
}

function girthAt(outline: Profile, share: number): number {
  const found = outline.findIndex(([, height], i) => i > 0 && height >= share);
  const above = found < 0 ? outline.length - 1 : found;
  const [g0, h0] = outline[above - 1] as readonly [number, number];
  const [g1, h1] = outline[above] as readonly [number, number];
  return g0 + (g1 - g0) * Math.min(1, Math.max(0, (share - h0) / (h1 - h0)));
}

/**
 * Joins closed rings of points. Large faces decide how a corner is lit, so that sides stay flat and only edges turn.
 */
function skinned(rings: readonly (readonly Vec3[])[], radius: number, substance: Substance, worn: boolean): Chart {
  const count = (rings[0] as readonly Vec3[]).length;
  const across = (Math.PI * 2 * radius) / count;
  const heights = [0];
  for (let r = 1; r < rings.length; r++) {
    const [below, above] = [rings[r - 1] as readonly Vec3[], rings[r] as readonly Vec3[]];
    const steps = above.map((point, k) => Math.hypot(...sub(point, below[k] as Vec3)));
    heights.push((heights[r - 1] as number) + steps.reduce((sum, step) => sum + step, 0) / count);
  }
  const creases = heights.filter((_, r) => r % 3 === 0).slice(1);
  const skin = chart(substance, (u, v) => {
    if (!worn) return 1;
    const corner = Math.abs(((((u / across / 2 + 0.75) % 1) + 1) % 1) - 0.5) * across * 2;
    return Math.min(corner * 2.6, ...creases.map((crease) => Math.abs(v - crease)));
  });
  const facing = rings.map(() => Array.from({ length: count }, (): Vec3 => [0, 0, 0]));
  for (let r = 1; r < rings.length; r++) {
    for (let k = 0; k < count; k++) {
      const next = (k + 1) % count;
      const corners = [
        [r - 1, k],
        [r - 1, next],
        [r, next],
        [r, k],
      ] as const;
      const [a, b, c, d] = corners.map(([row, column]) => rings[row]?.[column] as Vec3) as [Vec3, Vec3, Vec3, Vec3];
      const face = cross(sub(c, a), sub(b, d));
      const weight = Math.hypot(...face);
      for (const [row, column] of corners) {
        const normals = facing[row] as Vec3[];
        normals[column] = add(normals[column] as Vec3, face, weight);
      }
    }
  }
  const rows = rings.map((ring, r) =>
    Array.from({ length: count + 1 }, (_, k) =>
      addVertex(skin, ring[k % count] as Vec3, unit(facing[r]?.[k % count] as Vec3), k * across, heights[r] as number),
    ),
  );
  addRows(skin, rows);
  return skin;
}
