import type { BagSlot, ItemInstance } from "#shared/protocol/items";
import type { Bonus } from "#shared/protocol/words";
import { ITEMS } from "../server/content/items/catalogue";

let made = 0;

/** An instance of an item from the real catalogue. */
export function item(itemId: string, about: Partial<ItemInstance> = {}): ItemInstance {
  const def = ITEMS[itemId];
  if (!def) throw new Error(`No such item: ${itemId}`);
  const rarity = def.slot === "material" ? null : "common";
  return { uid: `item-${++made}`, itemId, qty: 1, plus: 0, rarity, bonuses: [], ...about };
}

const FIVE: Bonus[] = [
  { id: "str", value: 9 },
  { id: "attack_speed", value: 8 },
  { id: "crit_chance", value: 6 },
  { id: "att_vs_monster", value: 12 },
  { id: "max_hp", value: 420 },
];
const TWO = FIVE.slice(0, 2);
const SPECIAL: Bonus[] = [
  { id: "avg_damage", value: 14 },
  { id: "att_vs_boss", value: 10 },
];

export const WORN = {
  weapon: item("sword_l80", {
    rarity: "legendary",
    plus: 8,
    bonuses: FIVE,
    sockets: ["rs_atak_3", "rs_kritik_2", ""],
  }),
  armor: item("armor_l80_n", { plus: 7, bonuses: FIVE, sockets: ["rs_can_2", "x"] }),
  shield: item("shield_l80", { rarity: "rare", plus: 4, bonuses: TWO }),
  helmet: item("helmet_l70", { rarity: "epic", plus: 6, bonuses: TWO }),
  necklace: item("necklace_l80", { rarity: "rare" }),
  earring: item("earring_l60", { rarity: "epic", plus: 3 }),
  bracelet: item("bracelet_l50"),
  shoes: item("boots_l70", { plus: 1 }),
};

export const LOOKS = { costume: item("costume_ejder"), footRing: item("ring_fire"), title: item("title_ejder") };

/** Items of every rarity, with every mark that a slot can show. */
export const BAG: BagSlot[] = [
  item("sword_l90_m", { plus: 5, fails: 9, bonuses: TWO }),
  item("sword_special_l80", { rarity: "epic", plus: 7, bonuses: TWO, special: SPECIAL }),
  item("sword_l90_v", { plus: 4, bonuses: FIVE }),
  item("ring_l80_n", { plus: 1 }),
  item("sword_l90", { rarity: "legendary", plus: 9, bonuses: FIVE }),
  item("armor_l70", { rarity: "epic", plus: 3, bonuses: TWO }),
  item("staff_l60", { rarity: "rare", plus: 2 }),
  item("dagger_l50"),
  item("hp_x", { qty: 200 }),
  item("mp_l", { qty: 84 }),
  item("xp_scroll", { qty: 2, bound: true }),
  item("chest_void_dragon", { qty: 3 }),
  item("u_star", { qty: 14 }),
  item("blessing", { qty: 6 }),
  item("protection", { qty: 3 }),
  item("rs_atak_4", { qty: 5 }),
  item("necklace_l70", { rarity: "epic", plus: 6, locked: true }),
  item("earring_l70", { rarity: "rare" }),
  item("bracelet_l60", { rarity: "rare", plus: 1 }),
  item("boots_l60"),
  item("hood_l40", { rarity: "epic", bound: true, expiresAt: Date.now() + 5 * 3_600_000 }),
  item("egg_ejder"),
  item("pet_food", { qty: 40 }),
  item("pet_weapon_3"),
  item("dragon_scale", { qty: 9 }),
  item("wolf_pelt", { qty: 57 }),
  item("costume_buzul"),
  item("look_hilal"),
  item("season_pass"),
  item("golden_apple", { qty: 7 }),
  null,
  item("book_warrior", { qty: 4 }),
  item("memory_scroll"),
  item("transfer"),
];
