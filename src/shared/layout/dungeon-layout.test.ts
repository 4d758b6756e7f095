import { expect, test } from "vitest";
import { type Collider, ColliderGrid } from "#shared/collision/collider-grid";
import { findPath } from "#shared/collision/find-path";
import { isCircleBlocked } from "#shared/collision/movement";
import { dungeonDoorBox, dungeonLayout } from "./dungeon-layout";

const { size, rooms, corridors, doors, entrances, centres, colliders, zones, torches, props } = dungeonLayout();

function reaches(grid: ColliderGrid, room: number): boolean {
  return findPath(grid, entrances[0]!, centres[room]!, { bound: size / 2, maxNodes: 60_000 }) !== null;
}

test("each door that opens leads one room further", () => {
  const doorBoxes: Collider[] = doors.map((_, index) => dungeonDoorBox(index));
  const grid = new ColliderGrid([...colliders, ...doorBoxes], size / 2);
  const reached = [0, 1, 2, 3].map((open) => {
    if (open > 0) grid.remove(doorBoxes[open - 1]!);
    return rooms.map((_, room) => reaches(grid, room));
  });
  expect(reached).toEqual([
    [true, false, false, false],
    [true, true, false, false],
    [true, true, true, false],
    [true, true, true, true],
  ]);
});

test("corridors are 6 m wide and nothing stands in them", () => {
  const grid = new ColliderGrid(colliders, size / 2);
  for (const { x1, z1, z2 } of corridors) {
    for (const z of [z1 - 1.5, (z1 + z2) / 2, z2 + 1.5]) {
      expect([isCircleBlocked(x1 + 0.5, z, 0.5, grid), isCircleBlocked(-x1 - 0.5, z, 0.5, grid)]).toEqual([
        false,
        false,
      ]);
    }
    expect(isCircleBlocked(x1 + 0.4, (z1 + z2) / 2, 0.5, grid)).toBe(true);
  }
});

test("rooms, doors and props stand where the server expects them", () => {
  expect(doors).toEqual([
    { x1: -3, z1: -44.5, x2: 3, z2: -43.5 },
    { x1: -3, z1: -12.5, x2: 3, z2: -11.5 },
    { x1: -3, z1: 19.5, x2: 3, z2: 20.5 },
  ]);
  expect(centres.map(({ z }) => z)).toEqual([-60, -28, 4, 44]);
  expect(zones.map(({ id, kind }) => `${id} ${kind}`)).toEqual([
    "oda_1 field",
    "oda_2 field",
    "oda_3 field",
    "oda_4 boss",
    "gecit_1 field",
    "gecit_2 field",
    "gecit_3 field",
  ]);
  expect(props.slice(0, 3)).toEqual([
    { x: -9, z: -70.3, yaw: 0, big: true },
    { x: -7.5, z: -49.7, yaw: Math.PI, big: false },
    { x: 9, z: -70.3, yaw: 0, big: true },
  ]);
  expect(props.find(({ z }) => z > -40)!.big).toBe(false); // the second room begins with a small one
  expect(torches.filter(({ z }) => z < -48)).toHaveLength(8);
});
