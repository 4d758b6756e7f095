import { expect, test } from "vitest";
import type { WheelPrize } from "#shared/protocol/economy/wheel";
import { bigPrizeChance, percentText, prizeItemId, wheelOdds, wheelPityText } from "./wheel-odds";

const prize = (id: string, weight: number, tier: WheelPrize["tier"] = "nadir") => ({ id, weight, tier });

test("odds are shares of all weights", () => {
  const prizes = [prize("a", 1), prize("b", 1), prize("c", 2, "buyuk")];
  expect(wheelOdds(prizes).map(({ percent }) => percent)).toEqual([25, 25, 50]);
  expect(bigPrizeChance(prizes)).toBe(50);
  expect(wheelOdds([prize("a", 0)])).toEqual([{ id: "a", percent: 0 }]);
  expect(bigPrizeChance([])).toBe(0);
});

test("small chances keep four decimals", () => {
  expect(percentText(12.3456789)).toBe("%12,3457");
  expect(percentText(50)).toBe("%50");
});

test("an item for classes is the own class's", () => {
  const cloak = { kind: "class_item", itemId: "x", classItems: { mage: "robe" } } as const;
  expect(prizeItemId(cloak, "mage")).toBe("robe");
  expect(prizeItemId(cloak, "warrior")).toBe("");
  expect(prizeItemId({ kind: "gold", itemId: "x" }, "mage")).toBe("");
});

test("the guarantee tells which spins count", () => {
  const text = wheelPityText({ wheel_pity_spins: 80, wheel_free_counts_pity: 0 });
  expect(text).toMatch(/^Garanti: son büyük ödülden sonraki en geç 80\. çevirişte "Büyük Ödül" kademesinden /);
  expect(text).toMatch(/sıfırlanır\. Günlük ücretsiz çeviriş sayaca dahil değildir/);
  expect(wheelPityText({ wheel_pity_spins: 0, wheel_free_counts_pity: true })).toBe(
    "Büyük ödül için garanti sayacı yoktur.",
  );
});
