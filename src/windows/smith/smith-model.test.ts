import { expect, test } from "vitest";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import { TEST_ITEMS, TEST_MAP, testItem } from "#testing/test-items";
import { upgradeInfo } from "./smith-model";

const map = {
  ...TEST_MAP,
  items: { ...TEST_ITEMS, bless: { ...TEST_ITEMS.ore, materialKind: "blessing" } },
  rules: { ...TEST_MAP.rules, blessingBonusPercent: 20, downgradeFrom: 2, mitikLives: 3 },
  upgrade: [90, 60, 30].map((chance, index) => ({
    targetLevel: index + 1,
    chance,
    mitikChance: chance / 2,
    materialItem: "ore",
    materialQty: 2,
    gold: 100,
  })),
} as unknown as MapInfo;
const bag = [testItem("ore", { qty: 2 }), testItem("bless", { qty: 4 })];

test.each([
  {
    rule: "a blessing never makes it surer than sure",
    item: testItem("sword"),
    info: { chance: 90, chanceWithBlessing: 100 },
  },
  { rule: "a high level can be lost", item: testItem("sword", { plus: 2 }), info: { next: 3, downgradeOnFail: true } },
  {
    rule: "a mythic item counts its lives and takes no blessing",
    item: testItem("mythic", { fails: 2 }),
    info: { chance: 45, chanceWithBlessing: 45, mitik: { lives: 3, left: 1, last: true } },
  },
  {
    rule: "the top level is the end",
    item: testItem("sword", { plus: 3 }),
    info: { next: 3, gold: 0, maxed: true, downgradeOnFail: false, blocker: "Eşya zaten en yüksek seviyede" },
  },
  {
    rule: "materials stay as they are",
    item: testItem("ore"),
    info: { maxed: false, blocker: "Bu eşya geliştirilemez" },
  },
])("$rule", ({ item, info }) => {
  expect(upgradeInfo(item, map, bag, 100)).toMatchObject(info);
});

test("what is missing is named, materials before gold", () => {
  expect(upgradeInfo(testItem("sword"), map, bag, 100).blocker).toBeNull();
  expect(upgradeInfo(testItem("sword"), map, bag, 99).blocker).toBe("Yeterli altının yok");
  expect(upgradeInfo(testItem("sword"), map, [], 0).blocker).toBe("Yeterli malzemen yok");
});
