import { beforeEach, expect, test, vi } from "vitest";
import { MoveSendLimiter } from "#control/movement/move-send-limiter";
import type { LoadedWorld } from "./load-map";
import { createMovement, type SessionMovement } from "./session-movement";
import type { WorldSession } from "./session-state";

const EAST = { x: 1, z: 0 };
const NORTH = { x: 0, z: 1 };
const NOWHERE = { x: 0, z: 0 };

let session: WorldSession;
let movement: SessionMovement;
let me: { dead: boolean; facing: number };
const keys = { right: 0, forward: 0 };
const input = { axes: keys, isStickPushed: false, clear: vi.fn() };
const pilot = {
  state: "idle",
  step: vi.fn(() => ({ dir: EAST })),
  cancel() {
    pilot.state = "idle";
  },
};
const parts = {
  autopilot: pilot,
  autoHunt: { on: false },
  combat: { attacking: false, syncAttack: vi.fn(), release: vi.fn(), standingFacing: () => 2 },
  hud: { notice: vi.fn() },
};
const connection = { isDown: false };

beforeEach(() => {
  vi.clearAllMocks();
  me = { dead: false, facing: 3 };
  pilot.state = "idle";
  parts.autoHunt.on = connection.isDown = false;
  keys.right = keys.forward = 0;
  input.isStickPushed = false;
  session = {
    direction: { ...NOWHERE },
    position: { ...NOWHERE },
    facing: 0,
    autoRun: false,
    ended: false,
    me: () => me,
    send: vi.fn(),
    connection,
    parts,
  } as unknown as WorldSession;
  movement = createMovement(session, {
    input,
    moves: new MoveSendLimiter(),
    camera: { camera: { alpha: -Math.PI / 2 } }, // looks north
  } as unknown as LoadedWorld);
});

test.each([
  { who: "the keys", forward: 1, way: NORTH },
  { who: "automatic running", autoRun: true, way: NORTH },
  { who: "the keys before automatic running", autoRun: true, right: 1, way: EAST },
  { who: "the autopilot", flies: true, way: EAST },
  { who: "the autopilot before a key that is still held", flies: true, forward: 1, way: EAST },
  { who: "a pushed stick before the autopilot", flies: true, forward: 1, isStickPushed: true, way: NORTH },
  { who: "nobody after death", autoRun: true, forward: 1, dead: true, way: NOWHERE },
])("$who leads the character", ({ autoRun = false, flies = false, dead = false, way, ...pressed }) => {
  const { right = 0, forward = 0, isStickPushed = false } = pressed;
  Object.assign(keys, { right, forward });
  input.isStickPushed = isStickPushed;
  movement.setAutoRun(autoRun);
  if (flies) pilot.state = "travelling";
  me.dead = dead;
  const { x, z } = movement.direction(0);
  expect(x).toBeCloseTo(way.x);
  expect(z).toBeCloseTo(way.z);
  expect(session.autoRun).toBe(autoRun && !dead);
});

test("a journey outlasts a short break of the line", () => {
  pilot.state = "travelling";
  connection.isDown = true;
  for (let now = 0; now < 10_000; now += 16) movement.direction(now);
  expect(pilot.step).not.toHaveBeenCalled();
  connection.isDown = false;
  expect(movement.direction(10_000)).toEqual(EAST);
});

test("automatic hunting keeps the reins until the player walks", () => {
  parts.autoHunt.on = true;
  movement.send(0);
  expect(session.send).not.toHaveBeenCalled();
  expect(session.facing).toBe(3);
  keys.right = 1;
  movement.send(100);
  expect(session.send).toHaveBeenCalledExactlyOnceWith("move", expect.objectContaining({ dx: expect.closeTo(1) }));
});

test("a page that loses the focus stands still and says so", () => {
  movement.setAutoRun(true);
  pilot.state = "travelling";
  movement.send(0);
  movement.stop();
  expect([session.autoRun, pilot.state]).toEqual([false, "idle"]);
  expect(parts.combat.release).toHaveBeenCalled();
  expect(session.send).toHaveBeenLastCalledWith("move", expect.objectContaining({ dx: 0, dz: 0 }));
});
