import { expect, test } from "vitest";
import type { TerrainGrid } from "#shared/terrain/terrain-sample";
import {
  groundHeight,
  liftOntoTerrain,
  lowestTerrainHeight,
  setGroundHeightSource,
  terrainHeight,
} from "./ground-height";

/** Rises by half a metre for each metre along x. */
const slope: TerrainGrid = { x0: 0, z0: 0, step: 2, n: 2, h: new Float32Array([0, 1, 2, 0, 1, 2, 0, 1, 2]) };
const platform = (x: number): number => (x > 3 ? 10 : 0);

test("the ground is terrain and platform together, and generated geometry follows the terrain alone", () => {
  setGroundHeightSource(platform, slope);
  expect(groundHeight(3.5, 1)).toBeCloseTo(11.75);
  expect(terrainHeight(3.5, 1)).toBeCloseTo(1.75);
  const positions = [1, 0, 1, 2, 5, 3];
  liftOntoTerrain(positions);
  expect(positions).toEqual([1, 0.5, 1, 2, 6, 3]);
  // the lowest of the ring, not of the middle
  expect(lowestTerrainHeight(2, 2, 1, 0.1)).toBeCloseTo(0.4);
  expect(lowestTerrainHeight(2, 2, 0.05, 0.1)).toBeCloseTo(0.9);
});

test("the platform counts within its reach only", () => {
  setGroundHeightSource(platform, null, { x1: 0, z1: 0, x2: 5, z2: 5 });
  expect([groundHeight(4, 1), groundHeight(5.1, 1), groundHeight(4, -0.1)]).toEqual([10, 0, 0]);
});

test("a flat map has the platform only and nothing sinks", () => {
  setGroundHeightSource(platform, null);
  expect(groundHeight(4, 0)).toBe(10);
  expect(lowestTerrainHeight(4, 0, 1, 0.1)).toBe(0);
});
