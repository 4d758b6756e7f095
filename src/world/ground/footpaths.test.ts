import { expect, test } from "vitest";
import { inRect } from "#shared/layout/zones";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import { segmentDistance, townRoads } from "#shared/terrain/town-roads";
import { FOOTPATH_MASK, onFootpath, spawnClearings, trailPaths } from "./footpaths";

const map = {
  size: 200,
  zones: [
    { kind: "town", x1: -20, z1: -20, x2: 20, z2: 20 },
    { kind: "boss", x1: 50, z1: -80, x2: 80, z2: -50 },
  ],
  gates: [{ x: 60, z: 94 }],
  spawns: [
    { monsterId: "wolf", x: -60, z: 55, radius: 12 },
    { monsterId: "boss_bear", x: 65, z: -65, radius: 5 },
    { monsterId: "boar", x: 55, z: 40, radius: 10 },
  ],
} as unknown as MapInfo;

test("paths lead from a road, or from another path, to every hunting ground and gate", () => {
  const paths = trailPaths(map);
  expect(paths).toHaveLength(3);
  const lines = townRoads(map);
  for (const path of paths) {
    const [[ax, az], [bx, bz]] = [path[0]!, path.at(-1)!];
    expect(Math.min(...lines.map((line) => segmentDistance(ax, az, line.ax, line.az, line.bx, line.bz)))).toBeLessThan(
      0.001,
    );
    lines.push({ ax, az, bx, bz });
    for (const [x, z] of path.slice(1)) expect(map.zones.some((zone) => inRect(zone, x, z, 1))).toBe(false);
  }
  const [x, z] = paths[0]![2]!;
  expect(onFootpath(map, x, z)).toBe(true);
  expect(onFootpath(map, -30, -70)).toBe(false);
  expect(onFootpath(map, 500, 0)).toBe(false);
  FOOTPATH_MASK.on = false;
  expect(onFootpath(map, x, z)).toBe(false);
  FOOTPATH_MASK.on = true;
});

test("no worn ground where a boss lives, and none without a town to come from", () => {
  expect(spawnClearings(map).every(({ x }) => Math.abs(x) < 80 && x !== 65)).toBe(true);
  expect(trailPaths({ ...map, zones: [] })).toEqual([]);
});
