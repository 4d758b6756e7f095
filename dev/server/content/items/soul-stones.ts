import type { StoneDef, StoneFamily } from "#shared/protocol/catalogue/systems";
import type { ItemDef } from "#shared/protocol/items";

interface Kind {
  family: StoneFamily;
  name: string;
  slot: "weapon" | "armor";
  bonus: string;
  effectName: string;
  /** Bonus for each level of the stone. */
  value: number;
}

const KINDS: Record<string, Kind> = {
  rs_atak: {
    family: "kor",
    name: "Kor Taşı",
    slot: "weapon",
    bonus: "attack_power",
    effectName: "Saldırı gücü",
    value: 3,
  },
  rs_kritik: {
    family: "buz",
    name: "Buz Taşı",
    slot: "weapon",
    bonus: "crit_chance",
    effectName: "Kritik şansı",
    value: 2,
  },
  rs_delici: {
    family: "golge",
    name: "Gölge Taşı",
    slot: "weapon",
    bonus: "pierce_chance",
    effectName: "Delici vuruş",
    value: 2,
  },
  rs_savunma: {
    family: "toz",
    name: "Toz Taşı",
    slot: "armor",
    bonus: "defense_power",
    effectName: "Savunma",
    value: 4,
  },
  rs_can: { family: "ruh", name: "Can Taşı", slot: "armor", bonus: "max_hp", effectName: "Can", value: 90 },
  rs_blok: {
    family: "kum",
    name: "Kum Taşı",
    slot: "armor",
    bonus: "block_chance",
    effectName: "Blok şansı",
    value: 2,
  },
};

const LEVELS = ["I", "II", "III", "IV"];

export const SOUL_STONES: Record<string, StoneDef> = {};
export const SOUL_STONE_ITEMS: Record<string, ItemDef> = {};

for (const [model, kind] of Object.entries(KINDS)) {
  LEVELS.forEach((numeral, index) => {
    const level = index + 1;
    const item = `${model}_${level}`;
    SOUL_STONES[item] = {
      item,
      family: kind.family,
      level,
      slots: [kind.slot],
      bonus: kind.bonus,
      value: kind.value * level,
      effectName: kind.effectName,
      addChance: 80 - index * 15,
      combineChance: level === LEVELS.length ? 0 : 70 - index * 15,
      combineGold: 400 * level ** 2,
    };
    SOUL_STONE_ITEMS[item] = {
      name: `${kind.name} ${numeral}`,
      slot: "material",
      materialKind: "none",
      cls: "any",
      levelReq: 1,
      price: 150 * 3 ** index,
      model,
      stackable: true,
    };
  });
}
