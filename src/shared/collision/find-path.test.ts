import { expect, test } from "vitest";
import type { Point } from "#shared/protocol/words";
import { mulberry32 } from "#shared/random/rng";
import { type Collider, ColliderGrid } from "./collider-grid";
import { findPath } from "./find-path";
import { hasLineOfSight, isCircleBlocked } from "./movement";
import { OpenList } from "./open-list";

const wall: Collider = { kind: "box", x1: -1, z1: -10, x2: 1, z2: 10 };
const options = { bound: 50 };

function gridOf(...colliders: Collider[]): ColliderGrid {
  return new ColliderGrid(colliders, 50);
}

function expectWalkable(grid: ColliderGrid, from: Point, path: Point[]): void {
  let at = from;
  for (const next of path) {
    expect(hasLineOfSight(grid, at, next, 0.5)).toBe(true);
    at = next;
  }
}

test("a goal in sight is the whole way", () => {
  expect(findPath(gridOf(wall), { x: -5, z: 0 }, { x: -5, z: 8 }, options)).toEqual([{ x: -5, z: 8 }]);
});

test("around a wall there are two corners and the goal, and every leg is clear", () => {
  const grid = gridOf(wall);
  const from = { x: -5, z: 1 };
  const path = findPath(grid, from, { x: 5, z: 1 }, options)!;
  expect(path.at(-1)).toEqual({ x: 5, z: 1 });
  expect(path.length).toBeLessThanOrEqual(4);
  expectWalkable(grid, from, path);
});

test("a goal inside a trunk moves to the nearest free place, deep inside a block there is none", () => {
  const trunk: Collider = { kind: "circle", x: 5.2, z: 0.1, r: 1 };
  const [end] = findPath(gridOf(trunk), { x: 0, z: 0 }, { x: 5.2, z: 0.1 }, options)!.slice(-1);
  expect(isCircleBlocked(end!.x, end!.z, 0.5, gridOf(trunk))).toBe(false);
  expect(Math.hypot(end!.x - 5.2, end!.z - 0.1)).toBeLessThanOrEqual(3);
  const block: Collider = { kind: "box", x1: 5, z1: -10, x2: 25, z2: 10 };
  expect(findPath(gridOf(block), { x: 0, z: 0 }, { x: 15, z: 0 }, options)).toBeNull();
});

test("the search gives up after as many cells as it may visit, and at the edge of the map", () => {
  const from = { x: -5, z: 0 };
  const to = { x: 5, z: 0 };
  expect(findPath(gridOf(wall), from, to, { ...options, maxNodes: 1 })).toBeNull();
  expect(findPath(gridOf(wall), from, to, { bound: 10 })).toBeNull();
});

test("nobody squeezes between two blocks that touch at a corner", () => {
  const blocks: Collider[] = [
    { kind: "box", x1: -20, z1: -20, x2: 0, z2: 0 },
    { kind: "box", x1: 0, z1: 0, x2: 20, z2: 20 },
  ];
  expect(findPath(gridOf(...blocks), { x: -2, z: 2 }, { x: 2, z: -2 }, { bound: 15 })).toBeNull();
});

test("every way through a forest can be walked", () => {
  const random = mulberry32(3);
  const place = () => ({ x: random() * 90 - 45, z: random() * 90 - 45 });
  const grid = gridOf(...Array.from({ length: 300 }, (): Collider => ({ kind: "circle", ...place(), r: 1.2 })));
  let found = 0;
  for (let i = 0; i < 40; i++) {
    const from = place();
    if (isCircleBlocked(from.x, from.z, 0.5, grid)) continue;
    const path = findPath(grid, from, place(), { ...options, maxNodes: 60_000 });
    if (!path) continue;
    found++;
    // Between neighbouring cells, the search only asks whether both are free. Every longer leg has to be clear.
    let at = from;
    for (const next of path) {
      if (Math.hypot(next.x - at.x, next.z - at.z) > 1.5) expect(hasLineOfSight(grid, at, next, 0.5)).toBe(true);
      at = next;
    }
  }
  expect(found).toBeGreaterThan(10);
});

test("the open list gives the least first", () => {
  const random = mulberry32(9);
  const priorities = Array.from({ length: 500 }, () => Math.floor(random() * 100));
  const open = new OpenList();
  priorities.forEach((priority, cell) => {
    open.push(priority, cell);
  });
  const popped: number[] = [];
  while (!open.isEmpty) popped.push(priorities[open.pop()]!);
  expect(popped).toEqual(priorities.toSorted((a, b) => a - b));
});
