/** The item that is selected at the smith, and the use of materials on an item. */
import type { SmithWork, UiContext } from "#session/ui-controller/ui-context";
import { findItemByUid } from "#ui/items/item-lookup";
import { materialTargetRule } from "./material-target";

export function createSmithWork(ui: UiContext): SmithWork {
  const { hud, pending } = ui.deps;
  const work: SmithWork = {
    select(ref) {
      const item = ui.picked(ref);
      if (!item || item.slot === "material" || ui.revealBusy()) return;
      work.endChoice();
      ui.selectedUid = item.uid;
      ui.windows.inventory.select(item.uid);
      work.renderSmith();
    },
    selected() {
      const { shown, selectedUid } = ui;
      return shown && selectedUid !== null ? (findItemByUid(shown, selectedUid)?.ref ?? null) : null;
    },
    renderSmith() {
      const { shown, windows, results } = ui;
      if (shown) {
        const ref = work.selected();
        windows.smith.render({
          view: shown,
          item: ref && ui.itemAt(ref),
          isPending: (key) => pending.isPending(key),
          busy: results.revealing,
        });
      }
      work.renderMerchant();
    },
    renderMerchant() {
      const { shown, windows, results } = ui;
      if (shown) {
        windows.merchant.render({ view: shown, busy: results.revealing });
      }
      ui.destroyRequests.renderBulk();
    },
    async useMaterial(kind, target) {
      const effect = materialTargetRule(kind, target);
      if (effect.kind === "error") hud.notice(effect.message, "error");
      else if (effect.kind === "enchantAdd") await ui.smith.enchantAdd(target.ref);
      else if (effect.kind === "enchantChange") await ui.smith.enchantChange(target.ref, effect.question);
      else if (effect.kind === "transfer") work.startTransfer(target);
      else if (!ui.npcInteract.nearRole("smith")) hud.notice("Artı basmak için Demirciye git", "info");
      else {
        ui.selectedUid = target.uid;
        ui.npcInteract.openService("smith");
        ui.windows.smith.setTab("upgrade");
      }
    },
    get choosing() {
      return ui.armed !== null || ui.transfer.active;
    },
    endChoice() {
      if (!work.choosing) return false;
      ui.armed = null;
      ui.transfer.cancel();
      ui.windows.inventory.banner(null);
      return true;
    },
    startTransfer(item) {
      if (ui.revealBusy()) return;
      work.endChoice();
      ui.windows.inventory.open();
      ui.transfer.begin(item);
    },
  };
  return work;
}
