import { expect, test } from "vitest";
import { MoveSendLimiter } from "./move-send-limiter";

const north = { dx: 0, dz: 1, facing: 1 };
const east = { dx: 1, dz: 0, facing: 0 };

test("sends changes only, and the last one within a moment", () => {
  const limiter = new MoveSendLimiter(20);
  expect(limiter.update(0, north, 0)).toEqual(north);
  expect(limiter.update(10, east, 10)).toBeNull();
  expect(limiter.update(49, east, 49)).toBeNull();
  expect(limiter.update(50, east, 50)).toEqual(east);
  expect(limiter.update(200, { ...east, facing: 2 * Math.PI - 0.0005 }, 200)).toBeNull();
  expect(limiter.update(300, { ...east, facing: 0.01 }, 300)).not.toBeNull();
});

test("a change that is undone in between is never sent", () => {
  const limiter = new MoveSendLimiter(20);
  limiter.update(0, north, 0);
  limiter.update(20, east, 20);
  expect(limiter.update(60, north, 60)).toBeNull();
});

test("after a reset an unchanged movement goes out again", () => {
  const limiter = new MoveSendLimiter(20);
  const reused = { ...north };
  limiter.force(0, reused);
  reused.dx = 0.5;
  expect(limiter.update(100, north, 100)).toBeNull();
  limiter.reset();
  expect(limiter.update(120, north, 120)).toEqual(north);
});

test("a key that was let go is told twice: the first word may get lost", () => {
  const limiter = new MoveSendLimiter();
  limiter.force(0, north);
  const told: number[] = [];
  for (let now = 50; now < 3000; now += 50) if (limiter.update(now, { ...north, dz: 0 }, now)) told.push(now);
  expect(told).toEqual([50, 550]);
});

test("while the server is silent only the first steps go out, and that the key was let go", () => {
  const limiter = new MoveSendLimiter();
  const turning = (now: number) => ({ ...north, facing: now / 1000 });
  let told = 0;
  for (let now = 0; now < 5000; now += 50) if (limiter.update(now, turning(now), 0)) told += 1;
  expect(told).toBe(20);
  expect(limiter.update(5000, { ...turning(5000), dz: 0 }, 0)).not.toBeNull();
  expect(limiter.update(5100, turning(5100), 0)).toBeNull();
  expect(limiter.update(5200, turning(5200), 5150)).not.toBeNull();
});
