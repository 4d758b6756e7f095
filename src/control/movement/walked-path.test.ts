import { expect, test } from "vitest";
import { ColliderGrid } from "#shared/collision/collider-grid";
import { PLAYER_RADIUS, sweepMove } from "#shared/collision/movement";
import type { Point } from "#shared/protocol/words";
import { predictSelfMove } from "./self-movement";
import { WalkedPath } from "./walked-path";

const FRAME_MS = 1000 / 60;
const TICK_MS = 50;
const SPEED = 6;

interface Trial {
  /** How long a message takes in each direction, ms. */
  delay: number;
  /** Extra delay of every twentieth message, ms. */
  late?: number;
  seconds: number;
  speed?: number;
  keys(now: number): Point;
}

/**
 * Simulates a client and a server with a delayed line between them. Returns each frame's step and the pressed
 * direction.
 */
function play({ delay, late = 0, seconds, speed = SPEED, keys }: Trial) {
  const grid = new ColliderGrid([], 1000);
  const toServer = new Line<Point>(delay, late);
  const toClient = new Line<Point>(delay, late);
  const server = { x: 0, z: 0 };
  const me = { x: 0, z: 0 };
  const place = { position: me, path: new WalkedPath(), grid };
  const frames: { step: Point; way: Point }[] = [];
  let seen: Point = { x: 0, z: 0 };
  let serverWay: Point = { x: 0, z: 0 };
  let tickAt = 0;
  for (let now = 0; now < seconds * 1000; now += FRAME_MS) {
    for (; tickAt <= now; tickAt += TICK_MS) {
      serverWay = toServer.read(tickAt) ?? serverWay;
      const length = (speed * TICK_MS) / 1000;
      sweepMove(server, serverWay.x * length, serverWay.z * length, PLAYER_RADIUS, grid, server);
      toClient.send(tickAt, { ...server });
    }
    seen = toClient.read(now) ?? seen;
    const way = keys(now);
    if (frames.at(-1)?.way !== way) toServer.send(now, way);
    const before = { ...me };
    const length = (speed * FRAME_MS) / 1000;
    predictSelfMove(place, { x: way.x * length, z: way.z * length }, seen, now, FRAME_MS / 1000);
    frames.push({ way, step: { x: me.x - before.x, z: me.z - before.z } });
  }
  return { frames, me, server };
}

/** Delivers in order, as a socket does: a late message delays all later ones. */
class Line<T> {
  private readonly news: { at: number; what: T }[] = [];
  private sent = 0;

  constructor(
    private readonly delay: number,
    private readonly late: number,
  ) {}

  send(now: number, what: T): void {
    const own = now + this.delay + (++this.sent % 20 === 0 ? this.late : 0);
    this.news.push({ at: Math.max(own, this.news.at(-1)?.at ?? 0), what });
  }

  /** The newest message that has arrived since the last call. */
  read(now: number): T | undefined {
    let newest: T | undefined;
    while (this.news[0] && this.news[0].at <= now) newest = this.news.shift()!.what;
    return newest;
  }
}

const FULL_STEP = (SPEED * FRAME_MS) / 1000;
const STILL = { x: 0, z: 0 };
const EAST = { x: 1, z: 0 };
const eastFor2Seconds = (now: number) => (now >= 500 && now < 2500 ? EAST : STILL);

/** Distance between a frame's step and the step that the pressed direction should give. */
const error = ({ step, way }: { step: Point; way: Point }) =>
  Math.hypot(step.x - way.x * FULL_STEP, step.z - way.z * FULL_STEP);

test("on a line with 100 ms of delay every step is a whole one, and a stop is a stop", () => {
  const { frames, me, server } = play({ delay: 100, seconds: 4, keys: eastFor2Seconds });
  for (const frame of frames.filter(({ way }) => way !== STILL)) expect(error(frame)).toBeLessThan(FULL_STEP * 0.1);
  const slide = frames.slice(-80).reduce((sum, frame) => sum + error(frame), 0);
  expect(slide).toBeLessThan((SPEED * 1.5 * TICK_MS) / 1000); // the server starts and stops only at its ticks
  expect(Math.abs(me.x - server.x)).toBeLessThan(0.05);
});

test("a rider on a bad line is never pulled back", () => {
  const speed = 10;
  const { frames, me, server } = play({ delay: 125, late: 250, seconds: 5, speed, keys: eastFor2Seconds });
  const step = (speed * FRAME_MS) / 1000;
  const ridden = frames.filter(({ way }) => way === EAST);
  for (const frame of ridden) expect(frame.step.x).toBeGreaterThan(step * 0.8);
  for (const { step } of frames) expect(step.x).toBeGreaterThan(-0.05);
  expect(Math.abs(me.x - server.x)).toBeLessThan(0.05);
});

test("turns are walked as pressed", () => {
  const side = Math.SQRT1_2;
  const legs = [
    { x: 1, z: 0 },
    { x: 0, z: 1 },
    { x: -side, z: -side },
  ];
  const { frames } = play({ delay: 100, seconds: 2.4, keys: (now) => legs[Math.floor(now / 800)]! });
  for (const frame of frames) expect(error(frame)).toBeLessThan(FULL_STEP * 0.25);
});

test("after a curve on a bad line the character stands where the server has it", () => {
  const curve = (now: number) => (now < 4000 ? { x: Math.cos(now / 400), z: Math.sin(now / 400) } : STILL);
  const { frames, me, server } = play({ delay: 125, late: 120, seconds: 6, keys: curve });
  const slide = frames.filter(({ way }) => way === STILL).reduce((sum, frame) => sum + error(frame), 0);
  expect(slide).toBeLessThan(1);
  expect(Math.hypot(me.x - server.x, me.z - server.z)).toBeLessThan(0.05);
});

test("what the server does on its own is followed", () => {
  const me = { x: 0, z: 0 };
  const place = { position: me, path: new WalkedPath(), grid: new ColliderGrid([], 100) };
  for (let now = 0; now < 2000; now += FRAME_MS) {
    predictSelfMove(place, STILL, { x: 2, z: 0 }, now, FRAME_MS / 1000);
  }
  expect(me.x).toBeCloseTo(2, 1);
});
