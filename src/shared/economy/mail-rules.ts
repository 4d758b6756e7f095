import { isBound, isExpiring, isLocked, LOCKED_ITEM_TEXT } from "#shared/items/item-state";
import type { ItemInstance } from "#shared/protocol/items";

export const MAIL_GIFT_TEXT = "Hediye eşya postayla gönderilemez.";
export const MAIL_EXPIRING_TEXT = "Süreli eşya postayla gönderilemez.";

const HOUR_MS = 3_600_000;

export function mailPostage(
  settings: { mail_postage_gold: number; mail_postage_item_gold: number },
  items: number,
): number {
  return settings.mail_postage_gold + settings.mail_postage_item_gold * Math.max(0, items);
}

export function mailRefusal(item: Pick<ItemInstance, "locked" | "bound" | "expiresAt">): string | null {
  if (isLocked(item)) return LOCKED_ITEM_TEXT;
  if (isBound(item)) return MAIL_GIFT_TEXT;
  return isExpiring(item) ? MAIL_EXPIRING_TEXT : null;
}

/** How long a mail stays. */
export function mailExpiryText(ms: number): string {
  const hours = Math.floor(Math.max(0, ms) / HOUR_MS);
  if (hours >= 24) return `${Math.floor(hours / 24)} gün`;
  return hours >= 1 ? `${hours} saat` : "1 saatten az";
}
