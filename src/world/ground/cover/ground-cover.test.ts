import { expect, test } from "vitest";
import type { Collider } from "#shared/collision/collider-grid";
import { ATLAS_SIZE, packCoverAtlas } from "./cover-atlas";
import { buildCoverGeometry } from "./cover-geometry";
import { COVER_CELL, placeCoverCell } from "./cover-placement";
import { type CoverSet, groundCoverSet } from "./ground-cover-sets";

const biomes = ["ova", "sonbahar", "vadi", "col", "buz", "ates", "tapinak"];
const everywhere = (): number => 1;

test.each(biomes)("every piece of %s has its sprite, and no two sprites overlap", (biome) => {
  const set = groundCoverSet(biome)!;
  const rects = packCoverAtlas(set.sprites, ATLAS_SIZE);
  for (const piece of set.pieces) expect(rects.has(piece.sprite), piece.sprite).toBe(true);
  const list = [...rects.values()];
  for (const a of list) {
    expect(Math.max(a.u1, a.v1)).toBeLessThanOrEqual(1);
    for (const b of list) {
      if (a !== b) expect(a.u0 >= b.u1 || b.u0 >= a.u1 || a.v0 >= b.v1 || b.v0 >= a.v1).toBe(true);
    }
  }
});

test("a word that is no land has no cover", () => {
  expect(groundCoverSet("toString")).toBeNull();
});

test("a square looks the same at every visit, and nothing lies in a wall or under a tree", () => {
  const set = groundCoverSet("ova")!;
  const colliders: Collider[] = [
    { kind: "box", x1: 66, z1: 40, x2: 80, z2: 60 },
    { kind: "circle", x: 88, z: 50, r: 3 },
  ];
  const place = (): ReturnType<typeof placeCoverCell> => placeCoverCell(set, everywhere, colliders, 2, 1, 1, false);
  const placements = place();
  expect(place()).toEqual(placements);
  expect(placements.length).toBeGreaterThan(150);
  for (const { x, z } of placements) {
    expect(x >= 2 * COVER_CELL && x < 3 * COVER_CELL && z >= COVER_CELL && z < 2 * COVER_CELL).toBe(true);
    expect(x > 66 && x < 80 && z > 40 && z < 60).toBe(false);
    expect(Math.hypot(x - 88, z - 50)).toBeGreaterThan(3);
  }
  const solid = { ...set, pieces: [set.pieces[0]!] } satisfies CoverSet;
  const alone = placeCoverCell(solid, everywhere, colliders, 2, 1, 1, false);
  expect(alone, "other pieces must not move this one").toEqual(placements.filter(({ piece }) => piece === 0));
});

test("where monsters live only short things stay, and only a share of them", () => {
  const set = groundCoverSet("ova")!;
  const tall = set.pieces.findIndex((piece) => piece.tall);
  const wild = placeCoverCell(set, everywhere, [], 0, 0, 1, false);
  const camp = placeCoverCell(set, () => 0.35, [], 0, 0, 1, false);
  expect(wild.some(({ piece }) => piece === tall)).toBe(true);
  expect(camp.some(({ piece }) => piece === tall)).toBe(false);
  expect(camp.length / wild.length).toBeGreaterThan(0.2);
  expect(camp.length / wild.length).toBeLessThan(0.45);
  expect(placeCoverCell(set, () => 0, [], 0, 0, 1, false)).toEqual([]);
});

test.each(biomes)("the pieces of %s stand on a slope and show no more than their own sprite", (biome) => {
  const set = groundCoverSet(biome)!;
  const rects = packCoverAtlas(set.sprites, ATLAS_SIZE);
  const slope = (x: number): number => x / 2;
  for (const placement of placeCoverCell(set, everywhere, [], 3, 3, 0.2, false)) {
    const { positions, uvs, indices, colors } = buildCoverGeometry(set, rects, [placement], slope);
    const { u0, v0, u1, v1 } = rects.get(set.pieces[placement.piece]!.sprite)!;
    const heights: number[] = [];
    for (let i = 0; i < positions.length / 3; i++) {
      heights.push(positions[i * 3 + 1]! - slope(positions[i * 3]!));
      expect(uvs[i * 2]! > u0 && uvs[i * 2]! < u1 && uvs[i * 2 + 1]! > v0 && uvs[i * 2 + 1]! < v1).toBe(true);
    }
    expect(Math.min(...heights), "floats").toBeLessThan(0.03);
    expect(Math.max(...heights), "sinks").toBeGreaterThan(0.001);
    expect(Math.max(...indices)).toBeLessThan(colors.length / 4);
    for (let i = 0; i < indices.length; i += 3) expect(new Set(indices.slice(i, i + 3)).size, "a hole").toBe(3);
  }
});
