import { expect, test } from "vitest";
import { MoveSendLimiter } from "./move-send-limiter";

const north = { dx: 0, dz: 1, facing: 1 };
const east = { dx: 1, dz: 0, facing: 0 };

test("sends changes only, and the last one within a moment", () => {
  const limiter = new MoveSendLimiter(20);
  expect(limiter.update(0, north)).toEqual(north);
  expect(limiter.update(10, east)).toBeNull();
  expect(limiter.update(49, east)).toBeNull();
  expect(limiter.update(50, east)).toEqual(east);
  expect(limiter.update(200, { ...east, facing: 2 * Math.PI - 0.0005 })).toBeNull();
  expect(limiter.update(300, { ...east, facing: 0.01 })).not.toBeNull();
});

test("a change that is undone in between is never sent", () => {
  const limiter = new MoveSendLimiter(20);
  limiter.update(0, north);
  limiter.update(20, east);
  expect(limiter.update(60, north)).toBeNull();
});

test("after a reset an unchanged movement goes out again", () => {
  const limiter = new MoveSendLimiter(20);
  const reused = { ...north };
  limiter.force(0, reused);
  reused.dx = 0.5;
  expect(limiter.update(100, north)).toBeNull();
  limiter.reset();
  expect(limiter.update(120, north)).toEqual(north);
});

test("a key that was let go is told twice: the first word may get lost", () => {
  const limiter = new MoveSendLimiter();
  limiter.force(0, north);
  const told: number[] = [];
  for (let now = 50; now < 3000; now += 50) if (limiter.update(now, { ...north, dz: 0 })) told.push(now);
  expect(told).toEqual([50, 550]);
});

test("on a silent line nothing goes out but that the key was let go", () => {
  const limiter = new MoveSendLimiter();
  limiter.update(0, north);
  expect(limiter.update(100, east, true)).toBeNull();
  expect(limiter.update(200, { ...east, dx: 0 }, true)).not.toBeNull();
  expect(limiter.update(300, east, true)).toBeNull();
  expect(limiter.update(400, east)).not.toBeNull();
});
