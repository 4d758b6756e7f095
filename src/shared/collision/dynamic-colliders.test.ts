import { expect, test } from "vitest";
import type { MonsterState } from "#shared/protocol/room-state";
import { type Collider, ColliderGrid } from "./collider-grid";
import { DynamicColliders } from "./dynamic-colliders";
import { isCircleBlocked } from "./movement";
import { syncStoneObstacles } from "./stone-obstacles";

test("an obstacle moves with its owner and leaves nothing behind", () => {
  const grid = new ColliderGrid([], 50);
  const obstacles = new DynamicColliders(grid);
  expect(obstacles.set("a", 0, 0, 1)).toBe(true);
  expect(obstacles.set("a", 0, 0, 1)).toBe(false);
  expect(obstacles.set("b", 5, 5, 1)).toBe(true);
  expect(obstacles.set("a", 80, 0, 2)).toBe(true); // beyond the map, kept by the border cells
  expect([isCircleBlocked(0, 0, 0.4, grid), isCircleBlocked(80, 0, 0.4, grid)]).toEqual([false, true]);
  expect(obstacles.ids()).toEqual(["a", "b"]);
  expect([obstacles.clear("a"), obstacles.clear("a")]).toEqual([true, false]);
  expect([obstacles.has("a"), isCircleBlocked(80, 0, 0.4, grid)]).toEqual([false, false]);
});

test("only the very record that was added can be taken out", () => {
  const door: Collider = { kind: "box", x1: -3, z1: -1, x2: 3, z2: 1 };
  const grid = new ColliderGrid([door], 50);
  grid.remove({ ...door });
  expect(isCircleBlocked(0, 0, 0.4, grid)).toBe(true);
  grid.remove(door);
  expect(isCircleBlocked(0, 0, 0.4, grid)).toBe(false);
});

test("stones stand in the way while they live", () => {
  const obstacles = new DynamicColliders(new ColliderGrid([], 50));
  const stone = { type: "metin", x: 1, z: 2, dead: false } as MonsterState;
  const monsters = new Map([
    ["s", stone],
    ["t", { ...stone, x: 9 }],
    ["w", { ...stone, type: "wolf" }],
  ]);
  const sync = () => syncStoneObstacles(obstacles, monsters, (type) => type === "metin");
  sync();
  expect(obstacles.ids()).toEqual(["s", "t"]);
  stone.dead = true;
  monsters.set("u", { ...stone, dead: false });
  sync(); // as many as before, but others
  expect(obstacles.ids()).toEqual(["t", "u"]);
  monsters.clear();
  sync();
  expect(obstacles.ids()).toEqual([]);
});
