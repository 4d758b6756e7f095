import { expect, test } from "vitest";
import type { PetCatalogue } from "#shared/protocol/catalogue/pets";
import { petBonus, petXpToNext } from "./pets";

const pets: Pick<PetCatalogue, "levels" | "items"> = {
  levels: Array.from({ length: 30 }, (_, i) => ({ attackPct: i + 1, hpPct: 1, crit: 0, xpToNext: 100 * (i + 1) })),
  items: { claw: { kind: "weapon", attackPct: 5 }, collar: { kind: "armor", hpPct: 7, crit: 1 } },
};

test("a pet above the table has its last row, and gear counts in its own slot only", () => {
  const gear = { weapon: { itemId: "claw" }, armor: { itemId: "claw" }, helmet: null };
  expect(petBonus(pets, { level: 40, gear })).toEqual({ attackPct: 35, hpPct: 1, crit: 0 });
  expect(petBonus(pets, { level: 1, gear: { armor: { itemId: "collar" } } })).toEqual({
    attackPct: 1,
    hpPct: 8,
    crit: 1,
  });
  expect(petBonus(pets, null)).toEqual({ attackPct: 0, hpPct: 0, crit: 0 });
});

test("there is nothing to learn at the top", () => {
  expect(petXpToNext(pets, 29)).toBe(2900);
  expect(petXpToNext(pets, 30)).toBe(0);
});
