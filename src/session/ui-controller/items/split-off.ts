/**
 * Splits a stack and finds the new one. The server's answer names its uid, and the view that holds it arrives first.
 */

import type { ItemActions, UiContext } from "#session/ui-controller/ui-context";
import { ownEntry } from "#shared/own-entry";
import type { ItemRef } from "#shared/protocol/items";
import { askQuantity } from "#ui/frame/dialogs";
import { findItemByUid } from "#ui/items/item-lookup";
import { findAgain, inBag } from "#windows/item-places";

const WAIT_MS = 8000;

export function createSplitting(ui: UiContext): Pick<ItemActions, "splitOff" | "finishSplit"> {
  let splitWaiter: ((place: ItemRef | null) => void) | null = null;

  return {
    async splitOff(ref, reveal = false) {
      const item = ui.itemAt(ref);
      const canSplit = item && item.qty > 1 && ownEntry(ui.map.items, item.itemId)?.stackable === true;
      if (!canSplit || "slot" in ref) return reveal ? null : ref;
      if (ui.revealBusy()) return null;
      const qty = await askQuantity(ui.deps.host, `${ui.nameOf(item)}: kaç adet ayrılsın?`, item.qty, "Böl");
      if (qty === null) return null;
      const found = findAgain(ui, item);
      if (!found) return null;
      if (qty >= found.item.qty) return found.ref;
      const split = inBag(ui, item, (place) => ({ ...place, qty }));
      if (!ui.request("splitStack", split)) return null;

      const made = await new Promise<ItemRef | null>((resolve) => {
        const timer = setTimeout(() => finish(null), WAIT_MS);
        const finish = (place: ItemRef | null) => {
          clearTimeout(timer);
          if (splitWaiter === finish) splitWaiter = null;
          resolve(place);
        };
        splitWaiter = finish;
      });
      const stack = made && ui.latest && "invIndex" in made ? ui.latest.inventory[made.invIndex] : null;
      if (reveal && stack) ui.windows.inventory.showItem(stack.uid);
      return made;
    },
    finishSplit(uid, { items: [whole], payload: { qty } }) {
      const made = uid !== null && ui.latest ? findItemByUid(ui.latest, uid) : null;
      // A late answer to an earlier split must not be taken for the stack that the player waits for now.
      const isIt = made?.item.itemId === whole?.itemId && made?.item.qty === qty;
      splitWaiter?.(made && isIt ? made.ref : null);
    },
  };
}
