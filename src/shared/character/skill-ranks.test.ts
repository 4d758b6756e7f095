import { expect, test } from "vitest";
import { DEFAULT_SYSTEMS } from "#shared/items/systems";
import type { SkillRankStep, SystemsConfig } from "#shared/protocol/catalogue/systems";
import { rankMultiplier, rankName, rankTitle, type SkillRankAttempt, skillRank, skillRankRefusal } from "./skill-ranks";

const names = [...Array.from({ length: 10 }, (_, i) => `M${i + 1}`), "G1", "P"];
const ranks = names.map(
  (name, i): SkillRankStep => ({
    name,
    itemKind: i < 10 ? "book" : "stone",
    qty: 2,
    chance: 50,
    powerPercent: 2 * (i + 1),
  }),
);
const systems: SystemsConfig = { ...DEFAULT_SYSTEMS, ranks };

test.each([
  [0, "", ""],
  [10, "M10", "Usta"],
  [11, "G1", "Büyük Usta"],
  [99, "P", "Kusursuz"],
])("rank %d is %j, %j", (rank, name, title) => {
  expect(rankName(ranks, rank)).toBe(name);
  expect(rankTitle(name)).toBe(title);
});

test("a rank counts half against players", () => {
  expect(rankMultiplier(systems, 10)).toBe(1.2);
  expect(rankMultiplier(systems, 10, true)).toBe(1.1);
  expect(rankMultiplier(systems, 0)).toBe(1);
});

test("a rank sleeps until the skill is at its last level again", () => {
  const skill = { id: "mage_fire", maxLevel: 20 };
  expect(skillRank(skill, 19, { mage_fire: 5 })).toBe(0);
  expect(skillRank(skill, 20, { mage_fire: 5 })).toBe(5);
  expect(skillRank({ ...skill, id: "constructor" }, 20, {})).toBe(0);
});

const attempt: SkillRankAttempt = {
  cls: "mage",
  level: 20,
  rank: 0,
  boost: false,
  boosts: 0,
  readyAt: 100,
  now: 100,
  books: 2,
  stones: 0,
};

test.each([
  { rule: "the wait ends at its time", change: {}, refusal: "" },
  { rule: "not before", change: { now: 99 }, refusal: "cooldown" },
  { rule: "a boost lifts the wait", change: { now: 99, boost: true, boosts: 1 }, refusal: "" },
  { rule: "a boost must be there", change: { now: 99, boost: true }, refusal: "boost" },
  { rule: "each class learns its own", change: { cls: "warrior", level: 1 }, refusal: "class" },
  { rule: "points come first", change: { level: 19, rank: 12 }, refusal: "not_max" },
  { rule: "nothing is above the top", change: { rank: 12, now: 0 }, refusal: "top" },
  { rule: "books do not help where stones are asked", change: { rank: 10, books: 9 }, refusal: "items" },
])("$rule", ({ change, refusal }) => {
  expect(skillRankRefusal(systems, { class: "mage", maxLevel: 20 }, { ...attempt, ...change })).toBe(refusal);
});
