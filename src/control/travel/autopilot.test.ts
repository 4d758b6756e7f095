import { beforeEach, expect, test, vi } from "vitest";
import { type Collider, ColliderGrid } from "#shared/collision/collider-grid";
import { PLAYER_RADIUS, sweepMove } from "#shared/collision/movement";
import { Autopilot } from "./autopilot";

const FRAME_MS = 50;
const SPEED = 5;

const notice = vi.fn();
let grid: ColliderGrid;
let pilot: Autopilot;
let monster: { x: number; z: number; dead: boolean; r: number } | null;
let position: { x: number; z: number };

function build(colliders: Collider[], reach = 2): void {
  grid = new ColliderGrid(colliders, 50);
  const target = () => monster;
  pilot = new Autopilot({ grid, bound: 50, attackRange: () => reach, target, notice });
}

/** Follows the autopilot as the session does, until it stops or the time is over. Returns how long it took. */
function walk(seconds: number, speed = SPEED): number {
  for (let now = 0; now < seconds * 1000; now += FRAME_MS) {
    const { dir } = pilot.step(now, position);
    expect([0, 1]).toContain(Math.round(Math.hypot(dir.x, dir.z) * 1e6) / 1e6);
    if (pilot.state === "idle" || pilot.state === "attacking") return now;
    const way = (speed * FRAME_MS) / 1000;
    sweepMove(position, dir.x * way, dir.z * way, PLAYER_RADIUS, grid, position);
  }
  return seconds * 1000;
}

beforeEach(() => {
  notice.mockClear();
  monster = { x: 12, z: 0, dead: false, r: 0.5 };
  position = { x: 0, z: 0 };
});

const wall: Collider = { kind: "box", x1: 5, z1: -8, x2: 6, z2: 8 };
const closed: Collider[] = [
  { kind: "box", x1: 8, z1: -4, x2: 9, z2: 4 },
  { kind: "box", x1: 15, z1: -4, x2: 16, z2: 4 },
  { kind: "box", x1: 8, z1: -5, x2: 16, z2: -4 },
  { kind: "box", x1: 8, z1: 4, x2: 16, z2: 5 },
];

test.each([
  { reach: 2, from: 1.7 },
  { reach: 1.4, from: 1.2 },
])("walks round a wall and strikes from $from m", ({ reach, from }) => {
  build([wall], reach);
  pilot.start("wolf", 0);
  walk(20);
  pilot.step(20_000, position);
  expect(pilot.state).toBe("attacking");
  const surface = Math.hypot(12 - position.x, position.z) - 0.5;
  expect(surface).toBeLessThanOrEqual(from);
  expect(surface).toBeGreaterThan(from - 0.3);
  expect(pilot.facing).toBeCloseTo(Math.atan2(-position.z, 12 - position.x));
  monster!.x += 3;
  pilot.step(20_000, position);
  expect(pilot.state).toBe("walking");
});

test.each([
  { end: "dead", change: { dead: true } },
  { end: "60 m away", change: { x: 60 } },
])("a monster that is $end ends the chase quietly", ({ change }) => {
  build([]);
  pilot.start("wolf", 0);
  monster = { ...monster!, ...change };
  expect(walk(5)).toBe(0);
  expect(pilot.targetId).toBeNull();
  expect(notice).not.toHaveBeenCalled();
});

test("a monster behind closed walls is given up after a while", () => {
  build(closed);
  pilot.start("wolf", 0);
  walk(20);
  expect(pilot.state).toBe("idle");
  expect(notice).toHaveBeenCalledExactlyOnceWith("Hedefe ulaşılamıyor");
});

const ground = (x: number, z = 0) => ({
  x,
  z,
  reach: (at: { x: number; z: number }) => Math.hypot(at.x - x, at.z - z) - 0.4,
});

test("a journey leads round the wall and stops at its end", () => {
  build([wall]);
  pilot.travel(ground(20), 0);
  walk(30);
  expect(pilot.state).toBe("idle");
  expect(Math.abs(position.x - 20)).toBeLessThan(0.8);
  expect(notice).not.toHaveBeenCalled();
});

test("a long way round a wall is walked to its end, though it first leads away from the goal", () => {
  build([{ kind: "box", x1: 5, z1: -20, x2: 6, z2: 50 }]);
  position = { x: 3, z: 0 };
  pilot.travel(ground(8), 0);
  walk(30);
  expect(Math.hypot(position.x - 8, position.z)).toBeLessThan(0.8);
  expect(notice).not.toHaveBeenCalled();
});

test.each([
  { who: "a walker", speed: SPEED },
  { who: "a fast rider with few frames", speed: 24 },
])("$who can use a gate after the journey, though nobody gets as near to it as to an NPC", ({ speed }) => {
  build([{ kind: "circle", x: 20, z: 0, r: 2.8 }, wall]);
  position.x = -0.5;
  pilot.travel({ x: 20, z: 0, reach: (at) => Math.hypot(at.x - 20, at.z) - 3 }, 0);
  walk(20, speed);
  expect(pilot.state).toBe("idle");
  expect(Math.hypot(position.x - 20, position.z)).toBeLessThan(4.5);
  expect(notice).not.toHaveBeenCalled();
});

test("a fast rider with few frames stops beside the trunk that was clicked", () => {
  build([{ kind: "circle", x: 20.6, z: 0.3, r: 1 }]);
  pilot.travel(ground(20.6), 0);
  expect(walk(10, 15)).toBeLessThan(2000);
  expect(notice).not.toHaveBeenCalled();
});

test("somebody who is held fast tries three times more", () => {
  build([]);
  pilot.travel(ground(20), 0);
  expect(walk(20, 0)).toBe(6000);
  expect(notice).toHaveBeenCalledTimes(1);
});

test("nobody runs on the spot for long at a wall that has no way round", () => {
  build(closed);
  pilot.travel(ground(12), 0);
  expect(walk(20)).toBeLessThan(4000);
  expect(position.x).toBeCloseTo(8 - PLAYER_RADIUS);
  expect(notice).toHaveBeenCalledTimes(1);
});

test("a journey to where one stands ends at once", () => {
  build([]);
  pilot.travel(ground(0.3), 0);
  expect(walk(5)).toBe(0);
  pilot.travel(ground(0), 0);
  expect(pilot.step(0, position).dir).toEqual({ x: 0, z: 0 });
});
