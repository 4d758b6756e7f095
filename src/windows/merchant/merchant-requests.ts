import { ItemPayload } from "#platform/server/item-payload";
import { collectJunkSale } from "#shared/items/item-disposal";
import { goldAmountText } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { ItemInstance, ItemRef } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";
import { askQuantity, confirmDialog } from "#ui/frame/dialogs";
import { sellQuote } from "#ui/items/sell-quote";
import type { ItemContext } from "#windows/item-context";
import { findAgain, inBag } from "#windows/item-places";

const NAMED_JUNK = 6;
const JUNK_HAS_GROWN_TEXT = "Satılacak eşyalar arttı, listeye yeniden bak";

/** What the merchant asks before something is sold. */
export function merchantRequests(items: ItemContext) {
  const { map, host, notice, request } = items;
  const quote = (item: ItemInstance) => sellQuote(item, ownEntry(map.items, item.itemId), map.rules.sellDivisor);

  const junkLine = (indices: readonly number[], count: number) => {
    const bag = items.shown?.inventory ?? [];
    const price = (item: ItemInstance) => ownEntry(map.items, item.itemId)?.price ?? 0;
    const names = indices
      .flatMap((index) => bag[index] ?? [])
      .sort((a, b) => price(b) - price(a)) // dearest first: "junk" includes gear for the next level
      .slice(0, NAMED_JUNK)
      .map((item) => items.nameOf(item) + (item.qty > 1 ? ` ×${item.qty}` : ""));
    const rest = indices.length - NAMED_JUNK;
    return `${count} parça: ${names.join(", ")}${rest > 0 ? ` ve ${rest} eşya daha` : ""}`;
  };

  const junkIn = ({ inventory }: SelfView) =>
    collectJunkSale(inventory, map.items, map.rules.sellDivisor, items.questItems);

  const merchant = {
    buy: (itemId: string, qty: number) => request("shopBuy", { itemId, qty }),
    async sell(ref: ItemRef, ask = false): Promise<void> {
      if (items.revealBusy()) return;
      if ("slot" in ref) return notice("Kuşanılmış eşya satılamaz; önce çıkar", "error");
      const item = items.itemAt(ref);
      if (!item) return;
      const whole = quote(item);
      if (whole.kind === "refuse") return notice(whole.message, "error");
      const qty =
        ask && item.qty > 1
          ? await askQuantity(host, `${items.nameOf(item)}: kaç adet satılsın?`, item.qty, "Sat")
          : item.qty;
      if (qty === null) return;
      const part = qty < item.qty ? quote({ ...item, qty }) : whole;
      if (part.kind === "refuse") return notice(part.message, "error");
      if (part.confirm && !(await confirmDialog(host, part.title, part.lines, "Evet, sat"))) return;
      if (!findAgain(items, item)) return;
      request(
        "shopSell",
        inBag(items, item, (place, held) => (qty < held ? { ...place, qty } : place)),
      );
    },
    async sellJunk(): Promise<void> {
      const { shown } = items;
      if (!shown || items.revealBusy()) return;
      const { indices, count, gold } = junkIn(shown);
      if (indices.length === 0) return notice("Satılacak çöp eşya yok", "info");
      const lines = [
        junkLine(indices, count),
        `Karşılığı: ${goldAmountText(gold)}`,
        "Yalnız sıradan (beyaz), artısız ve efsunsuz ekipman ile çöp malzemeler satılır. Kilitli ve hediye eşyalara dokunulmaz.",
      ];
      if (!(await confirmDialog(host, "Çöp eşyalar satılsın mı?", lines, "Evet, sat"))) return;
      // The request names no items: what was bought a moment ago and has come only now would go, too.
      const hasGrown = () => junkIn(items.latest ?? shown).gold > gold;
      if (hasGrown()) return merchant.sellJunk();
      const sale = new ItemPayload([], () => (hasGrown() ? null : EMPTY_PAYLOAD), JUNK_HAS_GROWN_TEXT);
      request("sellJunk", sale);
    },
    /** Line of the tooltip in the bag. */
    hint(item: ItemInstance): string {
      const offer = quote(item);
      return offer.kind === "refuse"
        ? `Satılamaz: ${offer.message}`
        : `Satış değeri: ${goldAmountText(offer.value)} (sağ tık: sat)`;
    },
  };
  return merchant;
}
