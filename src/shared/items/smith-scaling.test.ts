import { expect, test } from "vitest";
import { exceedsEnchantGap, scaledUpgradeGold } from "./smith-scaling";

const scaling = { minFactor: 0.5, refLevel: 30, exponent: 2 };

test.each([
  { rule: "the price grows with the level", gold: 1000, level: 30, price: 1500 },
  { rule: "and is given in tens", gold: 333, level: 30, price: 500 },
  { rule: "of at least one", gold: 1, level: 1, price: 10 },
  { rule: "a missing reference asks no endless price", gold: 1000, level: 2, change: { refLevel: 0 }, price: 4500 },
])("$rule", ({ gold, level, change, price }) => {
  expect(scaledUpgradeGold(gold, level, { ...scaling, ...change })).toBe(price);
});

test("without scaling the price stays", () => {
  expect(scaledUpgradeGold(333, 30)).toBe(333);
});

test("enchantments climb as far as the gap", () => {
  expect(exceedsEnchantGap(10, 15, 5)).toBe(false);
  expect(exceedsEnchantGap(10, 16, 5)).toBe(true);
});
