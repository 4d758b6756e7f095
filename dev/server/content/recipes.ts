import type { RecipeDef } from "../../../src/shared/protocol/catalogue/recipes";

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
  ["ring_nature", "Görünüş", "ring_nature", 1, { healing_herb: 40, wolf_pelt: 30, silver_ore: 10 }, 8_000, 60, 20],
  ["frame_gold", "Görünüş", "frame_gold", 1, { gold_ore: 30, ghost_essence: 10 }, 20_000, 60, 40],
  ["frost_staff", "Yadigâr", "staff_l60_n", 1, { frost_core: 30, yeti_fur: 20, u_star: 3 }, 30_000, 50, 55, true],
  ["dragon_cloak", "Yadigâr", "cloak_l80_n", 1, { dragon_scale: 10, ember_core: 30, u_star: 5 }, 60_000, 50, 75, true],
];

export const RECIPES: RecipeDef[] = ROWS.map(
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
