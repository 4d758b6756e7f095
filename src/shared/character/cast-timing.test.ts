import { describe, expect, test } from "vitest";
import { attackHitDelayMs, attackInterval, defaultCastMs, skillCastMs, skillHitDelayMs } from "./cast-timing";

test.each([
  ["warrior_cleave", 2783],
  ["an unknown skill", 1275],
  ["constructor", 1275],
])("%s takes %d ms by its clip", (skillId, ms) => {
  expect(defaultCastMs(skillId)).toBe(ms);
});

describe("a cast changes evenly with the skill's level", () => {
  const skill = { id: "mage_fire", castMs: 1000, castMsMax: 600, maxLevel: 11 };
  test.each([
    [1, 1000],
    [6, 800],
    [11, 600],
    [14, 600],
    [0, 1000],
  ])("level %d: %d ms", (level, ms) => {
    expect(skillCastMs(skill, level)).toBe(ms);
  });

  test("without times of its own it lasts as long as its clip", () => {
    expect(skillCastMs({ id: "warrior_cleave", castMs: 0, maxLevel: 1 }, 1)).toBe(2783);
  });
});

test.each([
  ["mage_ice", 1000, 650],
  ["mage_ice", null, 980],
  ["warrior_cleave", undefined, 1809],
  ["mage_fire", 0, 765],
  ["warrior_quake", 1200, 840],
])("%s cast in %s ms hits after %d ms", (skillId, castMs, delay) => {
  expect(skillHitDelayMs(skillId, castMs)).toBe(delay);
});

test.each([
  [50, undefined, 466.67],
  [150, 100, 350],
  [-20, 100, 700],
  [50, -5, 700],
  [null, 100, 700],
])("speed %s %% with a cap of %s %% gives an interval of %d ms", (speed, cap, interval) => {
  expect(attackInterval(700, speed, cap)).toBeCloseTo(interval, 2);
});

test("slow weapons hit no later than their clip", () => {
  expect(attackHitDelayMs(700)).toBe(455);
  expect(attackHitDelayMs(2000)).toBe(791);
  expect(attackHitDelayMs(Number.POSITIVE_INFINITY)).toBe(791);
});
