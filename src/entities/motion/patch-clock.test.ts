import { expect, test } from "vitest";
import { PatchClock } from "./patch-clock";
import { SnapshotBuffer } from "./snapshot-buffer";

const SPEED = 6;

/** The speed at which an evenly walking character is drawn in each frame. */
function seenSpeeds(pace: number, delay: (update: number) => number): number[] {
  const clock = new PatchClock();
  const buffer = new SnapshotBuffer();
  const speeds: number[] = [];
  let update = 0;
  let arrival = 0;
  let x = 0;
  for (let now = 0; now < 10_000; now += 16) {
    for (;;) {
      // Messages arrive in order, so a late one delays the next.
      arrival = Math.max(arrival, update * pace + delay(update));
      if (arrival > now) break;
      buffer.push(clock.date(arrival), (update++ * pace * SPEED) / 1000, 0, 0);
    }
    const seen = buffer.sample(now)?.x ?? 0;
    if (now > 3000) speeds.push(((seen - x) / 16) * 1000);
    x = seen;
  }
  return speeds;
}

test.each([
  { line: "an even line", pace: 50, delay: () => 40 },
  { line: "a wavering line", pace: 50, delay: (update: number) => 40 + 60 * Math.abs(Math.sin(update * 2.4)) },
  { line: "a slow server", pace: 57, delay: (update: number) => 90 + 30 * Math.abs(Math.sin(update * 2.4)) },
  { line: "an even line from a server that speaks ten times a second", pace: 100, delay: () => 40 },
  {
    line: "a wavering line from a server that speaks fifteen times a second",
    pace: 66,
    delay: (update: number) => 40 + 30 * Math.abs(Math.sin(update * 2.4)),
  },
])("on $line others walk evenly", ({ pace, delay }) => {
  const speeds = seenSpeeds(pace, delay);
  expect(Math.min(...speeds)).toBeGreaterThan(SPEED * 0.85);
  expect(Math.max(...speeds)).toBeLessThan(SPEED * 1.15);
});

test("after a pause, and after a jam, updates are dated near their arrival", () => {
  const clock = new PatchClock();
  expect(clock.date(1000)).toBe(1000);
  expect(clock.date(9000)).toBe(9000);
  const dates = [9300, 9300, 9300, 9300, 9300].map((arrival) => clock.date(arrival));
  expect(dates).toEqual(dates.toSorted((a, b) => a - b));
  for (const date of dates) expect(Math.abs(date - 9300)).toBeLessThanOrEqual(100);
});
