import { expect, test } from "vitest";
import { ColliderGrid } from "../../shared/collision/collider-grid";
import { PLAYER_RADIUS, sweepMove } from "../../shared/collision/movement";
import type { Point } from "../../shared/protocol/words";
import { predictSelfMove } from "./self-movement";
import { WalkedPath } from "./walked-path";

const FRAME_MS = 1000 / 60;
const TICK_MS = 50;
const SPEED = 6;

/** A client and a server that hear of each other `delayMs` later. Returns each frame's step and what was pressed. */
function play(delayMs: number, seconds: number, keys: (now: number) => Point, grid = new ColliderGrid([], 100)) {
  const up: { at: number; way: Point }[] = [];
  const down: { at: number; place: Point }[] = [];
  const server = { x: 0, z: 0 };
  const path = new WalkedPath();
  const me = { x: 0, z: 0 };
  const target = { x: 0, z: 0 };
  const frames: { step: Point; way: Point }[] = [];
  let seen: Point = { x: 0, z: 0 };
  let serverWay: Point = { x: 0, z: 0 };
  let tickAt = 0;
  for (let now = 0; now < seconds * 1000; now += FRAME_MS) {
    for (; tickAt <= now; tickAt += TICK_MS) {
      while (up[0] && up[0].at <= tickAt) serverWay = up.shift()!.way;
      const length = (SPEED * TICK_MS) / 1000;
      sweepMove(server, serverWay.x * length, serverWay.z * length, PLAYER_RADIUS, grid, server);
      down.push({ at: tickAt + delayMs, place: { ...server } });
    }
    while (down[0] && down[0].at <= now) seen = down.shift()!.place;
    const way = keys(now);
    up.push({ at: now + delayMs, way });
    const before = { ...me };
    path.catchUp(now, me, seen, target);
    predictSelfMove(me, way, SPEED, FRAME_MS / 1000, target, 100, grid, me);
    path.push(now, me);
    frames.push({ way, step: { x: me.x - before.x, z: me.z - before.z } });
  }
  return { frames, me, server };
}

const FULL_STEP = (SPEED * FRAME_MS) / 1000;
const STILL = { x: 0, z: 0 };

/** How far a frame's step is from the one that was pressed. */
const error = ({ step, way }: { step: Point; way: Point }) =>
  Math.hypot(step.x - way.x * FULL_STEP, step.z - way.z * FULL_STEP);

test("on a line with 100 ms of delay every step is a whole one, and a stop is a stop", () => {
  const { frames, me, server } = play(100, 4, (now) => (now >= 500 && now < 2500 ? { x: 1, z: 0 } : STILL));
  for (const frame of frames.filter(({ way }) => way !== STILL)) expect(error(frame)).toBeLessThan(FULL_STEP * 0.1);
  const slide = frames.slice(-80).reduce((sum, frame) => sum + error(frame), 0);
  expect(slide).toBeLessThan((SPEED * 1.5 * TICK_MS) / 1000); // the server starts and stops at its ticks
  expect(Math.abs(me.x - server.x)).toBeLessThan(0.05);
});

test("turns are walked as pressed", () => {
  const side = Math.SQRT1_2;
  const legs = [
    { x: 1, z: 0 },
    { x: 0, z: 1 },
    { x: -side, z: -side },
  ];
  const { frames } = play(100, 2.4, (now) => legs[Math.floor(now / 800)]!);
  for (const frame of frames) expect(error(frame)).toBeLessThan(FULL_STEP * 0.25);
});

test("what the server does on its own is followed", () => {
  const path = new WalkedPath();
  const me = { x: 0, z: 0 };
  const target = { x: 0, z: 0 };
  for (let now = 0; now < 2000; now += FRAME_MS) {
    path.catchUp(now, me, { x: 2, z: 0 }, target);
    predictSelfMove(me, STILL, SPEED, FRAME_MS / 1000, target, 100, null, me);
    path.push(now, me);
  }
  expect(me.x).toBeCloseTo(2, 1);
});
