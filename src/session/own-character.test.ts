import { expect, test } from "vitest";
import { MoveSendLimiter } from "#control/movement/move-send-limiter";
import { ColliderGrid } from "#shared/collision/collider-grid";
import { DynamicColliders } from "#shared/collision/dynamic-colliders";
import type { PlayerState } from "#shared/protocol/room-state";
import { ownCharacter } from "./own-character";
import type { RunningSession } from "./session-state";

const SPEED = 6;
const FRAME_MS = 1000 / 60;
const LAG_MS = 60;

/** `ping`: called when the client pings the server. */
function enter(way: { x: number; z: number }, ping = () => {}) {
  const grid = new ColliderGrid([], 1000);
  const me = { x: 0, z: 0, facing: 0, dead: false, stunned: false } as PlayerState;
  const connection = { isDown: false, heardAt: 0, ping };
  const session = {
    world: {
      map: { zones: [], monsters: {} },
      grid,
      moves: new MoveSendLimiter(),
      obstacles: new DynamicColliders(grid),
      camera: { follow() {} },
    },
    parts: { movement: { direction: () => way, send() {} }, autoHunt: { on: false }, entities: {} },
    room: { state: { monsters: new Map() } },
    connection,
    self: { stats: { moveSpeed: SPEED } },
    position: { x: 0, z: 0 },
  } as unknown as RunningSession;
  return { me, session, connection, move: ownCharacter(session) };
}

/** Walks east for eight seconds. The server's positions arrive late, and none arrive while the line stalls. */
function walk(stall: { from: number; to: number }) {
  const { me, session, connection, move } = enter({ x: 1, z: 0 });
  let longest = 0;
  let back = 0;
  for (let now = FRAME_MS; now < 8000; now += FRAME_MS) {
    if (now < stall.from || now > stall.to) {
      me.x = (SPEED * Math.max(0, now - LAG_MS)) / 1000;
      connection.heardAt = now;
    }
    const before = session.position!.x;
    move(me, now, FRAME_MS / 1000);
    const step = session.position!.x - before;
    longest = Math.max(longest, step);
    back = Math.min(back, step);
  }
  return { longest, back, end: session.position!.x };
}

test("a line that stalls for seconds neither stops nor throws back who walks on", () => {
  const { longest, back, end } = walk({ from: 3000, to: 5500 });
  expect(longest).toBeLessThan(0.2);
  expect(back).toBe(0);
  expect(end).toBeCloseTo(8 * SPEED, 0);
});

test("on a dead line the character stops after a few seconds, and is where the server has it when news come", () => {
  const { back, end } = walk({ from: 1000, to: 7000 });
  expect(back).toBe(0);
  expect(end).toBeCloseTo(8 * SPEED, 0);
  expect(walk({ from: 1000, to: 9000 }).end).toBeLessThan(5 * SPEED);
});

test("who stands where nothing moves ends up at the server's place, though no more news come", () => {
  const { me, session, connection, move } = enter({ x: 0, z: 0 });
  session.position!.x = 0.4;
  connection.heardAt = 1;
  for (let now = 500; now < 2000; now += FRAME_MS) move(me, now, FRAME_MS / 1000);
  expect(session.position!.x).toBeCloseTo(0, 2);
});

test("who walks against something that only the server knows is not left beside himself", () => {
  const way = { x: 1, z: 0 };
  let askedAt = Number.POSITIVE_INFINITY;
  let now = 500;
  const { me, session, connection, move } = enter(way, () => {
    askedAt = Math.min(askedAt, now);
  });
  let farthest = 0;
  for (; now < 6000; now += FRAME_MS) {
    if (now >= askedAt + LAG_MS) {
      connection.heardAt = now; // the answered ping; nothing moves, so no state update arrives
      askedAt = Number.POSITIVE_INFINITY;
    }
    if (now > 4000) way.x = 0;
    move(me, now, FRAME_MS / 1000);
    farthest = Math.max(farthest, session.position!.x);
  }
  expect(farthest).toBeLessThan(1.5 * SPEED);
  expect(session.position!.x).toBeCloseTo(0, 1);
});
