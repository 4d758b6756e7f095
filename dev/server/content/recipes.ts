import { COSMETIC_SHOP_CATEGORY_LABELS } from "#shared/character/cosmetics";
import type { RecipeDef } from "#shared/protocol/catalogue/recipes";
import type { ShopCategory } from "#shared/protocol/catalogue/shop";
import { PREMIUM_SHOP } from "./shop";

type Row = [
  id: string,
  group: string,
  result: string,
  qty: number,
  materials: Record<string, number>,
  gold: number,
  chance: number,
  level: number,
  bossOnly?: true,
];

const ROWS: Row[] = [
  ["hp_s", "Şifa", "hp_s", 5, { healing_herb: 3 }, 20, 100, 1],
  ["hp_m", "Şifa", "hp_m", 5, { healing_herb: 6, wolf_fang: 2 }, 80, 100, 15],
  ["hp_l", "Şifa", "hp_l", 5, { healing_herb: 10, scorpion_venom: 2 }, 260, 95, 35],
  ["tonic_wolf", "Şifa", "tonic_wolf", 1, { wolf_fang: 8, healing_herb: 4 }, 120, 90, 5],
  ["u_iron", "Demirci işi", "u_iron", 1, { iron_ore: 4 }, 40, 100, 1],
  ["u_steel", "Demirci işi", "u_steel", 1, { iron_ore: 6, silver_ore: 3 }, 180, 90, 20],
  ["u_star", "Demirci işi", "u_star", 1, { silver_ore: 6, gold_ore: 4, frost_core: 2 }, 900, 75, 45],
  ["blessing", "Demirci işi", "blessing", 1, { ghost_essence: 3, silver_ore: 2 }, 500, 80, 25],
  ["protection", "Demirci işi", "protection", 1, { ghost_essence: 4, gold_ore: 2 }, 800, 70, 30],
  ["s_wheel_ticket", "Eğlence", "s_wheel_ticket", 1, { wolf_pelt: 10, bear_claw: 4 }, 300, 100, 5],
  ["season_pass", "Eğlence", "season_pass", 1, { wolf_pelt: 60, silver_ore: 25, ghost_essence: 10 }, 15_000, 70, 15],
  ["ring_nature", "Görünüş", "ring_nature", 1, { healing_herb: 40, wolf_pelt: 30, silver_ore: 10 }, 8_000, 60, 20],
  ["frame_gold", "Görünüş", "frame_gold", 1, { gold_ore: 30, ghost_essence: 10 }, 20_000, 60, 40],
  ["frost_staff", "Yadigâr", "staff_l60_n", 1, { frost_core: 30, yeti_fur: 20, u_star: 3 }, 30_000, 50, 55, true],
  ["dragon_cloak", "Yadigâr", "cloak_l80_n", 1, { dragon_scale: 10, ember_core: 30, u_star: 5 }, 60_000, 50, 75, true],
];

/** Materials for looks, by their shelf in the shop. */
const LOOK_MATERIALS: Record<ShopCategory, [string, string]> = {
  halka: ["ghost_essence", "silver_ore"],
  silah_parlamasi: ["scorpion_venom", "silver_ore"],
  zirh_parlamasi: ["spider_silk", "silver_ore"],
  skill: ["ghost_essence", "gold_ore"],
  isim: ["cursed_bone", "gold_ore"],
  unvan: ["bear_claw", "silver_ore"],
  diger: ["wolf_pelt", "gold_ore"],
};

/** Whatever the shop sells for Ejder Parası can be made by hand, too. */
const LOOKS = PREMIUM_SHOP.flatMap(({ itemId, category = "diger", price }): Row[] => {
  if (!itemId || ROWS.some(([, , result]) => result === itemId)) return [];
  const [many, few] = LOOK_MATERIALS[category];
  const materials = { [many]: Math.ceil(price / 40), [few]: Math.ceil(price / 100) };
  return [[itemId, COSMETIC_SHOP_CATEGORY_LABELS[category], itemId, 1, materials, price * 12, 70, 20]];
});

export const RECIPES: RecipeDef[] = [...ROWS, ...LOOKS].map(
  ([id, group, resultItem, resultQty, materials, gold, chance, levelReq, bossOnly]) => ({
    id,
    group,
    resultItem,
    resultQty,
    materials: Object.entries(materials).map(([itemId, qty]) => ({ itemId, qty })),
    gold,
    chance,
    levelReq,
    bossOnly,
  }),
);
