/** What a click, a double click, a long press or a drag on an own item does, depending on the open windows. */

import { isTouchUi } from "#control/input/touch-ui";
import { ItemPayload } from "#platform/server/item-payload";
import type { ItemActions, UiContext } from "#session/ui-controller/ui-context";
import { computeItemPowerDelta } from "#shared/character/battle-power";
import type { CombatData } from "#shared/character/combat-data";
import { cosmeticSlotOf } from "#shared/character/cosmetics";
import { countItem } from "#shared/items/bag";
import { isLocked } from "#shared/items/item-state";
import { potionKind } from "#shared/items/potions";
import { goldAmountText } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { ItemInstance, ItemRef, MaterialKind } from "#shared/protocol/items";
import { itemLinkText } from "#shared/social/chat-links";
import { waitText } from "#shared/time-texts";
import { askQuantity, confirmDialog } from "#ui/frame/dialogs";
import { REACTION_MS } from "#ui/frame/on-press";
import { ANNOUNCE_MAX_LETTERS, askAnnouncement } from "#ui/hud/announce-dialog";
import { findItemByUid } from "#ui/items/item-lookup";
import { materialUse, systemsOf } from "#ui/items/item-texts";
import { stackSplitHook } from "#ui/items/stack-split";
import { bagRowOffer } from "#windows/inventory/bag-rows";
import { findAgain, inBag, placeOf } from "#windows/item-places";
import { openRecallDialog } from "#windows/mount/recall-dialog";
import type { PickedItem } from "#windows/smith/picked-item";
import { itemMenu } from "./item-menu";
import { materialTargetRule, WORKING_MATERIALS } from "./material-target";
import { createSplitting } from "./split-off";

export const ANNOUNCE_SCROLL_ID = "s_announce";
/**
 * For this long after a trade has ended or the player has left the depot, clicks use nothing: they may have been meant
 * to put the item in.
 */
const TAKING_SETTLES_MS = 500;
const asIs = <P>(place: P): P => place;
/**
 * Materials that are used without a dialog and without another item as their target. `potion`: only those that don't
 * heal, the others are drunk.
 */
const PLAIN_USE: ReadonlySet<MaterialKind | undefined> = new Set([
  "potion",
  "xp_scroll",
  "pet_egg",
  "pet_food",
  "pet_gear",
]);

export function createItemActions(ui: UiContext): ItemActions {
  const { map, host, hud } = ui.deps;
  const powerData = itemPowerData(map);
  const defOf = ({ itemId }: ItemInstance) => ownEntry(map.items, itemId);

  /** An item at the target place changes places with the moved one. */
  const moved = (item: ItemInstance, to: ItemRef, qty?: number) => {
    const other = ui.itemAt(to);
    return new ItemPayload(other ? [item, other] : [item], () => {
      const from = placeOf(ui, item);
      return from && { from, to, ...(qty && { qty }) };
    });
  };
  const worn = (item: ItemInstance) =>
    new ItemPayload([item], () => {
      const ref = placeOf(ui, item);
      return ref && "slot" in ref ? ref : null;
    });

  const wasJustSorted = () => performance.now() - ui.sortedAt < REACTION_MS;
  const wasJustTaking = () => performance.now() - ui.takingEndedAt < TAKING_SETTLES_MS;

  const offer = (ref: ItemRef) => {
    const item = ui.itemAt(ref);
    if (item) ui.trade?.offer(item, "slot" in ref);
  };

  const toggleLock = (ref: ItemRef) => {
    const item = ui.itemAt(ref);
    if (item && !ui.tradeBusy()) ui.request("lockItem", { uid: item.uid, locked: !isLocked(item) });
  };

  const linkInChat = (ref: ItemRef) => {
    const item = ui.itemAt(ref);
    if (!item) return;
    const { chat } = ui.windows;
    const max = map.rules.chatLinkMax ?? 3;
    if (chat.insertLink(itemLinkText(item, ui.nameOf(item)), item.uid, max)) return;
    const isFull = chat.pendingLinks.count >= max;
    hud.notice(isFull ? `Bir mesaja en çok ${max} eşya bağlanabilir` : "Mesaja sığmıyor", "info");
  };

  const clickMaterial = (ref: ItemRef, { uid, itemId }: ItemInstance, kind: MaterialKind | undefined) => {
    if (kind === "chest") void ui.results.confirmOpenChest(ref);
    else if (kind === "transfer") ui.smithWork.startTransfer(null);
    else if (kind === "enchant_add" || kind === "enchant_change") {
      const name = ui.nameOf({ itemId });
      ui.armed = { uid, kind, name };
      ui.windows.inventory.banner(`${name}: hangi eşyaya? (Esc: vazgeç)`);
    }
  };

  /**
   * Touch screens ask first: a tap may only look at the item, and a dragged one lies above the finger that drops it.
   * Just after the bag was sorted, the player may have aimed at another item.
   */
  const useOn = async (kind: MaterialKind, name: string, target: PickedItem) => {
    const mustAsk = isTouchUi() || wasJustSorted();
    const effect = materialTargetRule(kind, target);
    const isUsedUnasked = effect.kind === "enchantAdd" || (effect.kind === "enchantChange" && effect.question === null);
    const lines = [`Eşya: ${target.name}`];
    if (mustAsk && isUsedUnasked && !(await confirmDialog(host, `${name} kullanılsın mı?`, lines, "Kullan"))) return;
    const found = findAgain(ui, target);
    const item = found && ui.picked(found.ref);
    if (item) await ui.smithWork.useMaterial(kind, item);
  };

  const useSystemItem = async ({ uid, itemId }: ItemInstance) => {
    const use = materialUse(map, itemId);
    if (use === "apple_vip" && !(await agreesToVip(itemId))) return;
    if (use !== "memory") {
      ui.request("useItem", { uid });
      return;
    }
    const { memory, memoryAt = 0, now = ui.serverNow() } = ui.latest?.sys ?? {};
    const place = memory ? (map.maps.find(({ id }) => id === memory.mapId)?.name ?? memory.mapId) : null;
    const wait = memoryAt > now ? `yaklaşık ${waitText(memoryAt - now)} sonra hazır` : null;
    const mode = await openRecallDialog(host, place, wait);
    if (mode) ui.request("useItem", { uid, mode });
  };

  /**
   * Asks before the apples are spent. With too few apples it doesn't ask: the server then says how many are missing.
   */
  const agreesToVip = (itemId: string) => {
    const { hidden_vip_apples: apples = 10, hidden_vip_days: days = 30 } = systemsOf(map).config;
    if (countItem(ui.latest?.inventory ?? [], itemId) < apples) return true;
    const question = `${apples} Kadim Elma verip ${days} gün VIP alınsın mı?`;
    return confirmDialog(host, question, ["VIP'in varsa süresine eklenir."], "VIP Al");
  };

  const announce = async (uid: string) => {
    const text = await askAnnouncement(host, ANNOUNCE_MAX_LETTERS, ui.announcement, (draft) => {
      ui.announcement = draft;
    });
    if (text) ui.request("announceScroll", { uid, text });
  };

  const actions: ItemActions = {
    ...createSplitting(ui),
    clickItem(ref, event) {
      if (event?.shiftKey) return linkInChat(ref);
      if (event?.altKey) return toggleLock(ref);
      if (event?.ctrlKey || event?.metaKey) return ui.destroyRequests.bulkToggle(ref);
      const item = ui.itemAt(ref);
      if (!item || ui.trade?.isOpen || ui.revealBusy()) return;
      const picked = ui.picked(ref);
      const { armed, selectedUid, smithWork, transfer, windows } = ui;
      // A second click on the armed material only disarms it, so its tooltip stays.
      const wasChoosing = smithWork.choosing && item.uid !== armed?.uid;
      if (transfer.active) {
        if (picked) void transfer.pick(picked);
      } else if (armed) {
        smithWork.endChoice();
        if (picked && item.uid !== armed.uid) void useOn(armed.kind, armed.name, picked);
      } else if (picked?.slot === "material") {
        // Beside an open depot, this may be the first click of the double click that puts the item in, so do nothing
        // yet.
        if (!windows.storage.isOpen && !wasJustTaking()) clickMaterial(ref, item, defOf(item)?.materialKind);
      } else if (windows.smith.isOpen) smithWork.select(ref);
      // After a tap the tooltip stays, and would cover the buttons and items that the player needs next.
      const hasChosen = wasChoosing || smithWork.choosing || ui.selectedUid !== selectedUid;
      if (hasChosen && isTouchUi()) windows.tooltip.hide();
    },
    isSingleClick: () => ui.smithWork.choosing || wasJustSorted(),
    doubleClick(ref) {
      if (ui.trade?.isOpen) return offer(ref);
      if (wasJustTaking()) return;
      const item = ui.itemAt(ref);
      if (!item || ui.revealBusy()) return;
      const def = defOf(item);
      if (ui.windows.storage.isOpen && "invIndex" in ref) void ui.storage.put(ref.invIndex);
      else if (cosmeticSlotOf(def) && "invIndex" in ref) ui.request("costumeEquip", inBag(ui, item, asIs));
      else if ((def?.slot ?? "material") === "material") actions.use(item);
      else if ("slot" in ref) ui.request("unequip", worn(item));
      else ui.request("equip", inBag(ui, item, asIs));
    },
    rightClick(ref) {
      if (wasJustSorted()) return;
      const { merchant, market, storage, smith } = ui.windows;
      if (ui.trade?.isOpen) offer(ref);
      else if (merchant.isOpen) void ui.merchant.sell(ref);
      else if (market.isOpen) ui.market.pick(ref);
      else if (storage.isOpen && "invIndex" in ref) void ui.storage.put(ref.invIndex);
      else if (smith.isOpen && ui.picked(ref)?.slot !== "material") ui.smithWork.select(ref);
      else if ("slot" in ref) actions.doubleClick(ref);
    },
    touchMenu(ref) {
      const item = ui.itemAt(ref);
      const def = item && defOf(item);
      if (!item || !def) return null;
      const { windows, trade, questItems } = ui;
      /** Looks the item up again: it may have moved since the menu was opened. */
      const withItem = (act: (place: ItemRef) => void) => () => {
        const found = ui.shown && findItemByUid(ui.shown, item.uid);
        if (found) act(found.ref);
      };
      const isUsable =
        PLAIN_USE.has(def.materialKind) || item.itemId === ANNOUNCE_SCROLL_ID || materialUse(map, item.itemId) !== null;
      const isWorn = "slot" in ref;
      const situation = {
        isPotion: potionKind(def) !== null,
        isChest: def.materialKind === "chest",
        isCosmetic: cosmeticSlotOf(def) !== null,
        isUsable,
        isMaterial: def.slot === "material",
        isWorn,
        canSplit: def.stackable === true && item.qty > 1 && !isWorn,
        isLocked: isLocked(item),
        isQuestItem: questItems.has(item.itemId),
        inBulkBox: ui.bulk.includes(item.uid),
        trade: trade?.isOpen === true,
        storage: windows.storage.isOpen,
        merchant: windows.merchant.isOpen,
        market: windows.market.isOpen,
        smith: windows.smith.isOpen,
      };
      return itemMenu(situation, {
        openChest: withItem((place) => void ui.results.confirmOpenChest(place)),
        putAway: withItem((place) => "invIndex" in place && void ui.storage.put(place.invIndex)),
        doubleClick: withItem(actions.doubleClick),
        rightClick: withItem(actions.rightClick),
        split: withItem((place) => void actions.splitOff(place, true)),
        lock: withItem(toggleLock),
        link: withItem(linkInChat),
        bulk: withItem(ui.destroyRequests.bulkToggle),
        destroy: withItem((place) => void ui.destroyRequests.destroy(place)),
      });
    },
    async dropItem(from, to, shift) {
      if (ui.revealBusy()) return;
      if (ui.trade?.isOpen) return hud.notice("Ticaret sırasında eşyalar taşınamaz", "info");
      const item = ui.itemAt(from);
      if (!item) return;
      const def = defOf(item);
      const target = ui.picked(to);
      if (def?.materialKind && WORKING_MATERIALS.has(def.materialKind) && target && target.slot !== "material") {
        return useOn(def.materialKind, ui.nameOf(item), target);
      }
      const canSplit = "invIndex" in from && "invIndex" in to && def?.stackable === true && item.qty > 1;
      if (!shift || !canSplit) {
        ui.request("moveItem", moved(item, to));
        return;
      }
      const qty = await askQuantity(host, `${ui.nameOf(item)}: kaç adet taşınsın?`, item.qty, "Böl");
      if (qty !== null) ui.request("moveItem", moved(item, to, qty));
    },
    sortBag() {
      if (!ui.revealBusy() && !ui.tradeBusy()) ui.request("bagSort", EMPTY_PAYLOAD);
    },
    toggleRecipes: () => ui.windows.recipes.toggle(),
    async buyRow(row, price) {
      const lines = [`Fiyat: ${goldAmountText(price)}`, "Açılan satır kalıcıdır (8 göz)."];
      if (!(await confirmDialog(host, `3. sayfanın ${row}. satırı açılsın mı?`, lines, "Aç"))) return;
      // The request doesn't name the row: sent twice, it would also buy the next row, which costs more.
      const isNext = () => ui.latest && bagRowOffer(ui.latest).row === row;
      ui.request("invRowBuy", new ItemPayload([], () => (isNext() ? EMPTY_PAYLOAD : null), "Bu satır zaten açık"));
    },
    use(item) {
      const { uid, itemId } = item;
      const def = defOf(item);
      if (potionKind(def)) ui.quickRequests.drink(itemId);
      else if (PLAIN_USE.has(def?.materialKind)) return ui.request("useItem", { uid });
      else if (materialUse(map, itemId)) void useSystemItem(item);
      else if (itemId === ANNOUNCE_SCROLL_ID) void announce(uid);
      return true;
    },
    unequipCostume(slot) {
      if (!ui.tradeBusy()) ui.request("costumeUnequip", { slot });
    },
    dropOnCostume(slot, ref) {
      if (ui.tradeBusy()) return;
      const item = ui.itemAt(ref);
      const def = item && defOf(item);
      if (item && "invIndex" in ref && def && cosmeticSlotOf(def) === slot)
        ui.request("costumeEquip", inBag(ui, item, asIs));
      else hud.notice("Bu eşya bu yuvaya takılamaz", "error");
    },
    itemPower(item) {
      const view = ui.shown;
      if (!view || !powerData) return null;
      const { cls, level, attrs, equipped, skills, sys, petPower = null, permanent = [] } = view;
      const worn = Object.values(equipped).filter((piece) => piece !== null && piece !== undefined);
      const subject = { cls, level, attrs, equipped: worn, skills, ranks: sys?.ranks, pet: petPower, extra: permanent };
      return computeItemPowerDelta(powerData, { ...subject, equippedBySlot: equipped }, item);
    },
  };
  stackSplitHook.resolve = (ref, split) => (split ? actions.splitOff(ref) : Promise.resolve(ref));
  return actions;
}

function itemPowerData({ powerData, items, upgrade, skills, systems }: MapInfo): CombatData | null {
  return powerData ? { ...powerData, items, upgrade, skills, systems } : null;
}
