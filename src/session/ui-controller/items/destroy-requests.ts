/** Destroying and selling items: one at a time, or all items in the bulk box. */

import type { DestroyRequests, UiContext } from "#session/ui-controller/ui-context";
import { destroyRefusal, isValuableItem, SELL_AT_MERCHANT_TEXT } from "#shared/items/item-disposal";
import { ownEntry } from "#shared/own-entry";
import { confirmByTyping, confirmDialog } from "#ui/frame/dialogs";
import { bulkLabel } from "#ui/items/bulk-label";
import {
  type BulkEntry,
  bulkAddCheck,
  bulkEntries,
  bulkSellConfirmText,
  destroyConfirmText,
  liveBulkUids,
} from "#windows/inventory/bulk-rules";
import { findAgain } from "#windows/item-places";

const FOREVER = {
  text: "Eşya sonsuza dek yok olur; geri alınamaz, karşılığında bir şey verilmez.",
  danger: true,
};

export function createDestroyRequests(ui: UiContext): DestroyRequests {
  const { map, host, hud, pending } = ui.deps;

  const bulkNow = () => bulkEntries(ui.bulk, ui.shown?.inventory ?? [], map.items, map.rules.sellDivisor);
  /** The items that the player confirmed in a dialog, without stacks that have grown since: the dialog named fewer. */
  const remaining = (asked: readonly BulkEntry[]) => {
    const live = new Map(bulkNow().map(({ uid, item }) => [uid, item.qty]));
    return asked
      .filter(({ uid, item }) => (live.get(uid) ?? Number.POSITIVE_INFINITY) <= item.qty)
      .map(({ uid }) => uid);
  };
  const atMerchant = () => {
    const isOpen = ui.windows.merchant.isOpen;
    if (!isOpen) hud.notice(SELL_AT_MERCHANT_TEXT, "info");
    return isOpen;
  };

  const requests: DestroyRequests = {
    async destroy(ref) {
      if (ui.revealBusy() || ui.tradeBusy()) return;
      if ("slot" in ref) return hud.notice("Kuşanılmış eşya yok edilemez; önce çıkar", "error");
      const item = ui.itemAt(ref);
      const def = item && ownEntry(map.items, item.itemId);
      if (!item || !def) return;
      const refusal = destroyRefusal(item, ui.questItems);
      if (refusal) return hud.notice(refusal, "error");

      const { uid } = item;
      const question = `${bulkLabel(item, def)} yok edilsin mi?`;
      const isValuable = isValuableItem(item, def);
      const isSure = isValuable
        ? await confirmByTyping(host, question, ["Bu değerli bir eşya.", FOREVER], "Yok Et")
        : await confirmDialog(host, question, [FOREVER], "Yok Et");
      const found = isSure ? findAgain(ui, item) : null;
      if (!found) return;
      if (found.item.qty > item.qty) return requests.destroy(found.ref); // the stack has grown since the dialog: ask again
      ui.request("destroyItem", isValuable ? { uid, confirm: true } : { uid });
    },
    bulkSet(uids) {
      ui.bulk = uids;
      requests.renderBulk();
    },
    renderBulk() {
      const { shown, windows, results } = ui;
      if (!shown) return;
      ui.bulk = liveBulkUids(ui.bulk, shown.inventory);
      windows.inventory.setBulk({
        entries: bulkNow(),
        canSell: windows.merchant.isOpen,
        busy: pending.isPending("bulkSell") || pending.isPending("bulkDestroy") || results.revealing,
      });
    },
    bulkAdd(ref) {
      if (ui.tradeBusy()) return;
      if ("slot" in ref) return hud.notice("Kuşanılmış eşya toplu kutuya eklenemez; önce çıkar", "error");
      const item = ui.itemAt(ref);
      if (!item) return;
      const check = bulkAddCheck(ui.bulk, item, ui.questItems);
      if (!check.ok) return hud.notice(check.message, "error");
      requests.bulkSet(check.uids);
      const { inventory } = ui.windows;
      if (inventory.bulkOpen) return;
      inventory.open();
      inventory.showBulk(true);
    },
    bulkRemove: (uid) => requests.bulkSet(ui.bulk.filter((other) => other !== uid)),
    bulkToggle(ref) {
      const uid = ui.itemAt(ref)?.uid;
      if (uid !== undefined && ui.bulk.includes(uid)) requests.bulkRemove(uid);
      else requests.bulkAdd(ref);
    },
    async bulkSell() {
      if (ui.revealBusy() || ui.tradeBusy() || !atMerchant()) return;
      const sold = bulkNow().filter(({ value }) => value !== null);
      if (sold.length === 0) return hud.notice("Kutuda satılabilecek eşya yok", "info");
      const question = bulkSellConfirmText(sold);
      if (question && !(await confirmDialog(host, question.title, question.lines, "Evet, sat"))) return;
      if (!atMerchant()) return;
      const uids = remaining(sold);
      if (uids.length === 0) return requests.bulkSell(); // all have grown or gone since the dialog: ask again
      ui.request("bulkSell", { uids });
    },
    async bulkDestroy() {
      if (ui.revealBusy() || ui.tradeBusy()) return;
      const doomed = bulkNow();
      if (doomed.length === 0) return;
      const { title, lines, confirm } = destroyConfirmText(doomed, map.items);
      if (!(await confirmDialog(host, title, lines, "Evet, hepsini sil"))) return;
      const uids = remaining(doomed);
      if (uids.length === 0) return requests.bulkDestroy();
      ui.request("bulkDestroy", confirm ? { uids, confirm } : { uids });
    },
  };
  return requests;
}
