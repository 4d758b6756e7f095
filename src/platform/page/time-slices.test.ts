// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { Steps } from "#shared/steps";
import { Abandoned, TimeSlices } from "./time-slices";
import { yieldToBrowser } from "./yield-to-browser";

let clock = 0;
/** Each step takes 3 ms. */
function* work(steps: number): Steps<string> {
  for (let step = 0; step < steps; step++) {
    clock += 3;
    yield;
  }
  return "built";
}

beforeEach(() => {
  clock = 1000;
  vi.spyOn(performance, "now").mockImplementation(() => clock);
});

/** The longest time for which the page was blocked. */
async function longestBlock(slices: TimeSlices): Promise<number> {
  let [longest, answeredAt] = [0, clock];
  let isBuilt = false;
  const answer = (): void => {
    longest = Math.max(longest, clock - answeredAt);
    answeredAt = clock;
    if (!isBuilt) void yieldToBrowser().then(answer);
  };
  answer();
  expect(await slices.run(work(200))).toBe("built");
  isBuilt = true;
  return longest;
}

test("whoever types meanwhile is answered at once, and only a loading screen waits longer", async () => {
  const slices = new TimeSlices();
  expect(await longestBlock(slices)).toBeLessThan(50);
  slices.prioritise();
  const hurried = await longestBlock(slices);
  expect(hurried).toBeGreaterThan(30);
  expect(hurried).toBeLessThan(100);
});

test("an abandoned build does not take another step", async () => {
  const slices = new TimeSlices();
  const end = slices.run(work(200));
  await yieldToBrowser();
  slices.abandon();
  const abandonedAt = clock;
  await expect(end).rejects.toThrow(Abandoned);
  expect(clock).toBe(abandonedAt);
});
