import { isBound } from "#shared/items/item-state";
import type { GiftConsent, ItemInstance } from "#shared/protocol/items";
import { confirmDialog } from "#ui/frame/dialogs";
import type { ItemContext } from "./item-context";

export const GIFT_QUESTION = "Bu malzeme hediye; eşyan satılamaz hale gelecek. Emin misin?";
export const GIFT_YES = "Evet, devam et";

/** Asks before gifts are used up, which make a gift of the result. Null when the player declines: send nothing. */
export async function giftConsent(
  { latest, host }: ItemContext,
  materials: readonly { itemId: string; qty: number }[],
  target: ItemInstance | null,
): Promise<GiftConsent | null> {
  const free = (itemId: string) =>
    (latest?.inventory ?? []).reduce(
      (sum, item) => sum + (item?.itemId === itemId && !isBound(item) ? item.qty : 0),
      0,
    );
  const isCovered = materials.every(({ itemId, qty }) => itemId === "" || free(itemId) >= qty);
  if (isCovered || (target && isBound(target))) return {};
  const lines = ["Normal malzemen yetmediği için hediye malzeme kullanılacak."];
  return (await confirmDialog(host, GIFT_QUESTION, lines, GIFT_YES)) ? { acceptGift: true } : null;
}
