import { expect, test } from "vitest";
import { ColliderGrid } from "#shared/collision/collider-grid";
import { findPath } from "#shared/collision/find-path";
import { colliderDistance } from "#shared/collision/movement";
import type { BiomeId } from "#shared/protocol/words";
import { fnv1a } from "#shared/random/rng";
import { buildTerrainGrid } from "#shared/terrain/terrain-grid";
import { buildTerrainInput } from "#shared/terrain/terrain-input";
import { sampleTerrainGrid } from "#shared/terrain/terrain-sample";
import { sampleMap } from "#testing/sample-map";
import { BIOME_THEMES } from "./biome-themes";
import { layoutMap } from "./map-layout";

const BIOMES = Object.keys(BIOME_THEMES) as BiomeId[];

test.each(BIOMES)("in %s people can walk from the town to every camp and gate", (biome) => {
  for (const size of [200, 400]) {
    const map = sampleMap(biome, size);
    const grid = new ColliderGrid(layoutMap(map).colliders, size / 2);
    const bound = size / 2;
    for (const { x, z } of [...map.spawns, { x: 0, z: bound - 10 }, { x: 0, z: 10 - bound }, { x: 10 - bound, z: 0 }]) {
      expect(findPath(grid, { x: 1, z: 1 }, { x, z }, { bound, maxNodes: 60_000 })).not.toBeNull();
    }
  }
});

test("people in town have room to stand", () => {
  for (const biome of BIOMES) {
    const map = sampleMap(biome, 200);
    const { colliders } = layoutMap(map);
    const scenery = colliders.slice(0, -1 - map.npcs.length); // the people themselves come last
    for (const { x, z } of map.npcs) {
      expect(Math.min(...scenery.map((collider) => colliderDistance(collider, x, z)))).toBeGreaterThan(0.8);
    }
  }
});

test("a battlefield gets no landmarks, rock groups or dead trees", () => {
  const { terrain, ...flat } = sampleMap("col", 200);
  const isEnvironment = ({ model }: { model: string }) => model.startsWith("env/");
  expect(layoutMap(flat).props.some(isEnvironment)).toBe(false);
  expect(layoutMap({ ...flat, terrain }).props.some(isEnvironment)).toBe(true);
});

test("an unknown biome is laid out as the plain", () => {
  const plain = sampleMap("ova", 200);
  expect(layoutMap({ ...plain, props: "moon" })).toEqual(layoutMap(plain));
});

test("zones and people stand on flat ground", () => {
  for (const biome of BIOMES) {
    const map = sampleMap(biome, 200);
    const grid = buildTerrainGrid(buildTerrainInput(map, layoutMap(map).props)!);
    for (const { x, z } of [{ x: 27, z: -27 }, { x: 33, z: 0 }, map.npc, { x: 60, z: 0 }, { x: 60, z: -60 }]) {
      expect(sampleTerrainGrid(grid, x, z)).toBeCloseTo(0, 12);
    }
  }
});

/**
 * The server builds the same obstacles. Whoever changes a number here has moved every tree on its maps, usually by
 * one random draw more, less or earlier.
 */
test.each([
  { biome: "ova", obstacles: "675 414c558f" },
  { biome: "sonbahar", obstacles: "279 9de067cd" },
  { biome: "vadi", obstacles: "322 27985835" },
  { biome: "col", obstacles: "331 f9c58b3a" },
  { biome: "buz", obstacles: "312 18c576c1" },
  { biome: "ates", obstacles: "318 b96ce83b" },
  { biome: "tapinak", obstacles: "289 3a326b8" },
] as const)("the obstacles of $biome stay where they are", ({ biome, obstacles }) => {
  const { colliders } = layoutMap(sampleMap(biome, 200));
  // The last digits differ from one browser to the next.
  const text = JSON.stringify(colliders, (_, value) => (typeof value === "number" ? value.toFixed(4) : value));
  expect(`${colliders.length} ${fnv1a(text).toString(16)}`).toBe(obstacles);
});
