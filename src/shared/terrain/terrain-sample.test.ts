import { expect, test } from "vitest";
import { downsampleTerrainGrid, sampleTerrainGrid, type TerrainGrid, terrainNormal } from "./terrain-sample";

/** Heights by (col, row) of a grid that starts at (-4, -4). */
function gridOf(n: number, height: (col: number, row: number) => number): TerrainGrid {
  const h = Float32Array.from({ length: (n + 1) ** 2 }, (_, i) => height(i % (n + 1), Math.floor(i / (n + 1))));
  return { x0: -4, z0: -4, step: 2, n, h };
}

test("a cell folds along the line from its first to its last corner", () => {
  const corners = gridOf(4, (col, row) => (col === 1 && row === 0 ? 4 : 0));
  expect(sampleTerrainGrid(corners, -2, -4)).toBe(4);
  expect(sampleTerrainGrid(corners, -2.5, -3.5)).toBe(2); // on the side of the raised corner
  expect(sampleTerrainGrid(corners, -3.5, -2.5)).toBe(0); // in the cell's other triangle
  expect(sampleTerrainGrid(corners, -3, -3)).toBe(0); // on the line between both triangles
});

test("outside the grid the nearest edge goes on", () => {
  const slope = gridOf(4, (col) => col);
  expect(sampleTerrainGrid(slope, -100, 0)).toBe(0);
  expect(sampleTerrainGrid(slope, 100, 0)).toBeCloseTo(4, 2);
});

test("thinning keeps the heights where they are and drops an odd last row", () => {
  const full = gridOf(5, (col, row) => col * 10 + row);
  const half = downsampleTerrainGrid(full, 2);
  expect([half.n, half.step, half.h.length]).toEqual([2, 4, 9]);
  expect(sampleTerrainGrid(half, 0, 3.99)).toBeCloseTo(sampleTerrainGrid(full, 0, 3.99), 5);
  expect(downsampleTerrainGrid(full, 1)).toBe(full);
});

test("the normal leans away from the slope", () => {
  const normal = terrainNormal(
    gridOf(8, (col) => col * 2),
    4,
    4,
  );
  expect(normal.x).toBeCloseTo(-Math.SQRT1_2);
  expect(normal.y).toBeCloseTo(Math.SQRT1_2);
  expect(normal.z).toBeCloseTo(0);
});
