import { expect, test } from "vitest";
import { goldCoinCount, goldPileLayout } from "./gold-pile";
import { DROP_HEIGHT, dropHeight, LANDING_SECONDS } from "./loot-curves";

test.each([
  { amount: 99, coins: 9, low: 9 },
  { amount: 100, coins: 26, low: 24 },
  { amount: 1000, coins: 52, low: 24 },
  { amount: 1e6, coins: 72, low: 24 },
])("$amount gold is a pile of $coins coins", ({ amount, coins, low }) => {
  expect(goldCoinCount(amount, false)).toBe(coins);
  expect(goldCoinCount(amount, true)).toBe(low);
  for (const few of [false, true]) {
    const pile = goldPileLayout(amount, "drop1", few);
    expect(pile.coins).toHaveLength(few ? low : coins);
    expect(pile.coins.every(({ x, y, z }) => y > 0 && Math.hypot(x, z) < 0.2)).toBe(true);
    expect(goldPileLayout(amount, "drop1", few)).toEqual(pile);
  }
});

test("a drop falls, bounces twice and lies still", () => {
  expect(dropHeight(0)).toBe(DROP_HEIGHT);
  expect(LANDING_SECONDS).toBeCloseTo(0.7346, 4);
  expect(dropHeight(LANDING_SECONDS)).toBe(0);
  let bounces = 0;
  for (let t = 0.01; t < 1; t += 0.01) {
    expect(dropHeight(t)).toBeGreaterThanOrEqual(0);
    if (dropHeight(t) > dropHeight(t - 0.01) && dropHeight(t) > dropHeight(t + 0.01)) bounces++;
  }
  expect(bounces).toBe(2);
});
