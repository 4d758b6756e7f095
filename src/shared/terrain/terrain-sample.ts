/**
 * Heights between the samples of a terrain grid. Each cell is two flat triangles that meet on the line from its
 * first to its last corner. The ground mesh is cut along the same line, so feet stand on what players see.
 */

export interface TerrainGrid {
  /** Place of the first sample. */
  x0: number;
  z0: number;
  /** Metres between two samples. */
  step: number;
  /** Cells a side. */
  n: number;
  /** (n + 1)² heights in metres, row by row along z. */
  h: Float32Array;
}

export function sampleTerrainGrid(grid: TerrainGrid, x: number, z: number): number {
  const { n, h, step } = grid;
  const gx = Math.min(Math.max((x - grid.x0) / step, 0), n - 0.001);
  const gz = Math.min(Math.max((z - grid.z0) / step, 0), n - 0.001);
  const col = Math.floor(gx);
  const row = Math.floor(gz);
  const fx = gx - col;
  const fz = gz - row;
  const at = row * (n + 1) + col;
  const near = h[at]!;
  const far = h[at + n + 2]!;
  if (fx >= fz) {
    const side = h[at + 1]!;
    return near + (side - near) * fx + (far - side) * fz;
  }
  const side = h[at + n + 1]!;
  return near + (side - near) * fz + (far - side) * fx;
}

/** Keeps every `factor`-th sample; 1 or less gives the same grid. */
export function downsampleTerrainGrid(grid: TerrainGrid, factor: number): TerrainGrid {
  if (factor <= 1) return grid;
  const n = Math.floor(grid.n / factor);
  const h = new Float32Array((n + 1) * (n + 1));
  for (let row = 0; row <= n; row++) {
    for (let col = 0; col <= n; col++) {
      h[row * (n + 1) + col] = grid.h[row * factor * (grid.n + 1) + col * factor]!;
    }
  }
  return { x0: grid.x0, z0: grid.z0, step: grid.step * factor, n, h };
}

/** Unit vector perpendicular to the ground. */
export function terrainNormal(grid: TerrainGrid, x: number, z: number): { x: number; y: number; z: number } {
  const { step } = grid;
  const slopeX = (sampleTerrainGrid(grid, x + step, z) - sampleTerrainGrid(grid, x - step, z)) / (2 * step);
  const slopeZ = (sampleTerrainGrid(grid, x, z + step) - sampleTerrainGrid(grid, x, z - step)) / (2 * step);
  const length = Math.sqrt(slopeX * slopeX + 1 + slopeZ * slopeZ);
  return { x: -slopeX / length, y: 1 / length, z: -slopeZ / length };
}
