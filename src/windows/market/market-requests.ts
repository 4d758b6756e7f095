import { formatCount, goldAmountText } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { MarketListing, MarketQuery } from "#shared/protocol/economy/market";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { BagSlot, ItemInstance, ItemRef } from "#shared/protocol/items";
import { confirmDialog } from "#ui/frame/dialogs";
import type { ItemContext } from "#windows/item-context";
import { findAgain } from "#windows/item-places";
import { type ListingQuote, listingConfirmLines, listingLabel, marketRulesOf } from "./market-model";

/** What the market keeper asks before goods and gold change hands. */
export function marketRequests(items: ItemContext, putUp: (item: BagSlot) => void) {
  const { map, host } = items;
  const label = (item: ItemInstance) => listingLabel(item, map.items);
  const request: typeof items.request = (type, payload) => !items.revealBusy() && items.request(type, payload);

  const market = {
    search: (query: MarketQuery) => items.request("marketSearch", query),
    mine: () => items.request("marketMine", EMPTY_PAYLOAD),
    pick(ref: ItemRef): void {
      if ("slot" in ref) items.notice("Kuşanılmış eşya pazara konamaz; önce çıkar", "error");
      else putUp(items.itemAt(ref));
    },
    async buy({ id, item, price, seller }: MarketListing): Promise<void> {
      const lines = [
        `Fiyat: ${goldAmountText(price)}`,
        `Satıcı: ${seller}`,
        `Altının: ${formatCount(items.latest?.gold ?? 0)}`,
      ];
      if (await confirmDialog(host, `${label(item)} satın alınsın mı?`, lines, "Satın Al"))
        request("marketBuy", { id });
    },
    async list(item: ItemInstance, terms: Pick<ListingQuote, "price" | "fee" | "tax" | "proceeds">): Promise<void> {
      const lines = listingConfirmLines(terms, marketRulesOf(map));
      if (!(await confirmDialog(host, `${label(item)} pazara konsun mu?`, lines, "Pazara Koy"))) return;
      const there = findAgain(items, item)?.item;
      if (!there) return;
      if (there.qty > item.qty) return market.list(there, terms); // the question named a smaller number: ask again
      request("marketList", { uid: item.uid, price: terms.price });
    },
    async cancel({ id, item }: Omit<MarketListing, "seller">): Promise<void> {
      const lines = ["Eşya Pazar Kutusuna döner. İlan ücreti iade edilmez."];
      const isSure = await confirmDialog(host, `${label(item)} ilanı iptal edilsin mi?`, lines, "İlanı İptal Et");
      if (isSure) request("marketCancel", { id });
    },
    /** Without an id, collects everything. */
    collect: (id?: number) => request("marketCollect", id === undefined ? {} : { id }),
    /** Line of the tooltip in the bag. */
    hint: ({ itemId }: ItemInstance) => (ownEntry(map.items, itemId) ? "Sağ tık: pazarda satışa koy" : null),
  };
  return market;
}
