/**
 * Paints a figure into its texture atlas: each texel is looked up on the sculpted surface, which is finer
 * than the mesh, and gets a tone from where it lies: up or down, ridge or fold, open or hidden.
 */

import type { Atlas, Texel } from "../file/atlas";
import type { Field } from "../sculpt/sculpture";
import { clamp } from "../vector";
import { type Paint, toned } from "./dyes";
import { noise } from "./solid-noise";

export interface Pictures {
  size: number;
  /** RGB, three bytes a texel. */
  color: Uint8Array;
  /** Occlusion, roughness, metalness. */
  surface: Uint8Array;
  normal: Uint8Array;
  /** Only for figures with paints that glow. */
  glow: Uint8Array | null;
}

export interface Light {
  /** Height of the figure, for the broad gradient from the feet up. */
  height: number;
  /** How much darker the feet are than the head, in tones. */
  ground: number;
}

/** A look at one point of the surface; one record is reused for all texels. */
interface Spot {
  x: number;
  y: number;
  z: number;
  nx: number;
  ny: number;
  nz: number;
  ridge: number;
  open: number;
}

export function paintFigure(atlas: Atlas, fields: readonly Field[], light: Light): Pictures {
  const { size } = atlas;
  const texels = size * size;
  const pictures: Pictures = {
    size,
    color: new Uint8Array(texels * 3),
    surface: new Uint8Array(texels * 3),
    normal: new Uint8Array(texels * 3),
    glow: null,
  };
  const done = new Uint8Array(texels);
  const tones = new Tones(size);
  const spot: Spot = { x: 0, y: 0, z: 0, nx: 0, ny: 1, nz: 0, ridge: 0, open: 1 };

  atlas.eachTexel((texel) => {
    const field = fields[texel.piece]!;
    look(field, texel, spot);
    tones.read(field, fields, texel, spot);
    let paint = field.parts[field.owner(spot.x, spot.y, spot.z)]!.paint;
    paint = paint.over?.(spot.x, spot.y, spot.z) ?? paint;
    const bump = paint.relief ? tilt(paint.relief, spot) : 0;

    const color = toned(paint.dye, toneOf(paint, spot, light) + bump);
    const target = (texel.row * size + texel.column) * 3;
    for (let c = 0; c < 3; c++) pictures.color[target + c] = Math.round(color[c]! * 255);
    pictures.surface[target] = Math.round(255 * (0.35 + 0.65 * spot.open));
    pictures.surface[target + 1] = Math.round(
      255 * clamp(paint.rough + 0.12 * (1 - spot.open) - 0.08 * Math.max(0, spot.ridge)),
    );
    pictures.surface[target + 2] = Math.round(255 * paint.metal);
    atlas.toTangent(texel, spot.nx, spot.ny, spot.nz, pictures.normal, target);
    if (paint.glow) {
      pictures.glow ??= new Uint8Array(texels * 3);
      for (let c = 0; c < 3; c++) pictures.glow[target + c] = Math.round(color[c]! * 255 * paint.glow);
    }
    done[target / 3] = 1;
  });

  bleed(done, size, [pictures.color, pictures.surface, pictures.normal, ...(pictures.glow ? [pictures.glow] : [])]);
  return pictures;
}

function toneOf(paint: Paint, spot: Spot, light: Light): number {
  const brush = paint.brush ?? 1;
  const climb = spot.y / light.height;
  // Strokes run downwards, a little wavy, and keep one tone across their width.
  const stroke = noise(spot.x * 70 + 3 * noise(spot.x * 9, spot.y * 9, spot.z * 9), spot.y * 14, spot.z * 70);
  const cloud = noise(spot.x * 11, spot.y * 11, spot.z * 11);
  return (
    0.45 +
    light.ground * (climb - 0.55) +
    brush * (0.17 * spot.ny + 0.04 * spot.nz) +
    brush * (0.085 * stroke + 0.08 * cloud) +
    0.3 * clamp(spot.ridge, -1, 1) * (spot.ridge > 0 ? 1 : 0.8) -
    0.52 * (1 - spot.open) ** 1.15
  );
}

/** Finds the sculpted surface near a point of the mesh and which way it faces there. */
function look(own: Field, texel: Texel, spot: Spot): void {
  let { x, y, z } = texel;
  const { nx, ny, nz } = texel;
  // Start a little outside and walk in, so that thin cloth is never painted from its other side;
  // where the mesh cuts through a bump, walk out to its crest.
  for (const out of STARTS) {
    let at = out;
    let d = own.distance(x + nx * at, y + ny * at, z + nz * at, CLOSE);
    if (d <= 0 && out > 0) continue;
    for (let round = 0; round < 5 && Math.abs(d) > 0.0004 && at > -0.012 && at < 0.02; round++) {
      at -= d;
      d = own.distance(x + nx * at, y + ny * at, z + nz * at, CLOSE);
    }
    if (at > -0.012) {
      x += nx * at;
      y += ny * at;
      z += nz * at;
    }
    break;
  }
  spot.x = x;
  spot.y = y;
  spot.z = z;

  const fine = gradient(own, x, y, z, 0.0016);
  spot.nx = fine[0];
  spot.ny = fine[1];
  spot.nz = fine[2];
  // A surface that turns away from the mesh (a thin edge seen from behind) keeps the mesh's own direction.
  if (fine[0] * nx + fine[1] * ny + fine[2] * nz < 0.15) {
    spot.nx = nx;
    spot.ny = ny;
    spot.nz = nz;
  }
}

/** Ridges and hidden places change slowly: they are measured once for every four texels. */
class Tones {
  private readonly side: number;
  private readonly ridge: Float32Array;
  private readonly open: Float32Array;

  constructor(size: number) {
    this.side = size >> 1;
    this.ridge = new Float32Array(this.side * this.side).fill(Number.NaN);
    this.open = new Float32Array(this.side * this.side);
  }

  read(own: Field, all: readonly Field[], { row, column }: Texel, spot: Spot): void {
    const at = (row >> 1) * this.side + (column >> 1);
    if (Number.isNaN(this.ridge[at]!)) {
      this.ridge[at] = ridgeAt(own, spot);
      this.open[at] = opennessAt(all, spot);
    }
    spot.ridge = this.ridge[at]!;
    spot.open = this.open[at]!;
  }
}

function ridgeAt(own: Field, { x, y, z }: Spot): number {
  const here = own.distance(x, y, z, CLOSE);
  return clamp((around(own, x, y, z, 0.006) - here) * 170 + (around(own, x, y, z, 0.019) - here) * 42 - 0.12, -1, 1);
}

function opennessAt(all: readonly Field[], { x, y, z, nx, ny, nz }: Spot): number {
  let hidden = 0;
  for (const [far, weight] of TAPS) {
    let d: number = far;
    for (const field of all) d = Math.min(d, field.distance(x + nx * far, y + ny * far, z + nz * far, far));
    hidden += weight * clamp((far - d) / far, 0, 1.2);
  }
  return 1 - clamp(hidden);
}

/** The mean distance at the corners of a small tetrahedron: above the middle's on ridges, below it in folds. */
const around = (field: Field, x: number, y: number, z: number, r: number): number =>
  (field.distance(x + r, y + r, z + r, CLOSE) +
    field.distance(x - r, y - r, z + r, CLOSE) +
    field.distance(x - r, y + r, z - r, CLOSE) +
    field.distance(x + r, y - r, z - r, CLOSE)) /
  4;

/** How far out of the surface to look for what hides it, and how much that counts. */
const TAPS = [
  [0.008, 0.22],
  [0.022, 0.3],
  [0.05, 0.32],
  [0.095, 0.26],
] as const;
const STARTS = [0.008, 0.003, 0] as const;
/** Parts that are farther away don't count as the shape of the spot itself. */
const CLOSE = 0.03;
const found: [number, number, number] = [0, 1, 0];

function gradient(field: Field, x: number, y: number, z: number, e: number): readonly [number, number, number] {
  const a = field.distance(x + e, y - e, z - e, CLOSE),
    b = field.distance(x - e, y - e, z + e, CLOSE);
  const c = field.distance(x - e, y + e, z - e, CLOSE),
    d = field.distance(x + e, y + e, z + e, CLOSE);
  const gx = a - b - c + d,
    gy = -a - b + c + d,
    gz = -a + b - c + d;
  const l = Math.hypot(gx, gy, gz) || 1;
  found[0] = gx / l;
  found[1] = gy / l;
  found[2] = gz / l;
  return found;
}

/** Leans the normal by the slope of a relief, and answers how much lighter its crests are. */
function tilt(relief: (x: number, y: number, z: number) => number, spot: Spot): number {
  const e = 0.0012;
  const h = relief(spot.x, spot.y, spot.z);
  const sx = (relief(spot.x + e, spot.y, spot.z) - h) / e;
  const sy = (relief(spot.x, spot.y + e, spot.z) - h) / e;
  const sz = (relief(spot.x, spot.y, spot.z + e) - h) / e;
  const out = sx * spot.nx + sy * spot.ny + sz * spot.nz;
  const nx = spot.nx - (sx - out * spot.nx),
    ny = spot.ny - (sy - out * spot.ny),
    nz = spot.nz - (sz - out * spot.nz);
  const l = Math.hypot(nx, ny, nz) || 1;
  spot.nx = nx / l;
  spot.ny = ny / l;
  spot.nz = nz / l;
  return clamp(h * 90, -0.2, 0.2);
}

/** Spreads the painted edges outwards, else mipmaps would mix in the empty ground. */
function bleed(done: Uint8Array, size: number, pictures: readonly Uint8Array[]): void {
  let edge = [...done.keys()].filter((i) => done[i]);
  const steps = [1, -1, size, -size];
  for (let round = 0; round < 12 && edge.length > 0; round++) {
    const next: number[] = [];
    for (const from of edge) {
      for (const step of steps) {
        const to = from + step;
        if (to < 0 || to >= done.length || done[to]) continue;
        done[to] = 1;
        for (const picture of pictures) picture.copyWithin(to * 3, from * 3, from * 3 + 3);
        next.push(to);
      }
    }
    edge = next;
  }
}
