import { expect, test } from "vitest";
import type { ItemInstance } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";
import { TEST_MAP, testItem } from "#testing/test-items";
import { skillRankInfo, skillRankMultipliers } from "./skill-rank-model";

const student = (level: number, rank: number, bag: ItemInstance[] = [], readyAt = 0) =>
  ({
    cls: "warrior",
    skills: { cleave: level },
    inventory: bag,
    sys: { now: 0, ranks: { cleave: rank }, readAt: { cleave: readyAt } },
  }) as unknown as SelfView;
const books = testItem("book", { qty: 3 });

test("a rank sleeps while the skill is not at its last level", () => {
  const self = student(12, 1, [books]);
  expect(skillRankInfo(self, "cleave", TEST_MAP, 0)).toMatchObject({
    name: "M1",
    title: "Usta",
    asleep: true,
    percent: 0,
    next: null,
    blocker: "Önce becerinin bütün puanlarını vermelisin",
  });
  expect(skillRankMultipliers(self, TEST_MAP)).toEqual({});
  expect(skillRankMultipliers(student(20, 1), TEST_MAP)).toEqual({ cleave: 1.05 });
});

test("a boost lifts the wait and raises the chance", () => {
  const info = skillRankInfo(student(20, 1, [books, testItem("boost")], 9000), "cleave", TEST_MAP, 4000);
  expect(info).toMatchObject({
    waitMs: 5000,
    boosts: 1,
    blocker: expect.stringContaining("beklemelisin"),
    blockerBoosted: "",
    next: { name: "M2", needs: "Risale", have: 3, qty: 2, chance: 40, chanceBoosted: 55, percent: 10 },
  });
});

test("the last rank has no next one", () => {
  const info = skillRankInfo(student(20, 2), "cleave", TEST_MAP, 0);
  expect(info).toMatchObject({ next: null, blocker: "Beceri zaten Kusursuz" });
  expect(skillRankInfo(student(20, 2), "constructor", TEST_MAP, 0)).toBeNull();
});
