import { expect, test } from "vitest";
import { bakeModel } from "../kit/joinery/bake";
import type { Solid } from "../kit/joinery/solid";
import { HELD, STANDING } from "./all-models";
import type { Model } from "./model";

const things = Object.values(STANDING).flat();
const gear = Object.values(HELD).flat();

const built = (path: string): { solids: readonly Solid[]; flames: readonly Solid[] } => {
  const { solids, apart = [] } = (things.find((model) => model.path === path) as Model).build(false);
  return { solids, flames: apart.flatMap((part) => part.solids) };
};

function box(solids: readonly Solid[]): { low: number[]; high: number[] } {
  const points = solids.flat().flatMap(({ positions }) => positions);
  const along = (k: number): number[] => points.filter((_, i) => i % 3 === k);
  return { low: [0, 1, 2].map((k) => Math.min(...along(k))), high: [0, 1, 2].map((k) => Math.max(...along(k))) };
}

/** The game relies on these numbers to place flames and to close doors. */
test.each([
  ["candle_group_a", 0.304, 0.55, 0.382],
  ["candle_group_b", 0.3, 0.337, 0.339],
  ["candle_group_c", 0.409, 0.178, 0.337],
  ["chandelier_d", 2.98, 2.686, 3.121],
  ["chest_a", 0.788, 0.852, 1.359],
  ["chest_b", 1.265, 1.304, 1.359],
  ["coffin_a", 2.896, 0.677, 1.351],
  ["coffin_b", 2.898, 0.574, 1.351],
  ["column_b", 1.348, 4.067, 1.347],
  ["statue", 1.635, 2.018, 2.641],
  ["door_double", 0.697, 4.595, 3.13],
])("%s has its exact extents round its own middle", (name, ...extents) => {
  const { solids, flames } = built(`fantasy-props/${name}`);
  const { low, high } = box([...solids, ...flames]);
  for (const [k, extent] of extents.entries()) {
    expect((high[k] as number) - (low[k] as number)).toBeCloseTo(extent, 2);
    expect(k === 1 ? (low[k] as number) : (low[k] as number) + (high[k] as number)).toBeCloseTo(0, 2);
  }
});

test("nothing stands in the way through the old gate", () => {
  const corners = built("portal/old_portal")
    .solids.flat()
    .flatMap(({ positions }) => {
      return Array.from({ length: positions.length / 3 }, (_, i) => positions.slice(i * 3, i * 3 + 3));
    });
  const inside = corners.filter(([, y = 0, z = 0]) => Math.abs(z) < 1.3 && y > 0.65 && y < 3.2);
  expect(inside).toEqual([]);
});

const held = gear.filter(
  ({ path }) => /weapon|knives|staffs/.test(path) && !path.includes("shield") && !path.includes("Shield"),
);

test.each(held)("$path: the fist is at the origin, the tip at 1 or a staff's length round it", ({ path, build }) => {
  const { low, high } = box(build(false).solids);
  const tall = (high[1] as number) - (low[1] as number);
  if (path.includes("staffs")) expect(Math.abs(tall - 1)).toBeLessThan(0.08);
  else expect(high[1]).toBeCloseTo(1, 1);
  expect(low[1]).toBeLessThan(-0.05);
});

test.each(gear)("$path stays light", ({ build }) => {
  const { part } = bakeModel(build(false).solids, 64);
  expect(part.indices.length / 3).toBeLessThan(1200);
  expect(part.positions.every(Number.isFinite)).toBe(true);
});
