/** What a lock, a gift tag or an end date forbids. */

import type { ItemInstance } from "#shared/protocol/items";

export const LOCKED_ITEM_TEXT = "Bu eşya kilitli. Önce kilidini aç.";
export const GIFT_TAG_TEXT = "🎁 Hediye – satılamaz, takas edilemez";

export type ItemAction = "sell" | "trade" | "market" | "bank";

const GIFT_REFUSAL_TEXTS: Record<ItemAction, string> = {
  sell: "Hediye eşya satılamaz.",
  trade: "Hediye eşya takas edilemez.",
  market: "Hediye eşya pazara konamaz.",
  bank: "Hediye eşya lonca kasasına konamaz.",
};

export function isBound(item: Pick<ItemInstance, "bound">): boolean {
  return item.bound === true;
}

export function isExpiring(item: Pick<ItemInstance, "expiresAt">): boolean {
  return typeof item.expiresAt === "number";
}

export function isLocked(item: Pick<ItemInstance, "locked">): boolean {
  return item.locked === true;
}

type ItemState = Pick<ItemInstance, "bound" | "expiresAt" | "locked">;

export function itemActionRefusal(item: ItemState, action: ItemAction = "trade"): string | null {
  if (isLocked(item)) return LOCKED_ITEM_TEXT;
  return isBound(item) || isExpiring(item) ? GIFT_REFUSAL_TEXTS[action] : null;
}

export function isTransferable(item: ItemState): boolean {
  return itemActionRefusal(item, "trade") === null;
}
