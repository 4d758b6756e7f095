/** What the merchant says to one item of the bag. */

import { hasSpecialBonuses, rareTierOf } from "#shared/items/item-colors";
import { isValuableItem, sellPrice } from "#shared/items/item-disposal";
import { itemActionRefusal } from "#shared/items/item-state";
import { goldAmountText } from "#shared/number-texts";
import type { ItemDef, ItemInstance } from "#shared/protocol/items";
import { bulkLabel } from "./bulk-label";

export type SellQuote =
  | { kind: "refuse"; message: string }
  | { kind: "sell"; value: number; confirm: boolean; title: string; lines: string[] };

/** Gold from which a sale is worth a question. */
const DEAR_SALE = 1000;

export function sellQuote(item: ItemInstance, def: ItemDef | undefined, sellDivisor: number): SellQuote {
  if (!def) return { kind: "refuse", message: "Geçersiz eşya" };
  const refusal = itemActionRefusal(item, "sell");
  if (refusal) return { kind: "refuse", message: refusal };
  if (def.price <= 0) return { kind: "refuse", message: "Bu eşya satılamaz" };

  const value = sellPrice(def.price, sellDivisor) * item.qty;
  const isValuable = isValuableItem(item, def) || rareTierOf(def) !== null || hasSpecialBonuses(def);
  return {
    kind: "sell",
    value,
    confirm: isValuable || value >= DEAR_SALE || value === 0,
    title: `${bulkLabel(item, def)} satılsın mı?`,
    lines: [`Karşılığı: ${goldAmountText(value)}`],
  };
}
