import { expect, test } from "vitest";
import { deathFxStyle, deathPlan, stoneMistColor } from "./death-style";

test.each([
  { clip: 3000, boss: true, plan: { dissolveAt: 3000, goneAt: 4840 } },
  { clip: 0, boss: false, plan: { dissolveAt: 1150, goneAt: 2300 } },
  { clip: 1500, boss: false, plan: { dissolveAt: 1750, goneAt: 2900 } },
])("a clip of $clip ms, boss $boss", ({ clip, boss, plan }) => {
  expect(deathPlan(clip, boss)).toEqual(plan);
});

test.each([
  [" Buz ", "fire_dragon", "buz"],
  ["constructor", "fire_dragon", "kor"],
  [undefined, "sand_fire_lizard", "kor"],
  [undefined, "ghost_priest", "golge"],
  [undefined, "valley_ghost", "ruh"],
  [undefined, "wolf", "toz"],
] as const)("own style %s, model %s: %s", (own, model, style) => {
  expect(deathFxStyle(own, model)).toBe(style);
});

test("a stone's mist has its own colour, or a bright one of its look", () => {
  expect(stoneMistColor(" ff8000", [1, 1, 1])).toEqual([1, 128 / 255, 0]);
  const [r, g, b] = stoneMistColor("red", [0.1, 0.05, 0]);
  expect([r, g, b]).toEqual([0.9 * 0.85 + 0.15, expect.closeTo(0.45 * 0.85 + 0.15), 0.15]);
});
