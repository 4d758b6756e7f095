/** Buying, selling and putting away: what merchant, market and depot ask before it is done. */

import type { TradeRequests, UiContext } from "#session/ui-controller/ui-context";
import { collectJunkSale } from "#shared/items/item-disposal";
import { formatCount, goldAmountText } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { ItemInstance } from "#shared/protocol/items";
import type { ClientMessages } from "#shared/protocol/messages";
import { askQuantity, confirmDialog } from "#ui/frame/dialogs";
import { sellQuote } from "#ui/items/sell-quote";
import { listingConfirmLines, listingLabel, marketRulesOf } from "#windows/market/market-model";

const NAMED_JUNK = 6;

export function createTradeRequests(ui: UiContext): TradeRequests {
  const { map, host, hud, send } = ui.deps;
  const quote = (item: ItemInstance) => sellQuote(item, ownEntry(map.items, item.itemId), map.rules.sellDivisor);
  const label = (item: ItemInstance) => listingLabel(item, map.items);
  const inReveal = () => ui.results.revealing;
  const marketSend = <T extends "marketBuy" | "marketList" | "marketCancel" | "marketCollect">(
    type: T,
    payload: ClientMessages[T],
  ) => {
    if (!inReveal()) ui.request(type, payload);
  };
  const sellText = (item: ItemInstance) => {
    const offer = quote(item);
    return offer.kind === "refuse"
      ? `Satılamaz: ${offer.message}`
      : `Satış değeri: ${goldAmountText(offer.value)} (sağ tık: sat)`;
  };
  const marketText = ({ itemId }: ItemInstance) => (ownEntry(map.items, itemId) ? "Sağ tık: pazarda satışa koy" : null);

  const junkLine = (indices: readonly number[], count: number) => {
    const bag = ui.shown?.inventory ?? [];
    const names = indices.slice(0, NAMED_JUNK).flatMap((index) => {
      const item = bag[index];
      return item ? [ui.nameOf(item) + (item.qty > 1 ? ` ×${item.qty}` : "")] : [];
    });
    const rest = indices.length - NAMED_JUNK;
    return `${count} parça: ${names.join(", ")}${rest > 0 ? ` ve ${rest} eşya daha` : ""}`;
  };

  return {
    async sell(ref, ask = false) {
      if (inReveal()) return;
      if ("slot" in ref) return hud.notice("Kuşanılmış eşya satılamaz; önce çıkar", "error");
      const item = ui.itemAt(ref);
      if (!item) return;
      const whole = quote(item);
      if (whole.kind === "refuse") return hud.notice(whole.message, "error");
      const qty =
        ask && item.qty > 1
          ? await askQuantity(host, `${ui.nameOf(item)}: kaç adet satılsın?`, item.qty, "Sat")
          : item.qty;
      if (qty === null) return;
      const part = qty < item.qty ? quote({ ...item, qty }) : whole;
      if (part.kind === "refuse") return hud.notice(part.message, "error");
      if (part.confirm && !(await confirmDialog(host, part.title, part.lines, "Evet, sat"))) return;
      if (ui.itemAt(ref)?.uid === item.uid) ui.request("shopSell", qty < item.qty ? { ...ref, qty } : ref);
    },
    async sellJunk() {
      if (!ui.shown || inReveal()) return;
      const { indices, count, gold } = collectJunkSale(
        ui.shown.inventory,
        map.items,
        map.rules.sellDivisor,
        ui.questItems,
      );
      if (indices.length === 0) return hud.notice("Satılacak çöp eşya yok", "info");
      const lines = [
        junkLine(indices, count),
        `Karşılığı: ${goldAmountText(gold)}`,
        "Yalnız sıradan (beyaz), artısız ve efsunsuz ekipman ile çöp malzemeler satılır. Kilitli ve hediye eşyalara dokunulmaz.",
      ];
      if (await confirmDialog(host, "Çöp eşyalar satılsın mı?", lines, "Evet, sat"))
        ui.request("sellJunk", EMPTY_PAYLOAD);
    },
    hint(item) {
      const { merchant, market } = ui.windows;
      const trade = ui.trade?.hint(item);
      if (trade) return trade;
      if (merchant?.isOpen) return sellText(item);
      return market?.isOpen ? marketText(item) : null;
    },
    marketPick(ref) {
      if ("slot" in ref) hud.notice("Kuşanılmış eşya pazara konamaz; önce çıkar", "error");
      else ui.windows.market?.pick(ui.itemAt(ref));
    },
    async marketBuy({ id, item, price, seller }) {
      const lines = [
        `Fiyat: ${goldAmountText(price)}`,
        `Satıcı: ${seller}`,
        `Altının: ${formatCount(ui.latest?.gold ?? 0)}`,
      ];
      if (!(await confirmDialog(host, `${label(item)} satın alınsın mı?`, lines, "Satın Al"))) return;
      marketSend("marketBuy", { id });
    },
    async marketList(item, terms) {
      if (!map.rules.market) return;
      const lines = listingConfirmLines(terms, marketRulesOf(map));
      if (!(await confirmDialog(host, `${label(item)} pazara konsun mu?`, lines, "Pazara Koy"))) return;
      const { uid } = item;
      const isThere = ui.shown?.inventory.some((slot) => slot?.uid === uid);
      if (isThere) marketSend("marketList", { uid, price: terms.price });
    },
    async marketCancel({ id, item }) {
      const lines = ["Eşya Pazar Kutusuna döner. İlan ücreti iade edilmez."];
      if (!(await confirmDialog(host, `${label(item)} ilanı iptal edilsin mi?`, lines, "İlanı İptal Et"))) return;
      marketSend("marketCancel", { id });
    },
    marketCollect: (id) => marketSend("marketCollect", id === undefined ? {} : { id }),
    async storagePut(invIndex, slot, ask = false) {
      const ref = { invIndex };
      const item = ui.itemAt(ref);
      if (inReveal() || !item) return;
      const place = slot === undefined ? ref : { invIndex, slot };
      if (!ask || item.qty <= 1) {
        send("storagePut", place);
        return;
      }
      const qty = await askQuantity(host, `${ui.nameOf(item)}: depoya kaç adet?`, item.qty, "Depoya Koy");
      if (qty !== null && ui.itemAt(ref)?.uid === item.uid) send("storagePut", { ...place, qty });
    },
    async storageTake(slot, invIndex, ask = false) {
      const { storage } = ui.windows;
      if (!storage?.isOpen) return;
      const item = storage.itemAt(slot);
      if (!ask || !item || item.qty <= 1) {
        send("storageTake", { slot, invIndex });
        return;
      }
      const qty = await askQuantity(host, `${ui.nameOf(item)}: depodan kaç adet?`, item.qty, "Al");
      if (qty !== null && storage.itemAt(slot)?.uid === item.uid) send("storageTake", { slot, invIndex, qty });
    },
  };
}
