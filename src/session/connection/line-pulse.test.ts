// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { WorldRoom } from "#platform/server/room-link";
import { LinePulse } from "./line-pulse";

const LAG_MS = 300;

const close = vi.fn(() => {
  room.connection.isOpen = false;
  handlers.drop!();
});
/** The callback of `ping`. As the room client does, it keeps only the latest one, and drops it after the answer. */
let answer: ((ms: number) => void) | null;
let handlers: Record<string, () => void>;
let room: { reconnection: { retryCount: number }; connection: { isOpen: boolean; transport: object; close(): void } };
let isDead: boolean;
beforeEach(() => {
  vi.useFakeTimers();
  close.mockClear();
  answer = null;
  handlers = {};
  isDead = false;
  const on = (name: string) => (handler: () => void) => {
    handlers[name] = handler;
  };
  room = {
    reconnection: { retryCount: 0 },
    connection: { isOpen: true, transport: {}, close },
    onStateChange: on("state"),
    onDrop: on("drop"),
    onReconnect: on("reconnect"),
    onLeave: on("leave"),
    ping(answered: (ms: number) => void) {
      answer = answered;
      if (isDead) return;
      setTimeout(() => {
        answer?.(LAG_MS);
        answer = null;
      }, LAG_MS);
    },
  } as never;
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});
const listen = () => new LinePulse(room as unknown as WorldRoom);

test("a room that has nothing to say is no dead line, nor is one whose page has slept for an hour", async () => {
  const pulse = listen();
  await vi.advanceTimersByTimeAsync(60_000);
  const { now } = performance;
  vi.spyOn(performance, "now").mockImplementation(() => now.call(performance) + 3_600_000);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(close).not.toHaveBeenCalled();
  expect(performance.now() - pulse.heardAt).toBeLessThan(3_000);
});

test("a line that does not even answer is given up, and so is an attempt to open one that hangs", async () => {
  listen();
  isDead = true;
  await vi.advanceTimersByTimeAsync(8_500); // a phone that changes its cell is silent for this long
  expect(close).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1_500);
  expect(close).toHaveBeenCalledExactlyOnceWith(4010);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(close).toHaveBeenCalledOnce(); // between two attempts there is no socket to close
  room.connection.transport = { ws: { readyState: WebSocket.CONNECTING } };
  await vi.advanceTimersByTimeAsync(6_000);
  expect(close).toHaveBeenCalledTimes(2);
});

test("a line on which only the way to the server is dead is given up too, though the world goes on", async () => {
  listen();
  const world = setInterval(() => handlers.state!(), 50);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(close).not.toHaveBeenCalled();
  isDead = true;
  await vi.advanceTimersByTimeAsync(15_000);
  clearInterval(world);
  expect(close).toHaveBeenCalledExactlyOnceWith(4010);
});

test("everybody who asks gets the answer to a question that went out after theirs", async () => {
  const pulse = listen();
  const [first, second] = [vi.fn(), vi.fn()];
  pulse.ping(first);
  await vi.advanceTimersByTimeAsync(LAG_MS / 2);
  pulse.ping(second);
  await vi.advanceTimersByTimeAsync(LAG_MS / 2);
  expect([first.mock.calls.length, second.mock.calls.length]).toEqual([1, 0]);
  await vi.advanceTimersByTimeAsync(LAG_MS);
  expect(second).toHaveBeenCalledOnce();
  pulse.ping(first);
  handlers.drop!();
  await vi.advanceTimersByTimeAsync(LAG_MS);
  expect(first).toHaveBeenCalledOnce();
});

test("a slow line takes every step, and one whose way to the server is dead only a second's or two", async () => {
  const pulse = listen();
  const walk = async (steps: number) => {
    let told = 0;
    for (let step = 0; step < steps; step++) {
      if (!pulse.isSilent) {
        pulse.noteTold();
        told += 1;
      }
      handlers.state!();
      await vi.advanceTimersByTimeAsync(50);
    }
    return told;
  };
  expect(await walk(100)).toBe(100);
  isDead = true;
  expect(await walk(100)).toBeLessThan(40);
});
