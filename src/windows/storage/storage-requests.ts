import { ItemPayload } from "#platform/server/item-payload";
import type { StorageView } from "#shared/protocol/economy/storage";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { BagSlot, ItemInstance } from "#shared/protocol/items";
import type { ClientMessages } from "#shared/protocol/messages";
import { askQuantity } from "#ui/frame/dialogs";
import type { ItemContext } from "#windows/item-context";
import { bagPlaceOf } from "#windows/item-places";

/** What goes into the depot and comes out again. What lies at the target place changes places with it. */
export function storageRequests(items: ItemContext, stored: () => StorageView["items"]) {
  const { host, request } = items;
  const itemIn = (slot: number): BagSlot => stored().find((entry) => entry.slot === slot)?.item ?? null;
  const fromBag = <P>(item: ItemInstance, other: BagSlot, payload: (place: { invIndex: number }) => P) =>
    new ItemPayload(other ? [item, other] : [item], () => {
      const place = bagPlaceOf(items, item);
      return place && payload(place);
    });
  const fromDepot = <P>(item: ItemInstance, other: BagSlot, payload: (slot: number) => P) =>
    new ItemPayload(
      other ? [item, other] : [item],
      () => {
        const entry = stored().find(({ item: { uid } }) => uid === item.uid);
        return entry ? payload(entry.slot) : null;
      },
      "Eşya artık depoda değil",
    );

  return {
    ask: () => request("storageOpen", EMPTY_PAYLOAD),
    async put(invIndex: number, slot?: number, ask = false): Promise<void> {
      const item = items.itemAt({ invIndex });
      if (!item || items.revealBusy()) return;
      const qty =
        ask && item.qty > 1
          ? await askQuantity(host, `${items.nameOf(item)}: depoya kaç adet?`, item.qty, "Depoya Koy")
          : undefined;
      if (qty === null) return;
      const about = { ...(slot !== undefined && { slot }), ...(qty && { qty }) };
      const other = slot === undefined ? null : itemIn(slot);
      request(
        "storagePut",
        fromBag(item, other, (place) => ({ ...place, ...about })),
      );
    },
    /** Without `invIndex`, the item goes to a free place. */
    async take(slot: number, invIndex?: number, ask = false): Promise<void> {
      const item = itemIn(slot);
      if (!item) return;
      const qty =
        ask && item.qty > 1
          ? await askQuantity(host, `${items.nameOf(item)}: depodan kaç adet?`, item.qty, "Al")
          : undefined;
      if (qty === null) return;
      const about = { ...(invIndex !== undefined && { invIndex }), ...(qty && { qty }) };
      const other = invIndex === undefined ? null : items.itemAt({ invIndex });
      request(
        "storageTake",
        fromDepot(item, other, (place) => ({ slot: place, ...about })),
      );
    },
    move(from: number, to: number): void {
      const item = itemIn(from);
      if (!item) return;
      request(
        "storageMove",
        fromDepot(item, itemIn(to), (place) => ({ from: place, to })),
      );
    },
    gold: (payload: ClientMessages["storageGold"]) => request("storageGold", payload),
    sort: () => request("storageSort", EMPTY_PAYLOAD),
    // The request names neither page nor price, so a second one would buy the next page.
    buyPage: () => request("storageBuyPage", EMPTY_PAYLOAD),
  };
}
