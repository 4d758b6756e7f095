/** Smooth seeded noise on the ground plane, the raw material of the terrain. */

import { mulberry32 } from "./rng";

export type Noise2 = (x: number, z: number) => number;

/** Gradient noise within about ±1.13, exactly 0 at whole coordinates. */
export function makeGradientNoise(seed: number): Noise2 {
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

  const gradX = new Float32Array(256);
  const gradZ = new Float32Array(256);
  for (let i = 0; i < 256; i++) {
    const angle = random() * 2 * Math.PI;
    gradX[i] = Math.cos(angle);
    gradZ[i] = Math.sin(angle);
  }

  return (x, z) => {
    const floorX = Math.floor(x);
    const floorZ = Math.floor(z);
    const fx = x - floorX;
    const fz = z - floorZ;
    const u = floorX & 255;
    const v = floorZ & 255;
    const near = perm[v]!;
    const far = perm[v + 1]!;
    const k00 = perm[u + near]!;
    const k10 = perm[u + 1 + near]!;
    const k01 = perm[u + far]!;
    const k11 = perm[u + 1 + far]!;
    const c00 = gradX[k00]! * fx + gradZ[k00]! * fz;
    const c10 = gradX[k10]! * (fx - 1) + gradZ[k10]! * fz;
    const c01 = gradX[k01]! * fx + gradZ[k01]! * (fz - 1);
    const c11 = gradX[k11]! * (fx - 1) + gradZ[k11]! * (fz - 1);
    const sx = fx * fx * fx * (fx * (6 * fx - 15) + 10);
    const sz = fz * fz * fz * (fz * (6 * fz - 15) + 10);
    const a = c00 + (c10 - c00) * sx;
    const b = c01 + (c11 - c01) * sx;
    return (a + (b - a) * sz) * 1.6;
  };
}

/** Sum of ever finer noise, weighted back to the range of one octave. Ridged noise has sharp crests at 1. */
export function fbm(noise: Noise2, x: number, z: number, octaves: number, gain: number, ridged = false): number {
  let sum = 0;
  let amplitude = 1;
  let weight = 0;
  let frequency = 1;
  for (let octave = 0; octave < octaves; octave++) {
    let value = noise(x * frequency + octave * 17.3, z * frequency - octave * 9.1);
    if (ridged) value = 1 - 2 * Math.abs(value);
    sum += value * amplitude;
    weight += amplitude;
    amplitude *= gain;
    frequency *= 2.03;
  }
  return sum / weight;
}

/** 0 up to `edge0`, 1 from `edge1` on, and an S-curve between them. */
export function smoothstep(edge0: number, edge1: number, x: number): number {
  const t = Math.min(Math.max((x - edge0) / (edge1 - edge0), 0), 1);
  return t * t * (3 - 2 * t);
}
