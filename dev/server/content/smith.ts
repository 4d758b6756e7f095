import type { UpgradeStep } from "#shared/protocol/items";

export const UPGRADE: UpgradeStep[] = [
  [100, "u_iron", 1, 100, 4],
  [95, "u_iron", 1, 200, 8],
  [88, "u_iron", 2, 350, 13],
  [78, "u_steel", 1, 600, 19],
  [68, "u_steel", 1, 1_000, 26],
  [56, "u_steel", 2, 1_700, 34],
  [45, "u_star", 1, 2_900, 44],
  [34, "u_star", 1, 4_800, 56],
  [24, "u_star", 2, 8_000, 70],
].map(([chance, materialItem, materialQty, gold, percent], index) => ({
  targetLevel: index + 1,
  chance: chance as number,
  mitikChance: Math.round((chance as number) * 0.8),
  materialItem: materialItem as string,
  materialQty: materialQty as number,
  gold: gold as number,
  attackBonusPercent: percent as number,
  defenseBonusPercent: percent as number,
}));

export const ENCHANT_ADD = [100, 80, 60, 40, 20];

export interface EnchantRange {
  id: string;
  name: string;
  /** What the smith may draw; bonuses without a range come from elsewhere. */
  range?: [min: number, max: number];
}

export const BONUSES: EnchantRange[] = [
  { id: "str", name: "Güç", range: [2, 12] },
  { id: "dex", name: "Çeviklik", range: [2, 12] },
  { id: "vit", name: "Dayanıklılık", range: [2, 12] },
  { id: "int", name: "Zeka", range: [2, 12] },
  { id: "max_hp", name: "Maksimum can", range: [50, 600] },
  { id: "hp_regen", name: "Can yenileme", range: [1, 15] },
  { id: "mp_regen", name: "Mana yenileme", range: [1, 8] },
  { id: "attack_speed", name: "Saldırı hızı", range: [2, 10] },
  { id: "move_speed", name: "Hareket hızı", range: [2, 8] },
  { id: "crit_chance", name: "Kritik şansı", range: [1, 8] },
  { id: "pierce_chance", name: "Delici vuruş şansı", range: [1, 8] },
  { id: "block_chance", name: "Blok şansı", range: [2, 12] },
  { id: "att_vs_monster", name: "Canavarlara karşı güç", range: [3, 15] },
  { id: "att_vs_warrior", name: "Savaşçılara karşı güç", range: [3, 12] },
  { id: "att_vs_assassin", name: "Suikastçılara karşı güç", range: [3, 12] },
  { id: "att_vs_mage", name: "Büyücülere karşı güç", range: [3, 12] },
  { id: "res_vs_warrior", name: "Savaşçılara karşı direnç", range: [3, 12] },
  { id: "res_vs_assassin", name: "Suikastçılara karşı direnç", range: [3, 12] },
  { id: "res_vs_mage", name: "Büyücülere karşı direnç", range: [3, 12] },
  { id: "xp_bonus", name: "Tecrübe kazancı", range: [2, 10] },
  { id: "gold_bonus", name: "Altın kazancı", range: [2, 15] },
  { id: "drop_bonus", name: "Eşya düşürme şansı", range: [2, 10] },
  { id: "flat_attack", name: "Saldırı" },
  { id: "flat_defense", name: "Savunma" },
  { id: "attack_power", name: "Saldırı gücü" },
  { id: "defense_power", name: "Savunma gücü" },
  { id: "att_vs_boss", name: "Boss'lara karşı güç" },
  { id: "avg_damage", name: "Ortalama hasar" },
  { id: "aoe_damage", name: "Alan hasarı" },
];

export const SPECIAL_BONUS_NAMES: Record<string, string> = {
  avg_damage: "Tılsım: ortalama hasar",
  att_vs_boss: "Tılsım: boss avcısı",
  att_vs_monster: "Tılsım: canavar avcısı",
  aoe_damage: "Tılsım: alan hasarı",
};
