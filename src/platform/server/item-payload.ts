import type { ItemInstance } from "#shared/protocol/items";

/**
 * The payload of a request that names a place by the thing that lies there, or means the price that the player has seen.
 * It is looked up when the request goes out: by then the thing may lie elsewhere.
 */
export class ItemPayload<P> {
  constructor(
    readonly items: readonly ItemInstance[],
    /** Null when one of them, or the offer, is gone. */
    readonly locate: () => P | null,
    /** What the player reads when `locate` answers null. */
    readonly goneText = "Eşya artık çantanda değil",
  ) {}
}
