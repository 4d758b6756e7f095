/** The terrain as meshes of some 200 m, which the engine can leave out one by one, and the bare rock of its steep sides. */

import { smoothstep } from "#shared/random/noise";
import type { TerrainGrid } from "#shared/terrain/terrain-sample";
import { emptyMeshData, type FlatMeshData } from "./decal-geometry";

export interface TerrainChunk {
  column: number;
  row: number;
  data: FlatMeshData;
  /** 0 to 1 for each vertex: how much it is a cliff. */
  slope: number[];
}

/** Sines of the slopes at which rock begins to show and covers all. */
const ROCK_SLOPE = [0.42, 0.75] as const;

/** `cells`: of the grid, along a chunk's side. Neighbours share their border. */
export function* terrainChunks(grid: TerrainGrid, tile: number, cells: number): Generator<TerrainChunk> {
  const count = Math.ceil(grid.n / cells);
  for (let i = 0; i < count * count; i++) yield terrainChunk(grid, tile, cells, i % count, Math.floor(i / count));
}

function terrainChunk(grid: TerrainGrid, tile: number, cells: number, column: number, row: number): TerrainChunk {
  const { n, h, step, x0, z0 } = grid;
  const [firstCol, firstRow] = [column * cells, row * cells];
  const [lastCol, lastRow] = [Math.min(n, firstCol + cells), Math.min(n, firstRow + cells)];
  const data = emptyMeshData();
  const slope: number[] = [];
  const width = lastCol - firstCol + 1;
  for (let j = firstRow; j <= lastRow; j++) {
    for (let i = firstCol; i <= lastCol; i++) {
      const [x, z] = [x0 + i * step, z0 + j * step];
      const [nx, ny, nz] = gridNormal(grid, i, j);
      data.positions.push(x, h[j * (n + 1) + i]!, z);
      data.normals.push(nx, ny, nz);
      data.uvs.push(x / tile, z / tile);
      data.uvs2.push(0.5, 0);
      slope.push(smoothstep(ROCK_SLOPE[0], ROCK_SLOPE[1], Math.sqrt(Math.max(0, 1 - ny * ny))));
      if (i === lastCol || j === lastRow) continue;
      const a = (j - firstRow) * width + i - firstCol;
      data.indices.push(a, a + 1, a + width + 1, a, a + width + 1, a + width);
    }
  }
  return { column, row, data, slope };
}

function gridNormal({ h, n, step }: TerrainGrid, column: number, row: number): [number, number, number] {
  const height = (i: number, j: number): number =>
    h[Math.min(Math.max(j, 0), n) * (n + 1) + Math.min(Math.max(i, 0), n)]!;
  const dx = (height(column + 1, row) - height(column - 1, row)) / (2 * step);
  const dz = (height(column, row + 1) - height(column, row - 1)) / (2 * step);
  const length = Math.hypot(dx, 1, dz);
  return [-dx / length, 1 / length, -dz / length];
}

/** The steep part of a chunk, to lay rock on it; null where nothing is steep. */
export function slopeOverlay({ data, slope }: TerrainChunk, lift: number): FlatMeshData | null {
  const overlay = emptyMeshData();
  const copies = new Map<number, number>();
  const copy = (index: number): number => {
    let at = copies.get(index);
    if (at === undefined) {
      at = copies.size;
      copies.set(index, at);
      for (let k = 0; k < 3; k++) {
        const normal = data.normals[index * 3 + k]!;
        overlay.positions.push(data.positions[index * 3 + k]! + normal * lift);
        overlay.normals.push(normal);
      }
      overlay.uvs.push(data.uvs[index * 2]!, data.uvs[index * 2 + 1]!);
      overlay.uvs2.push(0.5 * slope[index]!, 0);
    }
    return at;
  };
  for (let i = 0; i < data.indices.length; i += 3) {
    const [a, b, c] = [data.indices[i]!, data.indices[i + 1]!, data.indices[i + 2]!];
    if (slope[a]! + slope[b]! + slope[c]! > 0.001) overlay.indices.push(copy(a), copy(b), copy(c));
  }
  return overlay.indices.length > 0 ? overlay : null;
}
