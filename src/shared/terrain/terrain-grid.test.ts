import { expect, test } from "vitest";
import { buildTerrainGrid } from "./terrain-grid";
import type { TerrainInput } from "./terrain-input";
import { sampleTerrainGrid } from "./terrain-sample";

const wild: TerrainInput = {
  size: 200,
  props: "ova",
  params: { hill: 2, edge: 10, seed: 1, rough: 0.5 },
  zones: [],
  roads: [],
  spots: [],
  pads: [],
  camps: [],
};

test("the wild plain has the server's heights", () => {
  const grid = buildTerrainGrid(wild);
  expect([grid.n, grid.x0, grid.h.length]).toEqual([180, -180, 181 * 181]);
  expect(sampleTerrainGrid(grid, 0, 0)).toBeCloseTo(0.21, 4);
  expect(sampleTerrainGrid(grid, 50, -30)).toBeCloseTo(0.6972, 4);
  expect(sampleTerrainGrid(grid, 120, 0)).toBeCloseTo(11.5106, 4);
});
