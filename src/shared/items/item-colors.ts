/**
 * Colours and words of an item's worth. A drop on the ground, its label, its slot and its tooltip
 * must agree, so all of them ask here.
 */

import type { ItemDef } from "#shared/protocol/items";
import type { RareTier, Rarity } from "#shared/protocol/words";

export const RARITY_COLORS: Record<Rarity, string> = {
  common: "#f2f2f2",
  rare: "#4a8cff",
  epic: "#b05cff",
  legendary: "#ff9a1f",
};

export const RARITY_LABELS: Record<Rarity, string> = {
  common: "Sıradan",
  rare: "Nadir",
  epic: "Destansı",
  legendary: "Efsanevi",
};

export const RARE_TIER_COLORS: Record<RareTier, string> = {
  nadir: "#2fd9c8",
  cok_nadir: "#ff5fd2",
  mitik: "#5dffa8",
};

export const RARE_TIER_LABELS: Record<RareTier, string> = {
  nadir: "Nadir",
  cok_nadir: "Çok Nadir",
  mitik: "Mistik",
};

export const CHEST_COLOR = "#ffcf4a";
/** Items with special bonuses. */
export const SPECIAL_COLOR = "#ff3b5c";
export const GOLD_COLOR = "#ffd23a";
/** Materials, and items that the catalogue lacks. */
export const PLAIN_ITEM_COLOR = "#eadfc4";

export function rarityColor(
  rarity: Rarity | (string & {}) | null | undefined,
  chest = false,
  special = false,
  rareTier: RareTier | null = null,
): string {
  if (chest) return CHEST_COLOR;
  if (rareTier) return RARE_TIER_COLORS[rareTier];
  if (special) return SPECIAL_COLOR;
  return rarity && Object.hasOwn(RARITY_COLORS, rarity) ? RARITY_COLORS[rarity as Rarity] : RARITY_COLORS.common;
}

export function rareTierOf(def: Pick<ItemDef, "rareTier"> | null | undefined): RareTier | null {
  const tier = def?.rareTier;
  return tier && Object.hasOwn(RARE_TIER_COLORS, tier) ? tier : null;
}

export function hasSpecialBonuses(def: Pick<ItemDef, "specialBonuses"> | null | undefined): boolean {
  return (def?.specialBonuses?.length ?? 0) > 0;
}

/** "#rrggbb" as shares of 1. */
export function hexToRgb(hex: string): [r: number, g: number, b: number] {
  const value = Number.parseInt(hex.slice(1), 16);
  return [(value >> 16) / 255, ((value >> 8) & 255) / 255, (value & 255) / 255];
}

const SPECIAL_RGB = hexToRgb(SPECIAL_COLOR);

/** The glow of a special weapon, which breathes 0.8 times a second. `out` may be an engine colour. */
export function specialPulseColor(plus: number, seconds: number, out: { r: number; g: number; b: number }): void {
  const strength = (plus >= 7 ? 1.35 : 1) * (0.95 + 0.4 * Math.sin(2 * Math.PI * 0.8 * seconds));
  out.r = SPECIAL_RGB[0] * strength;
  out.g = SPECIAL_RGB[1] * strength;
  out.b = SPECIAL_RGB[2] * strength;
}
