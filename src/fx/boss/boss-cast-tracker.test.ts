import { expect, test } from "vitest";
import { BossCastTracker } from "./boss-cast-tracker";

test("a bar fills, waits a moment for a late end and goes", () => {
  const tracker = new BossCastTracker();
  const progress = (now: number) => tracker.get("bear", now)?.progress ?? null;
  tracker.start({ bossId: "bear", name: "Pençe", ms: 2000 }, 100);
  expect([progress(50), progress(1100), progress(2400), progress(2501), progress(200)]).toEqual([
    0,
    0.5,
    1,
    null,
    null,
  ]);
  tracker.start({ bossId: "bear", name: "Pençe", ms: 2000 }, 0);
  tracker.start({ bossId: "bear", name: "Kalkan", ms: 0 }, 1000);
  tracker.start({ bossId: "wolf", name: "Uluma", ms: 100 }, 1000);
  expect(tracker.get("bear", 1001)).toEqual({ name: "Kalkan", progress: 1 });
  tracker.end("bear");
  expect([progress(1001), tracker.get("wolf", 1050)?.progress]).toEqual([null, 0.5]);
});
