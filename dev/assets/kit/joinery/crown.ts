/**
 * A crown is a heap of round clumps: a plain inside that no one can look through, and cards with sprays of leaves that
 * break its outline. All normals point out of the clumps, so the sun models big soft forms instead of single leaves.
 */
import { mulberry32, type Rng } from "#shared/random/rng";
import { between } from "../random";
import { add, clamp, cross, dot, smoothstep, sub, type Vec3 } from "../vector";
import type { Part } from "./bake";
import { SHEET_ROWS, SHEET_SHAPES } from "./leaf-sheet";
import { unit } from "./solid";

export interface Clump {
  at: Vec3;
  radius: number;
  /** Height as a share of the width. */
  squash?: number;
}

export interface CrownOptions {
  clumps: readonly Clump[];
  cards: number;
  /** Metres. */
  cardSize: number;
  /** How far cards turn out of the surface, 0..1. */
  ruffle: number;
  /** Points round the inside of each clump; 0 leaves it out. */
  core: number;
  seed: number;
}

export const emptyPart = (material: string): Part => ({ material, positions: [], normals: [], uvs: [], indices: [] });

export function growCrown(part: Part, options: CrownOptions): void {
  const random = mulberry32(options.seed);
  const { clumps } = options;
  const top = Math.max(...clumps.map(({ at, radius, squash = 1 }) => at[1] + radius * squash));
  const foot = Math.min(...clumps.map(({ at, radius, squash = 1 }) => at[1] - radius * squash));
  /** Light in the tree: the top of the whole crown and the top of each clump, less what other clumps cover. */
  const light = (point: Vec3, out: Vec3): number => {
    const shade = clumps.reduce(
      (sum, clump) => sum + smoothstep(1.25, 0.6, depthIn(clump, add(point, [0, clump.radius * 0.6, 0]))),
      0,
    );
    return clamp(0.3 + 0.38 * ((point[1] - foot) / (top - foot)) + 0.16 * out[1] - shade * 0.14);
  };
  if (options.core > 0) for (const clump of clumps) growCore(part, clump, clumps, options.core, light);
  const surfaces = clumps.map(({ radius, squash = 1 }) => radius * radius * (0.5 + squash / 2));
  const total = surfaces.reduce((sum, surface) => sum + surface, 0);
  clumps.forEach((clump, index) => {
    const wanted = Math.round((options.cards * (surfaces[index] as number)) / total);
    for (let i = 0, tries = 0; i < wanted && tries < wanted * 6; tries++) {
      const out = wayOut(random, i, wanted);
      const point = onClump(clump, out, between(random, 0.86, 1.02));
      if (clumps.some((other) => other !== clump && depthIn(other, point) < 0.8)) {
        if (tries > wanted * 3) i++;
        continue;
      }
      i++;
      const size = options.cardSize * between(random, 0.8, 1.25);
      addCard(part, point, out, size, options.ruffle, light(point, out), random);
    }
  });
}

/** Evenly spread directions: a spiral from the top to just above the foot of the clump. */
function wayOut(random: Rng, index: number, count: number): Vec3 {
  const height = 1 - 1.72 * ((index + random() * 0.8) / count);
  const angle = index * 2.39996 + random() * 0.5;
  const ring = Math.sqrt(Math.max(0, 1 - height * height));
  return [Math.cos(angle) * ring, height, Math.sin(angle) * ring];
}

const onClump = ({ at, radius, squash = 1 }: Clump, way: Vec3, reach: number): Vec3 => [
  at[0] + way[0] * radius * reach,
  at[1] + way[1] * radius * squash * reach,
  at[2] + way[2] * radius * reach,
];

/** 0 in the middle of a clump, 1 on its surface. */
const depthIn = ({ at, radius, squash = 1 }: Clump, point: Vec3): number =>
  Math.hypot((point[0] - at[0]) / radius, (point[1] - at[1]) / (radius * squash), (point[2] - at[2]) / radius);

function growCore(
  part: Part,
  clump: Clump,
  clumps: readonly Clump[],
  sides: number,
  light: (point: Vec3, out: Vec3) => number,
): void {
  const rings = Math.max(3, Math.round(sides * 0.6));
  const first = part.positions.length / 3;
  const cell = 1 / SHEET_ROWS;
  for (let r = 0; r <= rings; r++) {
    for (let s = 0; s <= sides; s++) {
      const height = Math.cos((r / rings) * Math.PI * 0.92);
      const angle = (s / sides) * Math.PI * 2 + r * 0.4;
      const ring = Math.sqrt(1 - height * height);
      const out: Vec3 = [Math.cos(angle) * ring, height, Math.sin(angle) * ring];
      const point = onClump(clump, out, 0.84 + 0.05 * Math.sin(s * 2.1 + r * 3.7));
      part.positions.push(...point);
      part.normals.push(...out);
      part.uvs.push(
        SHEET_SHAPES * cell + cell * (0.06 + 0.88 * Math.abs((((s / sides) * 4) % 2) - 1)),
        0.97 - 0.94 * light(point, out),
      );
    }
  }
  for (let r = 0; r < rings; r++) {
    for (let s = 0; s < sides; s++) {
      const a = first + r * (sides + 1) + s;
      const corners = [
        [a, a + 1, a + sides + 2],
        [a, a + sides + 2, a + sides + 1],
      ] as const;
      for (const corner of corners) if (!hidden(part, corner, clump, clumps)) facingOut(part, corner);
    }
  }
}

function hidden(part: Part, corners: readonly number[], own: Clump, clumps: readonly Clump[]): boolean {
  return clumps.some(
    (other) =>
      other !== own &&
      corners.every(
        (i) =>
          depthIn(other, [
            part.positions[i * 3],
            part.positions[i * 3 + 1],
            part.positions[i * 3 + 2],
          ] as unknown as Vec3) < 0.78,
      ),
  );
}

function facingOut(part: Part, [a, b, c]: readonly [number, number, number]): void {
  const p = (i: number): Vec3 =>
    [part.positions[i * 3], part.positions[i * 3 + 1], part.positions[i * 3 + 2]] as unknown as Vec3;
  const n = (i: number): Vec3 =>
    [part.normals[i * 3], part.normals[i * 3 + 1], part.normals[i * 3 + 2]] as unknown as Vec3;
  const face = cross(sub(p(b), p(a)), sub(p(c), p(a)));
  if (Math.hypot(...face) < 1e-9) return;
  part.indices.push(a, ...(dot(face, add(n(a), n(b))) >= 0 ? [b, c] : [c, b]));
}

function addCard(part: Part, middle: Vec3, out: Vec3, size: number, ruffle: number, light: number, random: Rng): void {
  const lean = unit([
    out[0] + (random() - 0.5) * 2 * ruffle,
    out[1] + (random() - 0.5) * 1.6 * ruffle,
    out[2] + (random() - 0.5) * 2 * ruffle,
  ]);
  const side = unit(cross(Math.abs(lean[1]) > 0.95 ? [1, 0, 0] : [0, 1, 0], lean));
  const spin = (random() - 0.5) * 1.2;
  const up = cross(lean, side);
  const right = unit(add(add([0, 0, 0], side, Math.cos(spin)), up, Math.sin(spin)));
  const above = cross(lean, right);
  const row = Math.min(SHEET_ROWS - 1, Math.floor((1 - clamp(light + (random() - 0.5) * 0.16)) * SHEET_ROWS));
  // a card that reaches into the ground would lift the whole plant: the game stands models on their lowest point
  const sunk = Math.min(0, middle[1] - ((Math.abs(right[1]) + Math.abs(above[1])) * size) / 2);
  const at = (x: number, y: number): Vec3 =>
    add(add([middle[0], middle[1] - sunk, middle[2]], right, x * size), above, y * size);
  addCardStrip(
    part,
    [
      { left: at(-0.5, 0.5), right: at(0.5, 0.5), normal: out },
      { left: at(-0.5, -0.5), right: at(0.5, -0.5), normal: out },
    ],
    Math.floor(random() * SHEET_SHAPES),
    row,
  );
}

export interface CardLevel {
  left: Vec3;
  right: Vec3;
  normal: Vec3;
}

/**
 * One picture of the sheet over any number of levels, from the picture's top to its foot. Drawn once for each side with
 * the same normals: the engine would turn those of a two-sided card's back round and make it black in the sun.
 */
export function addCardStrip(part: Part, levels: readonly CardLevel[], shape: number, row: number): void {
  const first = part.positions.length / 3;
  const cell = 1 / SHEET_ROWS;
  const inset = 0.004;
  levels.forEach(({ left, right, normal }, i) => {
    part.positions.push(...left, ...right);
    part.normals.push(...normal, ...normal);
    const v = row * cell + inset + (cell - 2 * inset) * (i / (levels.length - 1));
    part.uvs.push(shape * cell + inset, v, (shape + 1) * cell - inset, v);
    if (i === 0) return;
    const [a, b, c, d] = [first + i * 2 - 2, first + i * 2 - 1, first + i * 2 + 1, first + i * 2];
    part.indices.push(a, b, c, a, c, d, a, c, b, a, d, c);
  });
}
