/** Soft random hills between 0 and 1, the same in every visit. */
import { smoothstep } from "#shared/random/noise";
import { mulberry32 } from "#shared/random/rng";

/** At a place of the land: decides where plants stand thick. */
export function valueNoise(x: number, z: number, seed: number): number {
  const [column, row] = [Math.floor(x), Math.floor(z)];
  const fx = smoothstep(0, 1, x - column);
  const fz = smoothstep(0, 1, z - row);
  const near = latticeValue(column, row, seed) * (1 - fx) + latticeValue(column + 1, row, seed) * fx;
  const far = latticeValue(column, row + 1, seed) * (1 - fx) + latticeValue(column + 1, row + 1, seed) * fx;
  return near * (1 - fz) + far * fz;
}

function latticeValue(column: number, row: number, seed: number): number {
  let h = Math.imul(column, 374761393) ^ Math.imul(row, 668265263) ^ seed;
  h = Math.imul(h ^ (h >>> 13), 1274126177);
  return ((h ^ (h >>> 16)) >>> 0) / 2 ** 32;
}

/** Noise that tiles. `lattices`: random values a side, each lattice half as strong as the one before. */
export function noiseField(size: number, seed: number, lattices: readonly number[]): Float32Array {
  const random = mulberry32(seed);
  const field = new Float32Array(size * size);
  let strength = 1;
  let sum = 0;
  for (const cells of lattices) {
    addLattice(field, size, Float32Array.from({ length: cells * cells }, random), cells, strength);
    sum += strength;
    strength /= 2;
  }
  return field.map((value) => value / sum);
}

function addLattice(field: Float32Array, size: number, lattice: Float32Array, cells: number, strength: number): void {
  for (let y = 0; y < size; y++) {
    const gy = (y / size) * cells;
    const row = Math.floor(gy);
    const wy = smoothstep(0, 1, gy - row);
    const near = row * cells;
    const far = ((row + 1) % cells) * cells;
    for (let x = 0; x < size; x++) {
      const gx = (x / size) * cells;
      const column = Math.floor(gx);
      const next = (column + 1) % cells;
      const wx = smoothstep(0, 1, gx - column);
      const a = lattice[near + column]! * (1 - wx) + lattice[near + next]! * wx;
      const b = lattice[far + column]! * (1 - wx) + lattice[far + next]! * wx;
      field[y * size + x]! += (a * (1 - wy) + b * wy) * strength;
    }
  }
}
