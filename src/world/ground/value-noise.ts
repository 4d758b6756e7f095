/** Soft random hills between 0 and 1, the same everywhere: they decide where plants stand thick. */
export function valueNoise(x: number, z: number, seed: number): number {
  const [column, row] = [Math.floor(x), Math.floor(z)];
  const fx = ease(x - column);
  const fz = ease(z - row);
  const near = corner(column, row, seed) * (1 - fx) + corner(column + 1, row, seed) * fx;
  const far = corner(column, row + 1, seed) * (1 - fx) + corner(column + 1, row + 1, seed) * fx;
  return near * (1 - fz) + far * fz;
}

function corner(column: number, row: number, seed: number): number {
  let h = Math.imul(column, 374761393) ^ Math.imul(row, 668265263) ^ seed;
  h = Math.imul(h ^ (h >>> 13), 1274126177);
  return ((h ^ (h >>> 16)) >>> 0) / 2 ** 32;
}

function ease(t: number): number {
  return t * t * (3 - 2 * t);
}
