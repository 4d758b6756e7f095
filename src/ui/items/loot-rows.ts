/** What a chest or a monster may drop. */

import { DROP_CHANCE_LABELS } from "#shared/items/drop-chances";
import {
  hasSpecialBonuses,
  PLAIN_ITEM_COLOR,
  RARE_TIER_LABELS,
  rareTierOf,
  rarityColor,
} from "#shared/items/item-colors";
import { RARE_TIER_ORDER } from "#shared/items/rarity-order";
import { formatCount, goldAmountText } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { ItemDef } from "#shared/protocol/items";
import type { RareTier, Rarity } from "#shared/protocol/words";

export interface LootRow {
  itemId: string;
  name: string;
  rarityHint: "equipment" | "material";
  /** Null for materials and rare tiers. */
  rarity: Rarity | null;
  special: boolean;
  rareTier?: RareTier;
}

export interface ChestSummary {
  source: string;
  gold: string | null;
  /** Colours are "#rrggbb"; `rare` are the tiers above the rarities. */
  lines: { name: string; color: string; note: string | null; rare: boolean }[];
}

type Items = Readonly<Record<string, ItemDef>>;

/** Rare tiers first, then equipment, then materials. */
export function lootListRows(
  items: Items,
  drops: readonly string[],
  rarities: Readonly<Record<string, Rarity>>,
  rare: readonly string[],
): LootRow[] {
  const rareRows = rare.flatMap((itemId): (LootRow & { rareTier: RareTier })[] => {
    const def = ownEntry(items, itemId);
    const rareTier = rareTierOf(def);
    if (!def || !rareTier) return [];
    return [{ itemId, name: def.name, rarityHint: "equipment", rarity: null, special: false, rareTier }];
  });
  rareRows.sort((a, b) => RARE_TIER_ORDER.indexOf(b.rareTier) - RARE_TIER_ORDER.indexOf(a.rareTier));

  const listed = new Set(rareRows.map(({ itemId }) => itemId));
  const equipment: LootRow[] = [];
  const materials: LootRow[] = [];
  for (const itemId of drops) {
    const def = ownEntry(items, itemId);
    if (!def || listed.has(itemId)) continue;
    const { name } = def;
    if (def.slot === "material") {
      materials.push({ itemId, name, rarityHint: "material", rarity: null, special: false });
    } else {
      const rarity = ownEntry(rarities, itemId) ?? "common";
      equipment.push({ itemId, name, rarityHint: "equipment", rarity, special: hasSpecialBonuses(def) });
    }
  }
  return [...rareRows, ...equipment, ...materials];
}

function lootRowColor(row: LootRow): string {
  const isPlain = row.rarityHint === "material";
  return isPlain ? PLAIN_ITEM_COLOR : rarityColor(row.rarity, false, row.special, row.rareTier);
}

/** Null for whatever is no chest. */
export function dropInfoText(def: ItemDef | undefined, items: Items): ChestSummary | null {
  const chest = def?.chest;
  if (!chest) return null;
  const lines = lootListRows(items, chest.drops, chest.dropRarity, chest.rare).map((row) => {
    const odds = ownEntry(chest.odds, row.itemId);
    const note = row.rareTier ? RARE_TIER_LABELS[row.rareTier] : odds ? DROP_CHANCE_LABELS[odds] : null;
    return { name: row.name, color: lootRowColor(row), note, rare: row.rareTier !== undefined };
  });
  const source = [chest.bossName, chest.mapName].filter((part) => part !== "").join(" · ");
  return { source, gold: goldRangeText(chest.goldMin, chest.goldMax), lines };
}

function goldRangeText(min: number, max: number): string | null {
  if (max <= 0) return null;
  return min === max ? goldAmountText(max) : `${formatCount(min)} – ${goldAmountText(max)}`;
}
