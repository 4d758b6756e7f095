import { expect, test } from "vitest";
import type { ChestItem } from "#shared/protocol/results";
import { TEST_ITEMS } from "#testing/test-items";
import { chestReveal } from "./chest-reveal";

const find = (itemId: string, about: Partial<ChestItem> = {}): ChestItem => ({
  itemId,
  rarity: null,
  rareTier: null,
  special: false,
  ...about,
});

test.each([
  { finds: "materials", items: [find("ore")], color: "gold", text: "" },
  { finds: "an epic piece", items: [find("ore"), find("axe", { rarity: "epic" })], color: "epic", text: "" },
  {
    finds: "the rarest of all beside a charmed one",
    items: [find("charmed", { special: true }), find("mythic", { rareTier: "mitik" })],
    color: "mitik",
    text: "MİSTİK eşya: Gökbörü!",
  },
  {
    finds: "a charmed piece beside a merely rare one",
    items: [find("ring", { rareTier: "nadir" }), find("charmed", { special: true })],
    color: "special",
    text: "Özel silah: Tılsımlı Asa!",
  },
  { finds: "nothing", items: undefined, color: "gold", text: "" },
])("a chest with $finds", ({ items, color, text: specialText }) => {
  expect(chestReveal({ items }, TEST_ITEMS)).toMatchObject({ color, specialText });
});
