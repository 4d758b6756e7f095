import { expect, test } from "vitest";
import { ColliderGrid } from "#shared/collision/collider-grid";
import { sweepMove } from "#shared/collision/movement";
import { arenaGroundHeight, arenaReach, layoutArenaPlatform } from "./arena-platform";
import { inRect } from "./zones";

const arena = { kind: "arena" as const, x1: 10, z1: 10, x2: -10, z2: -10 };
const heightAt = arenaGroundHeight([arena]);

test.each([
  { place: "the top", x: 0, z: 0, height: 1.2 },
  { place: "the edge of the top", x: 10.3, z: 8, height: 1.2 },
  { place: "halfway up from the west", x: -10.3 - 1.4, z: 2, height: 0.6 },
  { place: "halfway up from the east", x: 10.3 + 1.4, z: 2, height: 0.6 },
  { place: "a quarter up from the north", x: 0, z: 10.3 + 2.1, height: 0.3 },
  { place: "the foot of a stair", x: 0, z: -10.3 - 2.8, height: 0 },
  { place: "the wall beside a stair", x: 3.4, z: -10.3 - 1.4, height: 0.6 },
  { place: "the ground beside it", x: 3.6, z: -10.3 - 1.4, height: 0 },
])("one stands $height m high on $place", ({ x, z, height }) => {
  expect(heightAt(x, z)).toBeCloseTo(height, 9);
  if (height > 0) expect(inRect(arenaReach([arena]), x, z, 0)).toBe(true);
});

test("maps without an arena are flat", () => {
  expect(arenaGroundHeight([{ ...arena, kind: "boss" }])(0, 0)).toBe(0);
});

test("the only ways up are the four stairs", () => {
  const { parapets, cheeks, piers } = layoutArenaPlatform(arena);
  const grid = new ColliderGrid(
    [...parapets, ...cheeks, ...piers].map((rect) => ({ kind: "box", ...rect })),
    50,
  );
  /** Walks 20 m straight towards the platform. */
  const gets = (x: number, z: number, dx: number, dz: number) => {
    const end = sweepMove({ x, z }, dx * 20, dz * 20, 0.4, grid, { x: 0, z: 0 });
    return Math.max(Math.abs(end.x), Math.abs(end.z)) < 9;
  };
  expect([gets(20, 2, -1, 0), gets(-20, 2, 1, 0), gets(2, 20, 0, -1), gets(2, -20, 0, 1)]).not.toContain(false);
  expect([gets(20, 7, -1, 0), gets(-20, -5, 1, 0), gets(-7, 20, 0, -1), gets(9, -20, 0, 1)]).not.toContain(true);
});
