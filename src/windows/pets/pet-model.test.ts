import { expect, test } from "vitest";
import type { OwnPet } from "#shared/protocol/catalogue/pets";
import type { SelfView } from "#shared/protocol/self-view";
import { TEST_MAP, testItem } from "#testing/test-items";
import { cheapestPetFood, petListModel } from "./pet-model";

const pet = (uid: string, about: Partial<OwnPet> = {}): OwnPet => ({
  uid,
  species: "civciv",
  name: uid,
  level: 3,
  xp: 50,
  gear: {},
  ...about,
});
const owner = (active: string | null, ...list: OwnPet[]) =>
  ({ pets: { active, list }, inventory: [] }) as unknown as SelfView;

test("the summoned pet stands first and is shown until another one is chosen", () => {
  const self = owner("b", pet("a"), pet("b"), pet("c"));
  const { rows, card, count } = petListModel(TEST_MAP, self, null, 0);
  expect(rows.map(({ uid }) => uid)).toEqual(["b", "a", "c"]);
  expect([card?.uid, count]).toEqual(["b", "3/6"]);
  expect(card).toMatchObject({ xpFraction: 0.25, xpText: "50 / 200 tecrübe", bonusText: "Saldırı +%1 · Kritik +0,25" });
  expect(petListModel(TEST_MAP, self, "c", 0).card?.uid).toBe("c");
});

test("a pet at the last level has learnt everything", () => {
  const { card } = petListModel(TEST_MAP, owner(null, pet("a", { level: 30 })), null, 0);
  expect(card).toMatchObject({ levelText: "Sv. 30 / 30", xpFraction: 1, xpText: "En yüksek seviye" });
});

test("free food is eaten before a gift", () => {
  const free = testItem("food");
  expect(cheapestPetFood(TEST_MAP, [null, testItem("food", { bound: true }), free, testItem("ore")])).toBe(free);
  expect(cheapestPetFood(TEST_MAP, [testItem("ore")])).toBeNull();
});
