/** The shapes of pebbles, slabs, splinters, tufts and flat litter, one metre big. */
import { clamp01 } from "#shared/clamp";
import { mulberry32 } from "#shared/random/rng";
import { normalize } from "#world/props/kits/vectors";
import type { CoverPiece } from "./ground-cover-sets";

/** Flat lists by vertex. `shade`: brightness; `sway`: 1 stands still in the wind, 0 sways most. */
export interface PieceTemplate {
  positions: number[];
  normals: number[];
  uvs: number[];
  shade: number[];
  sway: number[];
  indices: number[];
}

/** Variants of each solid shape. */
export const COVER_SHAPE_VARIANTS = 6;

export function solidTemplate(shape: "rock" | "slab" | "shard", variant: number): PieceTemplate {
  return { rock, slab, shard }[shape](variant);
}

export function isSolid(shape: CoverPiece["shape"]): shape is "rock" | "slab" | "shard" {
  return shape !== "tuft" && shape !== "flat";
}

type Point = readonly [x: number, y: number, z: number];

function emptyTemplate(): PieceTemplate {
  return { positions: [], normals: [], uvs: [], shade: [], sway: [], indices: [] };
}

function push(
  template: PieceTemplate,
  place: Point,
  normal: Point,
  u: number,
  v: number,
  shade: number,
  sway = 1,
): number {
  template.positions.push(...place);
  template.normals.push(...normal);
  template.uvs.push(u, v);
  template.shade.push(shade);
  template.sway.push(sway);
  return template.shade.length - 1;
}

const GOLDEN = (1 + Math.sqrt(5)) / 2;
const ICOSAHEDRON: readonly Point[] = (
  [
    [-1, GOLDEN, 0],
    [1, GOLDEN, 0],
    [-1, -GOLDEN, 0],
    [1, -GOLDEN, 0],
    [0, -1, GOLDEN],
    [0, 1, GOLDEN],
    [0, -1, -GOLDEN],
    [0, 1, -GOLDEN],
    [GOLDEN, 0, -1],
    [GOLDEN, 0, 1],
    [-GOLDEN, 0, -1],
    [-GOLDEN, 0, 1],
  ] satisfies Point[]
).map(normalize);
const ICOSAHEDRON_FACES = [
  [0, 11, 5],
  [0, 5, 1],
  [0, 1, 7],
  [0, 7, 10],
  [0, 10, 11],
  [1, 5, 9],
  [5, 11, 4],
  [11, 10, 2],
  [10, 7, 6],
  [7, 1, 8],
  [3, 9, 4],
  [3, 4, 2],
  [3, 2, 6],
  [3, 6, 8],
  [3, 8, 9],
  [4, 9, 5],
  [2, 4, 11],
  [6, 2, 10],
  [8, 6, 7],
  [9, 8, 1],
] as const;

function rock(variant: number): PieceTemplate {
  const random = mulberry32(variant * 7919 + 13);
  const height = 0.5 + 0.35 * random();
  const [width, depth] = [0.8 + 0.5 * random(), 0.8 + 0.5 * random()];
  const template = emptyTemplate();
  for (const [vx, vy, vz] of ICOSAHEDRON) {
    const bulge = 0.72 + 0.5 * random();
    const [x, y, z] = [vx * bulge * width, (vy * bulge + 0.45) * height, vz * bulge * depth];
    const normal = normalize([x, 1.4 * (y - 0.2), z]);
    push(template, [x, y, z], normal, 0.5 + 0.3 * x, 0.5 + 0.3 * z - 0.12 * y, 0.5 + 0.5 * clamp01(y / 0.45));
  }
  for (const face of ICOSAHEDRON_FACES) {
    if (face.some((k) => template.positions[k * 3 + 1]! > 0)) template.indices.push(...face);
  }
  return template;
}

function slab(variant: number): PieceTemplate {
  const random = mulberry32(variant * 6271 + 5);
  const count = 5 + Math.floor(2 * random());
  const corners = Array.from({ length: count }, (_, k): readonly [number, number] => {
    const angle = (2 * Math.PI * k) / count + (random() - 0.5) * 0.5;
    const r = 0.65 + 0.5 * random();
    return [Math.cos(angle) * r, Math.sin(angle) * r];
  });
  const template = emptyTemplate();
  const up: Point = [0, 1, 0];
  const centre = push(template, up, up, 0.5, 0.5, 1);
  for (const [x, z] of corners) push(template, [x, 1, z], up, 0.5 + 0.36 * x, 0.5 + 0.36 * z, 1);
  corners.forEach(([ax, az], k) => {
    const next = (k + 1) % count;
    const [bx, bz] = corners[next]!;
    template.indices.push(centre, 1 + next, 1 + k);
    const length = Math.hypot(bx - ax, bz - az) || 1;
    const normal: Point = [(bz - az) / length, 0.25, -(bx - ax) / length];
    const u = 0.1 + (0.8 * k) / count;
    const a = push(template, [ax, 1, az], normal, u, 0.1, 0.9);
    const b = push(template, [bx, 1, bz], normal, u + 0.12, 0.1, 0.9);
    const c = push(template, [bx * 1.04, -0.3, bz * 1.04], normal, u + 0.12, 0.25, 0.5);
    const d = push(template, [ax * 1.04, -0.3, az * 1.04], normal, u, 0.25, 0.5);
    template.indices.push(a, b, c, a, c, d);
  });
  return template;
}

function shard(variant: number): PieceTemplate {
  const random = mulberry32(variant * 3571 + 29);
  const count = 3 + Math.floor(2 * random());
  const radius = 0.2 + 0.12 * random();
  const apex: Point = [(random() - 0.5) * 0.5, 1, (random() - 0.5) * 0.5];
  const start = 2 * Math.PI * random();
  const base = Array.from({ length: count }, (_, k): Point => {
    const angle = start + (2 * Math.PI * k) / count;
    const r = radius * (0.8 + 0.5 * random());
    return [Math.cos(angle) * r, -0.08, Math.sin(angle) * r];
  });
  const template = emptyTemplate();
  base.forEach((a, k) => {
    const b = base[(k + 1) % count]!;
    const [px, py, pz] = [apex[0] - a[0], apex[1] - a[1], apex[2] - a[2]];
    const [qx, qy, qz] = [b[0] - a[0], b[1] - a[1], b[2] - a[2]];
    const normal = normalize([py * qz - pz * qy, pz * qx - px * qz, px * qy - py * qx]);
    const outward = normal[0] * (a[0] + b[0]) + normal[2] * (a[2] + b[2]) < 0 ? -1 : 1;
    const out: Point = [normal[0] * outward, normal[1] * outward, normal[2] * outward];
    const u = 0.15 + (0.6 * k) / count;
    const first = push(template, a, out, u, 0.9, 0.6);
    push(template, b, out, u + 0.22, 0.9, 0.6);
    push(template, apex, out, u + 0.11, 0.15, 1.1);
    template.indices.push(first, first + 2, first + 1);
  });
  return template;
}

/** Two crossed cards, 1 m high and `aspect` metres wide. */
export function tuftTemplate(aspect: number, sways: boolean): PieceTemplate {
  const template = emptyTemplate();
  for (const yaw of [0.4, 0.4 + Math.PI / 2]) {
    const [x, z] = [(Math.cos(yaw) * aspect) / 2, (Math.sin(yaw) * aspect) / 2];
    const first = template.shade.length;
    for (const [side, y] of [
      [-1, 0],
      [1, 0],
      [1, 1],
      [-1, 1],
    ] as const) {
      const [u, v] = [side < 0 ? 0.002 : 0.998, y ? 0.002 : 0.998];
      push(template, [side * x, y, side * z], [0, 1, 0], u, v, y ? 1 : 0.82, y && sways ? 0.55 : 1);
    }
    template.indices.push(first, first + 1, first + 2, first, first + 2, first + 3);
  }
  return template;
}

export function flatCoverQuad(): PieceTemplate {
  const template = emptyTemplate();
  for (const [x, z] of [
    [-0.5, -0.5],
    [0.5, -0.5],
    [0.5, 0.5],
    [-0.5, 0.5],
  ] as const) {
    push(template, [x, 0, z], [0, 1, 0], x + 0.5, z + 0.5, 1);
  }
  template.indices.push(0, 2, 1, 0, 3, 2);
  return template;
}
