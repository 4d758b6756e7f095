/** What the merchant says to one item of the bag. */

import { hasSpecialBonuses, rareTierOf } from "#shared/items/item-colors";
import { sellPrice } from "#shared/items/item-disposal";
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
  const isWorked = def.slot === "material" ? def.materialKind === "chest" : item.plus > 0 || item.bonuses.length > 0;
  return {
    kind: "sell",
    value,
    confirm: isWorked || rareTierOf(def) !== null || hasSpecialBonuses(def) || value >= DEAR_SALE,
    title: `${bulkLabel(item, def)} satılsın mı?`,
    lines: [`Karşılığı: ${goldAmountText(value)}`],
  };
}
