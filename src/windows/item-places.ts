/** Payloads for a server that is told places, made by those who mean the things that lie there. */
import { ItemPayload } from "#platform/server/item-payload";
import type { ItemInstance, ItemRef } from "#shared/protocol/items";
import { findItemByUid } from "#ui/items/item-lookup";
import type { ItemContext } from "./item-context";

type Places = Pick<ItemContext, "latest">;

/** In the bag or worn; null when it is gone. */
export function placeOf({ latest }: Places, { uid }: ItemInstance): ItemRef | null {
  return latest && (findItemByUid(latest, uid)?.ref ?? null);
}

export function bagPlaceOf(places: Places, item: ItemInstance): { invIndex: number } | null {
  const ref = placeOf(places, item);
  return ref && "invIndex" in ref ? ref : null;
}

/** For what the item is in the bag or worn. */
export function whereItLies<P>(places: Places, item: ItemInstance, payload: (ref: ItemRef) => P): ItemPayload<P> {
  return new ItemPayload([item], () => {
    const ref = placeOf(places, item);
    return ref && payload(ref);
  });
}

/** For what can only be done to it in the bag. */
export function inBag<P>(
  places: Places,
  item: ItemInstance,
  payload: (place: { invIndex: number }) => P,
): ItemPayload<P> {
  return new ItemPayload([item], () => {
    const place = bagPlaceOf(places, item);
    return place && payload(place);
  });
}
