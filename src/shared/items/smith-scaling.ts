/** How an item's level limits the transfer of enchantments and raises the price of upgrades. */

import type { MapRules } from "#shared/protocol/catalogue/map-rules";

/** Enchantments can climb only so many levels to another item. */
export function exceedsEnchantGap(source: number, target: number, gap: number): boolean {
  return target > source + gap;
}

export function enchantGapText(source: number, target: number, gap: number): string {
  return `Efsunlar en fazla ${gap} seviye yukarı aktarılabilir (kaynak Sv.${source}, hedef Sv.${target})`;
}

/**
 * Price of an upgrade, rounded to tens. A reference level of 0 or less counts as 1, else the price would be infinite.
 */
export function scaledUpgradeGold(gold: number, itemLevel: number, settings?: MapRules["upgradeGold"]): number {
  if (!settings) return gold;
  const { minFactor, refLevel, exponent } = settings;
  const factor = minFactor + (Math.max(1, itemLevel) / (refLevel > 0 ? refLevel : 1)) ** exponent;
  return Math.max(10, Math.round((gold * factor) / 10) * 10);
}
