import { expect, test } from "vitest";
import type { Point } from "#shared/protocol/words";
import { mulberry32 } from "#shared/random/rng";
import { type Collider, ColliderGrid } from "./collider-grid";
import { colliderDistance, hasLineOfSight, isCircleBlocked, PLAYER_RADIUS, pushOut, sweepMove } from "./movement";

const trunk: Collider = { kind: "circle", x: 0, z: 0, r: 1 };
const hut: Collider = { kind: "box", x1: -2, z1: -2, x2: 2, z2: 2 };
const longWall: Collider = { kind: "box", x1: -9, z1: -1, x2: 9, z2: 1 };

function gridOf(...colliders: Collider[]): ColliderGrid {
  return new ColliderGrid(colliders, 50);
}

test.each([
  { rule: "a touching circle stays", collider: trunk, from: [1.4, 0], to: [1.4, 0] },
  { rule: "an overlapping one slides straight out", collider: trunk, from: [0, -1], to: [0, -1.4] },
  { rule: "from the very middle of a trunk it goes along +x", collider: trunk, from: [0, 0], to: [1.4, 0] },
  { rule: "from the middle of a square box through x1", collider: hut, from: [0, 0], to: [-2.4, 0] },
  { rule: "in a long wall through z1", collider: longWall, from: [0, 0], to: [0, -1.4] },
  { rule: "inside a box through the nearest side", collider: hut, from: [0, 1.5], to: [0, 2.4] },
])("$rule", ({ collider, from, to }) => {
  const place = { x: from[0]!, z: from[1]! };
  expect(pushOut(place, 0.4, gridOf(collider), place)).toBe(place);
  expect(place.x).toBeCloseTo(to[0]!, 12);
  expect(place.z).toBeCloseTo(to[1]!, 12);
});

test("of two overlapping obstacles the first one in the list pushes first", () => {
  const left: Collider = { kind: "circle", x: -0.5, z: 0, r: 1 };
  const right: Collider = { kind: "circle", x: 0.5, z: 0, r: 1 };
  const start = { x: 0, z: 0.1 };
  const leftFirst = pushOut(start, 0.4, gridOf(left, right), { x: 0, z: 0 });
  const rightFirst = pushOut(start, 0.4, gridOf(right, left), { x: 0, z: 0 });
  expect(leftFirst.x).toBeCloseTo(-rightFirst.x, 9);
  expect(leftFirst.x).not.toBeCloseTo(0, 2);
});

test("touching is not blocking, and a point is never blocked by a box", () => {
  expect(isCircleBlocked(1.4, 0, 0.4, gridOf(trunk))).toBe(false);
  expect(isCircleBlocked(1.39, 0, 0.4, gridOf(trunk))).toBe(true);
  expect(isCircleBlocked(0, 0, 0, gridOf(hut))).toBe(false);
});

test("the cells find what a look at every collider finds", () => {
  const random = mulberry32(7);
  const colliders: Collider[] = Array.from({ length: 150 }, () => {
    const x = random() * 120 - 60;
    const z = random() * 120 - 60;
    if (random() < 0.5) return { kind: "circle", x, z, r: random() * 6 };
    return { kind: "box", x1: x, z1: z, x2: x + random() * 20, z2: z + random() * 3 };
  });
  const grid = gridOf(...colliders);
  for (let i = 0; i < 3000; i++) {
    const x = random() * 130 - 65;
    const z = random() * 130 - 65;
    const nearest = Math.min(...colliders.map((collider) => colliderDistance(collider, x, z)));
    if (Math.abs(nearest - 0.4) > 1e-6) expect(isCircleBlocked(x, z, 0.4, grid)).toBe(nearest < 0.4);
  }
});

test("a run against a trunk slides around it and never passes through", () => {
  const grid = gridOf(trunk);
  const place: Point = { x: -3, z: 0.2 };
  for (let i = 0; i < 60; i++) {
    sweepMove(place, 0.2, 0, PLAYER_RADIUS, grid, place);
    expect(Math.hypot(place.x, place.z)).toBeGreaterThan(1.4 - 1e-9);
  }
  expect(place.x).toBeGreaterThan(1.4);
});

test("a long step is cut so short that it cannot jump over a thin wall", () => {
  const fence: Collider = { kind: "box", x1: 1, z1: -5, x2: 1.1, z2: 5 };
  expect(sweepMove({ x: 0, z: 0 }, 40, 0, 0.4, gridOf(fence), { x: 0, z: 0 }).x).toBeCloseTo(0.6, 9);
});

test("nobody leaves the map, and who stands still is not pushed", () => {
  const grid = gridOf(trunk);
  expect(sweepMove({ x: 49, z: -49 }, 9, -9, 0.4, grid, { x: 0, z: 0 })).toEqual({ x: 50, z: -50 });
  expect(sweepMove({ x: 0.5, z: 0 }, 0, 0, 0.4, grid, { x: 9, z: 9 })).toEqual({ x: 0.5, z: 0 });
});

test("sight asks the end, not the start", () => {
  const grid = gridOf(trunk);
  expect(hasLineOfSight(grid, { x: 0, z: 0 }, { x: 0, z: 0 }, 0.4)).toBe(false);
  expect(hasLineOfSight(grid, { x: 1.3, z: 0 }, { x: 9, z: 0 }, 0.4)).toBe(true);
  expect(hasLineOfSight(grid, { x: -9, z: 0 }, { x: 9, z: 0 }, 0.4)).toBe(false);
  expect(hasLineOfSight(grid, { x: -9, z: 2 }, { x: 9, z: 2 }, 0.4)).toBe(true);
});
