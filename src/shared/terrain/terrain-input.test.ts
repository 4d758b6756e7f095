import { expect, test } from "vitest";
import type { PlacedModel } from "#shared/collision/model-shapes";
import { sampleMap } from "#testing/sample-map";
import { buildTerrainInput } from "./terrain-input";
import { townRoads } from "./town-roads";

const map = sampleMap("ova", 200);

test.each([
  { kind: "a dungeon", change: { dungeon: { id: "d", name: "", overLevel: 0, monsters: [] } } },
  { kind: "a boss arena", change: { arena: {} } },
  { kind: "a battlefield", change: { guildWar: {} } },
  { kind: "a theme without hills", change: { theme: { ...map.theme, terrain: undefined } } },
])("$kind is flat", ({ change }) => {
  expect(buildTerrainInput({ ...map, ...change }, [])).toBeNull();
});

test("houses level their ground, trees do not", () => {
  const house: PlacedModel = { model: "hl/Hut", x: 1, z: 2, height: 3.4, yaw: 0, kind: "building" };
  const input = buildTerrainInput(map, [house, { ...house, kind: "tree" }, { ...house, height: 0.1, kind: "deco" }])!;
  expect(input.pads).toEqual([
    { x: 1, z: 2, r: 0.91 * 3.4 * 1.15 + 0.6 },
    { x: 1, z: 2, r: 1 },
    { x: map.points[0]!.x, z: map.points[0]!.z, r: 2.6 },
  ]);
});

test("roads lead to the edges, the arena and from there to the boss", () => {
  expect(townRoads(map)).toEqual([
    { ax: 0, az: 28, bx: 0, bz: 92 },
    { ax: 0, az: -28, bx: 0, bz: -92 },
    { ax: -28, az: 0, bx: -92, bz: 0 },
    { ax: 28, az: 0, bx: 48, bz: 0 },
    { ax: 60, az: -12, bx: 60, bz: -46 },
  ]);
  const withoutArena = map.zones.filter(({ kind }) => kind !== "arena");
  expect(townRoads({ size: 200, zones: withoutArena }).slice(3)).toEqual([{ ax: 28, az: 0, bx: 60, bz: -46 }]);
  expect(townRoads({ size: 200, zones: [] })).toEqual([]);
});
