import type { ItemInstance } from "#shared/protocol/items";

export const ITEM_GONE_TEXT = "Eşya artık çantanda değil";

/**
 * The payload of a request about an item, or about an offer at the price that the player has seen. Requests name items
 * by their slot, and an item may have moved before the request is sent. So the payload is created only then, by
 * `locate`.
 */
export class ItemPayload<P> {
  constructor(
    readonly items: readonly ItemInstance[],
    /** Returns the payload; null if an item or the offer is gone. */
    readonly locate: () => P | null,
    /** The message to the player if `locate` returns null. */
    readonly goneText = ITEM_GONE_TEXT,
  ) {}
}
