import type { ItemDef } from "#shared/protocol/items";

const SIZES = [
  { size: "s", level: 1, word: "Küçük", hp: 90, mp: 60, price: 12 },
  { size: "m", level: 10, word: "Orta", hp: 320, mp: 160, price: 75 },
  { size: "l", level: 35, word: "Büyük", hp: 900, mp: 380, price: 160 },
  { size: "x", level: 60, word: "Ulu", hp: 2_200, mp: 800, price: 320 },
];

export const POTIONS: Record<string, ItemDef> = {};

for (const { size, level, word, hp, mp, price } of SIZES) {
  const common = {
    slot: "material",
    materialKind: "potion",
    cls: "any",
    levelReq: level,
    price,
    stackable: true,
  } as const;
  POTIONS[`hp_${size}`] = { ...common, name: `${word} Can İksiri`, model: `hp_${size}`, healHp: hp };
  POTIONS[`mp_${size}`] = { ...common, name: `${word} Mana İksiri`, model: `mp_${size}`, healMp: mp };
}
