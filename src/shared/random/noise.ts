/** Smooth seeded noise on the ground plane, the raw material of the terrain. */

import type { Steps } from "#shared/steps";
import { mulberry32 } from "./rng";

/** A gradient for each corner of a pattern of 256 by 256 cells, found through `perm`. */
interface Gradients {
  perm: Uint8Array;
  x: Float32Array;
  z: Float32Array;
}

type Noise = (x: number, z: number) => number;

export function makeGradientNoise(seed: number): Noise {
  const gradients = drawGradients(seed);
  return (x, z) => {
    const [column, row] = [Math.floor(x), Math.floor(z)];
    const [fx, fz] = [x - column, z - row];
    return blendCorners(gradients, column & 255, row & 255, fx, fz, fade(fx), fade(fz));
  };
}

/** The value of `fbmRaster` at a single point. For many points, this is slower. */
export function fbm(noise: Noise, x: number, z: number, octaves: number, gain: number, ridged = false): number {
  let [sum, amplitude, weight, frequency] = [0, 1, 0, 1];
  for (let octave = 0; octave < octaves; octave++) {
    const value = noise(x * frequency + octave * 17.3, z * frequency - octave * 9.1);
    sum += amplitude * (ridged ? 1 - 2 * Math.abs(value) : value);
    weight += amplitude;
    amplitude *= gain;
    frequency *= 2.03;
  }
  return sum / weight;
}

/** What the columns of a raster share: cell, place within the cell, and its fade. */
interface RasterColumns {
  cells: Uint8Array;
  parts: Float64Array;
  fades: Float64Array;
}

/** Rows between two pauses: few enough that the page doesn't stutter, many enough that pausing costs little. */
const ROWS_A_STEP = 64;

export interface FbmOptions {
  seed: number;
  octaves: number;
  gain: number;
  ridged?: boolean;
}

/**
 * The sum of ever finer noise, weighted back to the range of one octave, at every crossing of `xs` and `zs`, row by row
 * along z. Ridged noise has sharp crests at 1. What depends on one coordinate is worked out once for a whole map. The
 * work is split into short functions: a page does it only once, and the browser can optimise those while it still runs.
 */
export function* fbmRaster(xs: Float64Array, zs: Float64Array, options: FbmOptions): Steps<Float64Array> {
  const { octaves, gain, ridged = false } = options;
  const gradients = drawGradients(options.seed);
  const sums = new Float64Array(xs.length * zs.length);
  const columns = { cells: new Uint8Array(xs.length), parts: new Float64Array(xs.length), fades: xs.slice() };
  const values = new Float64Array(xs.length);
  let amplitude = 1;
  let weight = 0;
  let frequency = 1;
  for (let octave = 0; octave < octaves; octave++) {
    for (let col = 0; col < xs.length; col++) {
      const x = xs[col]! * frequency + octave * 17.3;
      const cell = Math.floor(x);
      columns.cells[col] = cell & 255;
      columns.parts[col] = x - cell;
      columns.fades[col] = fade(x - cell);
    }
    for (let row = 0; row < zs.length; row++) {
      noiseRow(gradients, columns, zs[row]! * frequency - octave * 9.1, values);
      if (ridged) toCrests(values);
      addRow(sums, row * xs.length, values, amplitude);
      if (row % ROWS_A_STEP === 0) yield;
    }
    weight += amplitude;
    amplitude *= gain;
    frequency *= 2.03;
  }
  return sums.map((sum) => sum / weight);
}

function noiseRow(gradients: Gradients, { cells, parts, fades }: RasterColumns, z: number, out: Float64Array): void {
  const cell = Math.floor(z);
  const fz = z - cell;
  const fadeZ = fade(fz);
  for (let col = 0; col < out.length; col++) {
    out[col] = blendCorners(gradients, cells[col]!, cell & 255, parts[col]!, fz, fades[col]!, fadeZ);
  }
}

function toCrests(values: Float64Array): void {
  for (let i = 0; i < values.length; i++) values[i] = 1 - 2 * Math.abs(values[i]!);
}

function addRow(sums: Float64Array, start: number, values: Float64Array, amplitude: number): void {
  for (let i = 0; i < values.length; i++) sums[start + i]! += values[i]! * amplitude;
}

/** 0 up to `edge0`, 1 from `edge1` on, and an S-curve between them. */
export function smoothstep(edge0: number, edge1: number, x: number): number {
  const t = Math.min(Math.max((x - edge0) / (edge1 - edge0), 0), 1);
  return t * t * (3 - 2 * t);
}

function drawGradients(seed: number): Gradients {
  const random = mulberry32(seed);
  const order = Uint8Array.from({ length: 256 }, (_, i) => i);
  for (let i = 255; i > 0; i--) {
    const j = Math.floor(random() * (i + 1));
    const swapped = order[i]!;
    order[i] = order[j]!;
    order[j] = swapped;
  }
  const perm = new Uint8Array(512);
  perm.set(order);
  perm.set(order, 256);
  const x = new Float32Array(256);
  const z = new Float32Array(256);
  for (let i = 0; i < 256; i++) {
    const angle = random() * 2 * Math.PI;
    x[i] = Math.cos(angle);
    z[i] = Math.sin(angle);
  }
  return { perm, x, z };
}

function fade(t: number): number {
  return t * t * t * (t * (6 * t - 15) + 10);
}

/** Noise at (fx, fz) within cell (u, v). */
function blendCorners(
  { perm, x, z }: Gradients,
  u: number,
  v: number,
  fx: number,
  fz: number,
  fadeX: number,
  fadeZ: number,
): number {
  const near = u + perm[v]!;
  const far = u + perm[v + 1]!;
  const k00 = perm[near]!;
  const k10 = perm[near + 1]!;
  const k01 = perm[far]!;
  const k11 = perm[far + 1]!;
  const c00 = x[k00]! * fx + z[k00]! * fz;
  const c10 = x[k10]! * (fx - 1) + z[k10]! * fz;
  const c01 = x[k01]! * fx + z[k01]! * (fz - 1);
  const c11 = x[k11]! * (fx - 1) + z[k11]! * (fz - 1);
  const a = c00 + (c10 - c00) * fadeX;
  const b = c01 + (c11 - c01) * fadeX;
  return (a + (b - a) * fadeZ) * 1.6;
}
