import { expect, test } from "vitest";
import { type AccentedHit, impactColor, shouldShowHitFx } from "./hit-accent";

const hit: AccentedHit = {
  low: false,
  own: false,
  dist: 10,
  attacker: "warrior",
  crit: false,
  skill: false,
  running: 0,
};

test.each([
  { rule: "others' hits are drawn near by", change: { dist: 35 }, shown: true },
  { rule: "but not far away", change: { dist: 36 }, shown: false },
  { rule: "own ones also there", change: { own: true, dist: 60 }, shown: true },
  { rule: "fourteen are enough", change: { running: 14 }, shown: false },
  { rule: "own ones come on top", change: { own: true, running: 14 }, shown: true },
  { rule: "low quality leaves out those of others", change: { low: true }, shown: false },
  { rule: "and a monster's plain hit", change: { low: true, own: true, attacker: "monster" }, shown: false },
  { rule: "not its critical one", change: { low: true, own: true, attacker: "monster", crit: true }, shown: true },
  { rule: "a monster's skill has none", change: { own: true, attacker: "monster", skill: true }, shown: false },
] as const)("$rule", ({ change, shown }) => {
  expect(shouldShowHitFx({ ...hit, ...change })).toBe(shown);
});

test("a skin goes before the skill, the skill before the class", () => {
  expect(impactColor("mage_fire", "mage", [0, 1, 0])).toEqual([0, 1, 0]);
  expect(impactColor("mage_fire", "mage", null)).toEqual([1, 0.45, 0.1]);
  expect(impactColor("toString", "assassin", null)).toEqual([0.62, 0.3, 1]);
});
