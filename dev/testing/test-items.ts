/** A small catalogue for tests of the code that shows items. */

import { SYSTEMS_DEFAULTS } from "#shared/items/systems";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { StoneDef } from "#shared/protocol/catalogue/systems";
import type { ItemDef, ItemInstance } from "#shared/protocol/items";

const def = (name: string, slot: ItemDef["slot"], about: Partial<ItemDef> = {}): ItemDef => ({
  name,
  slot,
  cls: "any",
  levelReq: 1,
  price: 100,
  model: "",
  ...about,
});

const stone = (item: string, about: Partial<StoneDef>): StoneDef => ({
  item,
  family: "ruh",
  level: 1,
  slots: ["weapon"],
  bonus: "crit_chance",
  value: 4,
  effectName: "Kritik",
  addChance: 60,
  combineChance: 0,
  combineGold: 0,
  ...about,
});

export const TEST_ITEMS: Record<string, ItemDef> = {
  sword: def("Kılıç", "weapon", { cls: "warrior", levelReq: 30, baseAttack: 45 }),
  axe: def("Balta", "weapon", { cls: "warrior", levelReq: 30, baseAttack: 45 }),
  mythic: def("Gökbörü", "weapon", { rareTier: "mitik", rareMap: "Ova", specialBonuses: ["boss"] }),
  charmed: def("Tılsımlı Asa", "weapon", { cls: "mage", specialBonuses: ["boss"] }),
  bracer: def("Kolluk", "shield", { cls: "mage" }),
  ring: def("Yüzük", "ring", { rareTier: "nadir", fixedBonus: { id: "str", value: 2 } }),
  potion: def("İksir", "material", { materialKind: "potion", healHp: 50, healMp: 20, levelReq: 10 }),
  mana: def("Mana İksiri", "material", { materialKind: "potion", healMp: 20 }),
  chest: def("Sandık", "material", {
    materialKind: "chest",
    chest: {
      drops: ["ore", "sword", "gone", "ring"],
      dropRarity: { sword: "epic" },
      rare: ["ring", "mythic", "sword"],
      odds: { ore: "kesin" },
      bossName: "",
      mapName: "Ova",
      goldMin: 50,
      goldMax: 50,
    },
  }),
  ore: def("Cevher", "material", { materialKind: "craft", price: 10 }),
  letter: def("Mektup", "material", { price: 0 }),
  stone: def("Ruh Taşı", "material"),
  egg: def("Yumurta", "material", { materialKind: "pet_egg" }),
  food: def("Yem", "material", { materialKind: "pet_food" }),
  book: def("Risale", "material"),
  boost: def("Tavsiye", "material"),
};

export const TEST_MAP = {
  items: TEST_ITEMS,
  bonuses: [{ id: "str", name: "Güç" }],
  specialBonuses: { boss: "Boss avcısı" },
  upgrade: [1, 2, 3].map((targetLevel) => ({
    targetLevel,
    attackBonusPercent: targetLevel === 3 ? 10 : 2,
    defenseBonusPercent: 2,
  })),
  rules: {
    potionCooldownMs: 1500,
    potionRules: { maxHealPercent: 100, pvpMaxHealPercent: 30, pvpCooldownMs: 2000 },
    sellDivisor: 5,
  },
  systems: {
    config: { ...SYSTEMS_DEFAULTS, socket_level_scaling: 0 },
    stones: { stone: stone("stone", {}) },
    usables: {
      book: { item: "book", use: "skill_book", group: "warrior" },
      boost: { item: "boost", use: "read_boost", group: "" },
    },
    ranks: [
      { name: "M1", itemKind: "book", qty: 1, chance: 90, powerPercent: 5 },
      { name: "M2", itemKind: "book", qty: 2, chance: 40, powerPercent: 10 },
    ],
  },
  skills: { cleave: { name: "Biçme", cls: "warrior", maxLevel: 20 } },
  pets: {
    maxOwned: 6,
    species: { civciv: { name: "Civciv" } },
    levels: Array.from({ length: 40 }, () => ({ attackPct: 1, hpPct: 0, crit: 0.25, xpToNext: 200 })),
    items: { food: { kind: "food", xp: 20 }, egg: { kind: "egg", species: "civciv" } },
  },
} as unknown as MapInfo;

let made = 0;

export function testItem(itemId: string, about: Partial<ItemInstance> = {}): ItemInstance {
  const rarity = TEST_ITEMS[itemId]?.slot === "material" ? null : "common";
  return { uid: `u${++made}`, itemId, qty: 1, plus: 0, rarity, bonuses: [], ...about };
}

export const someBonuses = (count: number) => Array.from({ length: count }, () => ({ id: "attack_speed", value: 1 }));
