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

/** Worked out a second time by other means: swells, dunes, crests, terraces, mounds, ditches and craters all count. */
test.each([
  ["ova", 6.5964],
  ["sonbahar", 6.5865],
  ["vadi", 8.5204],
  ["col", 6.6593],
  ["buz", 7.3212],
  ["ates", 7.1972],
  ["tapinak", 6.5077],
])("the land of %s rises and falls by %d m on average", (props, average) => {
  const { h } = buildTerrainGrid({ ...wild, size: 400, props });
  expect(h.reduce((sum, height) => sum + Math.abs(height), 0) / h.length).toBeCloseTo(average, 3);
});

test("two pads that overlap level the ground at the heights that nature gave them", () => {
  const pads = [
    { x: 20, z: 20, r: 5 },
    { x: 50, z: 20, r: 5 },
  ];
  const natural = buildTerrainGrid(wild);
  const levelled = buildTerrainGrid({ ...wild, pads });
  for (const { x, z } of pads) {
    const height = sampleTerrainGrid(natural, x, z);
    expect(sampleTerrainGrid(levelled, x, z)).toBeCloseTo(height, 1);
    expect(sampleTerrainGrid(levelled, x + 3, z - 3)).toBeCloseTo(height, 1);
  }
  expect(buildTerrainGrid(wild).h).toEqual(natural.h); // the pads haven't changed the cached land
});

test.each([
  { rule: "an unknown biome is a plain", change: { props: "moon" }, same: {} },
  {
    rule: "roughness ends at 1",
    change: { params: { ...wild.params, rough: 3 } },
    same: { params: { ...wild.params, rough: 1 } },
  },
])("$rule", ({ change, same }) => {
  expect(buildTerrainGrid({ ...wild, ...change }).h).toEqual(buildTerrainGrid({ ...wild, ...same }).h);
});

test("a road runs level through the rim", () => {
  const road = { ax: 0, az: 0, bx: 0, bz: 92 };
  const grid = buildTerrainGrid({ ...wild, roads: [road] });
  const acrossAt = (z: number) => [-3, 0, 3].map((x) => sampleTerrainGrid(grid, x, z));
  for (const z of [20, 50, 80]) expect(Math.max(...acrossAt(z)) - Math.min(...acrossAt(z))).toBeLessThan(0.4);
  expect(sampleTerrainGrid(grid, 0, 90)).toBeLessThan(sampleTerrainGrid(grid, 40, 90));
});
