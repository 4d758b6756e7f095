import type { ItemDef, ItemInstance } from "#shared/protocol/items";
import type { RareTier, Rarity } from "#shared/protocol/words";
import { hasSpecialBonuses, RARE_TIER_LABELS } from "./item-colors";

const RARITY_ORDER: readonly (Rarity | null)[] = [null, "common", "rare", "epic", "legendary"];
export const RARE_TIER_ORDER: readonly RareTier[] = Object.keys(RARE_TIER_LABELS) as RareTier[];

const SPECIAL_KEY = 9;
const RARE_TIER_KEY = 10;

/** The place in the list, or the one behind its end. */
function placeIn<T>(order: readonly T[], value: T): number {
  const index = order.indexOf(value);
  return index < 0 ? order.length : index;
}

/** The higher, the rarer. */
export function raritySortKey(
  item: Pick<ItemInstance, "rarity">,
  def: Pick<ItemDef, "rareTier" | "specialBonuses"> | null | undefined,
): number {
  if (def?.rareTier) return RARE_TIER_KEY + placeIn(RARE_TIER_ORDER, def.rareTier);
  return hasSpecialBonuses(def) ? SPECIAL_KEY : placeIn(RARITY_ORDER, item.rarity ?? null);
}
