/** What the merchant has for whom, and how much of it at once. */
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { ItemDef } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";

export const MERCHANT_MAX_QTY = 99;

/** The merchant offers gear from this many levels below the buyer's own to this many above it. */
const LEVELS_BELOW = 19;
const LEVELS_ABOVE = 10;

export interface MerchantRow {
  itemId: string;
  def: ItemDef;
  price: number;
}

/** Unknown items are left out. */
export function merchantRows({ shop, shopPrices = {}, items }: MapInfo): MerchantRow[] {
  return shop.flatMap((itemId) => {
    const def = ownEntry(items, itemId);
    return def ? [{ itemId, def, price: ownEntry(shopPrices, itemId) ?? def.price }] : [];
  });
}

export function clampMerchantQty(text: string): number {
  const qty = Math.floor(Number(text));
  return Number.isFinite(qty) ? Math.min(MERCHANT_MAX_QTY, Math.max(1, qty)) : 1;
}

export function fitsMerchantLevel(
  { cls, levelReq }: Pick<ItemDef, "cls" | "levelReq">,
  view: Pick<SelfView, "cls" | "level">,
): boolean {
  const isForClass = cls === "any" || cls === view.cls;
  return isForClass && levelReq >= view.level - LEVELS_BELOW && levelReq <= view.level + LEVELS_ABOVE;
}
