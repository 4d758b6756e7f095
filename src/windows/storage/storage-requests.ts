import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { BagSlot } from "#shared/protocol/items";
import type { ClientMessages } from "#shared/protocol/messages";
import { askQuantity } from "#ui/frame/dialogs";
import type { ItemContext } from "#windows/item-context";

/** What goes into the depot and comes out again. */
export function storageRequests(items: ItemContext, stored: (slot: number) => BagSlot) {
  const { host, request } = items;
  return {
    async put(invIndex: number, slot?: number, ask = false): Promise<void> {
      const ref = { invIndex };
      const item = items.itemAt(ref);
      if (items.revealing || !item) return;
      const place = slot === undefined ? ref : { invIndex, slot };
      const qty =
        ask && item.qty > 1
          ? await askQuantity(host, `${items.nameOf(item)}: depoya kaç adet?`, item.qty, "Depoya Koy")
          : undefined;
      if (qty !== null && items.itemAt(ref)?.uid === item.uid) request("storagePut", qty ? { ...place, qty } : place);
    },
    /** To a free place without an index. */
    async take(slot: number, invIndex?: number, ask = false): Promise<void> {
      const item = stored(slot);
      const place = invIndex === undefined ? { slot } : { slot, invIndex };
      const qty =
        ask && item && item.qty > 1
          ? await askQuantity(host, `${items.nameOf(item)}: depodan kaç adet?`, item.qty, "Al")
          : undefined;
      if (qty !== null && stored(slot)?.uid === item?.uid) request("storageTake", qty ? { ...place, qty } : place);
    },
    move: (from: number, to: number) => request("storageMove", { from, to }),
    gold: (payload: ClientMessages["storageGold"]) => request("storageGold", payload),
    sort: () => request("storageSort", EMPTY_PAYLOAD),
    // Names neither page nor price: a second one would buy the next page.
    buyPage: () => request("storageBuyPage", EMPTY_PAYLOAD),
  };
}
