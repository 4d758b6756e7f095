import type { ClassDef, PowerData } from "#shared/protocol/catalogue/classes";
import type { ClassId } from "#shared/protocol/words";

export const POWER_DATA: PowerData = {
  classes: {
    warrior: {
      startStr: 12,
      startDex: 6,
      startVit: 12,
      startInt: 4,
      baseHp: 160,
      hpPerLevel: 24,
      hpPerVit: 9,
      baseMp: 60,
      mpPerInt: 8,
      atkPerStr: 1.1,
      atkPerDex: 0.25,
      baseCrit: 4,
      critPerDex: 0.04,
      moveSpeed: 6,
      attackIntervalMs: 850,
    },
    assassin: {
      startStr: 8,
      startDex: 14,
      startVit: 8,
      startInt: 4,
      baseHp: 130,
      hpPerLevel: 21,
      hpPerVit: 7,
      baseMp: 60,
      mpPerInt: 8,
      atkPerStr: 0.45,
      atkPerDex: 0.95,
      baseCrit: 12,
      critPerDex: 0.08,
      moveSpeed: 6.4,
      attackIntervalMs: 720,
    },
    mage: {
      startStr: 4,
      startDex: 6,
      startVit: 8,
      startInt: 16,
      baseHp: 115,
      hpPerLevel: 15,
      hpPerVit: 6,
      baseMp: 110,
      mpPerInt: 10,
      atkPerStr: 0.1,
      atkPerDex: 0.1,
      atkPerInt: 1,
      baseCrit: 6,
      critPerDex: 0.03,
      critPerInt: 0.04,
      moveSpeed: 5.9,
      attackIntervalMs: 900,
      boltSpeed: 22,
    },
  },
  critMultiplier: 1.8,
  defenseFactor: 1,
  bonusScale: { bonus_level_scale_min: 0.3, bonus_level_scale_full_level: 60 },
};

export const CLASSES: Record<ClassId, Required<ClassDef>> = {
  warrior: { attackIntervalMs: POWER_DATA.classes.warrior.attackIntervalMs, attackRange: 2.4 },
  assassin: { attackIntervalMs: POWER_DATA.classes.assassin.attackIntervalMs, attackRange: 2.2 },
  mage: { attackIntervalMs: POWER_DATA.classes.mage.attackIntervalMs, attackRange: 11 },
};

export const HIGHEST_LEVEL = 99;

/** Experience that the level takes; 0 at the highest. */
export function xpToNext(level: number): number {
  return level >= HIGHEST_LEVEL ? 0 : Math.round(160 * level ** 1.6);
}
