/**
 * The one answer to "how high is the ground here?". Everything that stands, lies or is picked asks it, many times a
 * frame: nothing here allocates.
 */
import type { Rect } from "#shared/protocol/words";
import { sampleTerrainGrid, type TerrainGrid } from "#shared/terrain/terrain-sample";

const EVERYWHERE: Rect = { x1: -Infinity, z1: -Infinity, x2: Infinity, z2: Infinity };

let baseHeight: (x: number, z: number) => number = () => 0;
/** Outside of it the base is 0, and `baseHeight` isn't called: each call allocates its numbers. */
let baseReach = EVERYWHERE;
let grid: TerrainGrid | null = null;

/** Once a page, before anything stands on the ground. */
export function setGroundHeightSource(
  base: (x: number, z: number) => number,
  terrain: TerrainGrid | null,
  /** Elsewhere the base is 0. */
  reach = EVERYWHERE,
): void {
  baseHeight = base;
  baseReach = reach;
  grid = terrain;
}

/** The walkable ground: terrain and arena platform. */
export function groundHeight(x: number, z: number): number {
  const { x1, z1, x2, z2 } = baseReach;
  const base = x < x1 || x > x2 || z < z1 || z > z2 ? 0 : baseHeight(x, z);
  return grid ? base + sampleTerrainGrid(grid, x, z) : base;
}

/** Null on flat maps. */
export function terrainGrid(): TerrainGrid | null {
  return grid;
}

/** The terrain alone; 0 on flat maps. */
export function terrainHeight(x: number, z: number): number {
  return grid ? sampleTerrainGrid(grid, x, z) : 0;
}

/** Lowest of the point and six more around it, so that nothing floats on a slope; 0 on flat maps. */
export function lowestTerrainHeight(x: number, z: number, radius: number, drop = 0): number {
  if (!grid) return 0;
  let height = sampleTerrainGrid(grid, x, z);
  if (radius > 0.05) {
    for (let k = 0; k < 6; k++) {
      const angle = (k / 6) * Math.PI * 2;
      height = Math.min(height, sampleTerrainGrid(grid, x + Math.cos(angle) * radius, z + Math.sin(angle) * radius));
    }
  }
  return height - drop;
}

/** Adds the terrain to every y of a flat list x, y, z, ... */
export function liftOntoTerrain(positions: number[]): void {
  if (!grid) return;
  for (let i = 0; i < positions.length; i += 3) {
    positions[i + 1]! += sampleTerrainGrid(grid, positions[i]!, positions[i + 2]!);
  }
}
