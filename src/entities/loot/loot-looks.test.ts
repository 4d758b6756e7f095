import { expect, test } from "vitest";
import type { ItemDef } from "#shared/protocol/items";
import { lootFx, lootShape } from "./loot-looks";

const item = (def: Partial<ItemDef>): ItemDef => ({
  name: "",
  slot: "material",
  cls: "any",
  levelReq: 1,
  price: 0,
  model: "",
  ...def,
});

test.each([
  { id: "gone", def: undefined, shape: { kind: "pouch" } },
  { id: "shield", def: item({ slot: "shield", model: "shield_l20" }), shape: { kind: "pouch" } },
  { id: "ring", def: item({ slot: "ring", model: "ring_l30_v" }), shape: { kind: "ring", file: "rings/ring_03.glb" } },
  { id: "odd ring", def: item({ slot: "ring", model: "ring_l31" }), shape: { kind: "necklace" } },
  { id: "rs_can_4", def: item({ model: "rs_can" }), shape: { kind: "rune", glow: 2.4 } },
  { id: "mastery_stone", def: item({ model: "mastery_stone" }), shape: { kind: "rune", glow: 1.65 } },
  { id: "rs_can", def: item({ model: "rs_can" }), shape: { kind: "rune", glow: 0.35 } },
  {
    id: "big mana potion",
    def: item({ materialKind: "potion", model: "potion_l3", healMp: 50 }),
    shape: { kind: "potion", size: 1.08, color: [0.08, 0.28, 0.95] },
  },
  { id: "wolf_fang", def: item({ materialKind: "craft", model: "bone_dust" }), shape: { kind: "pouch" } },
  { id: "constructor", def: item({ materialKind: "craft", model: "constructor" }), shape: { kind: "crystal" } },
])("$id lies there as a $shape.kind", ({ id, def, shape }) => {
  expect(lootShape(id, def)).toMatchObject(shape);
});

test("a drop shines by its tier, whatever its rarity", () => {
  const plain = { rarity: "common", gold: 0, isChest: false, special: false, rareTier: null } as const;
  expect(lootFx(plain).beam).toBeNull();
  expect(lootFx({ ...plain, rarity: "legendary", gold: 5 }).ring).toBeNull();
  expect(lootFx({ ...plain, rarity: "legendary", isChest: true }).sparkle).toBe(16);
  expect(lootFx({ ...plain, rareTier: "mitik" }).sparkle).toBe(48);
});
