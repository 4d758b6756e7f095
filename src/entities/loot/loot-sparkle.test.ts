import { expect, test } from "vitest";
import { LootPoints } from "./loot-sparkle";

test("the newest rare drops take turns", () => {
  const points = new LootPoints();
  expect(points.nextPoint()).toBeNull();
  expect(points.add("plain", 0, 0, "common")).toBe(false);
  for (let i = 0; i < 32; i++) points.add(`drop${i}`, i, 0, "rare");
  points.add("drop0", 5, 5, "rare");
  points.add("last", 7, 7, "epic");
  expect(points.count).toBe(32);
  expect(points.has("drop1")).toBe(false);
  expect(points.has("drop0")).toBe(true);

  const seen = Array.from({ length: 32 }, () => points.nextPoint()?.id);
  expect(new Set(seen).size).toBe(32);
  for (const id of seen) points.remove(id!);
  expect(points.nextPoint()).toBeNull();
});
