import { expect, test } from "vitest";
import { fireFlicker } from "./campfires";
import { deathShare } from "./death-effects";
import { hitBoost, stoneGlow } from "./stone-mists";

test.each([
  { rule: "two others leave an effect whole", active: 2, mobile: false, low: false, share: 1 },
  { rule: "more make it thinner", active: 5, mobile: false, low: false, share: 0.4 },
  { rule: "never thinner than a third", active: 7, mobile: false, low: false, share: 0.3 },
  { rule: "too many leave it out", active: 8, mobile: false, low: false, share: 0 },
  { rule: "phones have half as many, at half strength", active: 3, mobile: true, low: false, share: 1 / 3 },
  { rule: "low quality is as careful", active: 4, mobile: false, low: true, share: 0 },
])("deaths: $rule", ({ active, mobile, low, share }) => {
  expect(deathShare(active, mobile, low)).toBeCloseTo(share);
});

test("a stone flares when it is hit and fades when it breaks", () => {
  expect([0, 350, 700, -1].map(hitBoost)).toEqual([3, 2, 1, 1]);
  expect(stoneGlow(0, 0, 0, null) - stoneGlow(0, 0, 5000, null)).toBeCloseTo(0.5);
  expect(stoneGlow(0, 0, 0, 0)).toBeGreaterThan(1);
  expect(stoneGlow(0, 0, 0, 2200)).toBe(0);
});

test("fire never goes out and never blinds", () => {
  const levels = Array.from({ length: 5000 }, (_, i) => fireFlicker(i / 60, i % 5));
  expect(Math.min(...levels)).toBeGreaterThan(0.74);
  expect(Math.max(...levels)).toBeLessThan(1.26);
});
