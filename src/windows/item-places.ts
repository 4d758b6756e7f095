/** The server expects places, but windows mean the items there: these payloads look up the place when they are sent. */
import { ITEM_GONE_TEXT, ItemPayload } from "#platform/server/item-payload";
import type { ItemInstance, ItemRef } from "#shared/protocol/items";
import { type FoundItem, findItemByUid } from "#ui/items/item-lookup";
import type { ItemContext } from "./item-context";

type Places = Pick<ItemContext, "latest">;

/** Finds the item that a question was about: it may have moved meanwhile. Null, with a notice, if it is gone. */
export function findAgain(items: ItemContext, { uid }: Pick<ItemInstance, "uid">): FoundItem | null {
  const found = items.latest && findItemByUid(items.latest, uid);
  if (!found) items.notice(ITEM_GONE_TEXT, "info");
  return found;
}

/** In the bag or worn; null when it is gone. */
export function placeOf({ latest }: Places, { uid }: ItemInstance): ItemRef | null {
  return latest && (findItemByUid(latest, uid)?.ref ?? null);
}

export function bagPlaceOf(places: Places, item: ItemInstance): { invIndex: number } | null {
  const ref = placeOf(places, item);
  return ref && "invIndex" in ref ? ref : null;
}

/** A payload for an item that is in the bag or worn. */
export function whereItLies<P>(places: Places, item: ItemInstance, payload: (ref: ItemRef) => P): ItemPayload<P> {
  return new ItemPayload([item], () => {
    const ref = placeOf(places, item);
    return ref && payload(ref);
  });
}

/** A payload for an item that has to be in the bag. `held`: its quantity when the request is sent. */
export function inBag<P>(
  places: Places,
  item: ItemInstance,
  payload: (place: { invIndex: number }, held: number) => P,
): ItemPayload<P> {
  return new ItemPayload([item], () => {
    const found = places.latest && findItemByUid(places.latest, item.uid);
    return found && "invIndex" in found.ref ? payload(found.ref, found.item.qty) : null;
  });
}
