import { expect, test } from "vitest";
import { mulberry32 } from "#shared/random/rng";
import { sampleTerrainGrid, type TerrainGrid } from "#shared/terrain/terrain-sample";
import { bevelRectDecal, blobDecal, drapeOnTerrain, type FlatMeshData, stripMesh } from "./decal-geometry";
import { slopeOverlay, terrainChunks } from "./terrain-chunks";

const random = mulberry32(7);
const hills: TerrainGrid = {
  x0: -20,
  z0: -20,
  step: 2,
  n: 20,
  h: Float32Array.from({ length: 21 * 21 }, () => random() * 3),
};

/** Ground area, negative for triangles that face down. */
function area({ positions, indices }: FlatMeshData): number[] {
  const areas: number[] = [];
  for (let i = 0; i < indices.length; i += 3) {
    const [a, b, c] = [indices[i]! * 3, indices[i + 1]! * 3, indices[i + 2]! * 3];
    const [ax, az] = [positions[a]!, positions[a + 2]!];
    areas.push(((positions[b]! - ax) * (positions[c + 2]! - az) - (positions[b + 2]! - az) * (positions[c]! - ax)) / 2);
  }
  return areas;
}

const sum = (values: readonly number[]): number => values.reduce((total, value) => total + value, 0);

test.each([
  ["a strip", stripMesh(-9.3, 2, 8, -7.7, 5.2, 0.01, 4)],
  ["a patch", blobDecal(3, -2, 6, 0.01, 4, 11)],
  ["a zone", bevelRectDecal({ x1: 9, z1: 11, x2: -7, z2: -3 }, 0.01, 4, 5)],
])("%s on hills covers the same ground, faces up and lies on the surface everywhere", (_, flat) => {
  const draped = drapeOnTerrain(flat, hills, 0.02);
  const areas = area(draped);
  expect(Math.min(...areas)).toBeGreaterThan(-1e-9);
  expect(sum(areas)).toBeCloseTo(sum(area(flat)), 6);
  const { positions, indices } = draped;
  for (let i = 0; i < indices.length; i += 3) {
    // the middle of a triangle is on the terrain only if the triangle was cut along its edges
    const middle = [0, 1, 2].map((axis) => sum([0, 1, 2].map((k) => positions[indices[i + k]! * 3 + axis]!)) / 3);
    expect(middle[1]! - sampleTerrainGrid(hills, middle[0]!, middle[2]!)).toBeCloseTo(0.03, 5);
  }
});

test("a zone narrower than its soft rim keeps its outline", () => {
  const { positions } = bevelRectDecal({ x1: 0, z1: 0, x2: 2, z2: 10 }, 0, 4, 5);
  expect([positions[12], positions[14], positions[18], positions[20]]).toEqual([1, 1, 1, 9]);
});

test("chunks share the terrain's surface, and only steep places get rock", () => {
  const chunks = [...terrainChunks(hills, 4, 8)];
  expect(chunks.map(({ data }) => data.indices.length / 6)).toEqual([64, 64, 32, 64, 64, 32, 32, 32, 16]);
  expect(sum(chunks.flatMap(({ data }) => area(data)))).toBeCloseTo(40 * 40, 5);
  expect(chunks.some((chunk) => slopeOverlay(chunk, 0.015))).toBe(true);
  const flat = { ...hills, h: new Float32Array(hills.h.length) };
  expect([...terrainChunks(flat, 4, 8)].some((chunk) => slopeOverlay(chunk, 0.015))).toBe(false);
});
