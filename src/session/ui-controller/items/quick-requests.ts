/** The quick slots beside the skills: their items, what a press uses, and the potions that are drunk automatically. */
import { gameEvents } from "#control/game-events";
import { type ActionId, keyBindings } from "#control/input/key-bindings";
import type { QuickRequests, UiContext } from "#session/ui-controller/ui-context";
import { countItem } from "#shared/items/bag";
import { potionKind } from "#shared/items/potions";
import { ownEntry } from "#shared/own-entry";
import type { ItemRef } from "#shared/protocol/items";
import type { PotionKind } from "#shared/protocol/words";
import type { AutoPotionSettings } from "#shared/protocol/world/auto-potion";
import { itemGlyph } from "#ui/items/item-icon";
import { ITEM_DRAG_TYPE, parseItemRef } from "#ui/items/item-ref";
import { materialUse } from "#ui/items/item-texts";
import {
  bestQuickPotion,
  EXTRA_SLOTS,
  isQuickUsable,
  potionCooldownKey,
  quickActionId,
} from "#ui/skill-bar/quick-slot-store";
import { ANNOUNCE_SCROLL_ID } from "./item-actions";

const POTIONS: Record<PotionKind, { action: ActionId; none: string; only: string }> = {
  hp: { action: "potionHp", none: "Can iksirin yok", only: "Bu yuvaya yalnız can iksiri konur" },
  mp: { action: "potionMp", none: "Mana iksirin yok", only: "Bu yuvaya yalnız mana iksiri konur" },
};
const KINDS = ["hp", "mp"] as const;

export function createQuickRequests(ui: UiContext): QuickRequests {
  const { map, host, hud, skillBar, send, pending } = ui.deps;
  const { potionCooldowns } = ui;
  let auto: AutoPotionSettings = { hpPct: 0, mpPct: 0, hpItem: null, mpItem: null };
  let autoPotionKnown = false;
  let hasSynced = false;
  /**
   * The settings that were last sent. If the server refuses them, it answers with other items: without this check, the
   * client would send them again and again.
   */
  let asked: AutoPotionSettings | null = null;

  const choice = (kind: PotionKind) => {
    const { latest, quick } = ui;
    return latest && quick
      ? bestQuickPotion(latest.inventory, map.items, kind, latest.level, quick.get(kind))
      : { itemId: null, count: 0 };
  };
  const bound = () => ({ hpItem: ui.quick?.get("hp") ?? null, mpItem: ui.quick?.get("mp") ?? null });
  const sendAuto = (settings: AutoPotionSettings) => {
    auto = asked = settings;
    send("autoPotion", { settings });
  };
  const tellBound = (action: ActionId, itemId: string) =>
    hud.notice(`${keyBindings().label(action)}: ${ui.nameOf({ itemId })}`, "ok");

  const bindQuick = (kind: PotionKind, ref: ItemRef) => {
    const item = ui.itemAt(ref);
    if (!item || !ui.quick) return;
    const { only, action } = POTIONS[kind];
    if (potionKind(ownEntry(map.items, item.itemId)) !== kind) return hud.notice(only, "error");
    setPotion(kind, item.itemId);
    tellBound(action, item.itemId);
  };
  const setPotion = (kind: PotionKind, itemId: string | null) => {
    ui.quick?.set(kind, itemId);
    requests.renderQuick();
    requests.syncAutoPotion();
  };

  const isUsable = (itemId: string) =>
    isQuickUsable(ownEntry(map.items, itemId), itemId, [ANNOUNCE_SCROLL_ID]) || materialUse(map, itemId) !== null;
  const bindExtra = (index: number, ref: ItemRef) => {
    const item = ui.itemAt(ref);
    if (!item || !ui.quick) return;
    const { itemId } = item;
    if (!isUsable(itemId)) {
      return hud.notice("Bu yuvaya yalnız kullanılabilir eşya konur (iksir, parşömen, pet yemi)", "error");
    }
    setExtra(index, itemId);
    tellBound(quickActionId(index), itemId);
  };
  const setExtra = (index: number, itemId: string | null) => {
    ui.quick?.setSlot(index, itemId);
    requests.renderQuick();
  };

  const requests: QuickRequests = {
    useQuick(kind) {
      if (!ui.latest) return;
      const { itemId } = choice(kind);
      if (itemId) return requests.drink(itemId);
      const isTooStrong = ui.latest.inventory.some(
        (item) => item && potionKind(ownEntry(map.items, item.itemId)) === kind,
      );
      hud.notice(isTooStrong ? "İksirlerin için seviyen yetmiyor" : POTIONS[kind].none, "info");
    },
    drink(itemId) {
      const kind = potionKind(ownEntry(map.items, itemId));
      const now = performance.now();
      if (!kind || potionCooldowns.isCooling(potionCooldownKey(kind), now)) return;
      if (!send("usePotion", { itemId })) return;
      potionCooldowns.start(potionCooldownKey(kind), now, map.rules.potionCooldownMs);
      skillBar?.flashQuick(kind);
    },
    onPotion({ ok, message, cooldownMs = 0 }, request, now) {
      const kind = request?.type === "usePotion" ? potionKind(ownEntry(map.items, request.payload.itemId)) : null;
      if (request && kind) {
        const key = potionCooldownKey(kind);
        if (!ok) potionCooldowns.reject(key, request.sentAt);
        else if (cooldownMs > 0) potionCooldowns.extend(key, now, cooldownMs);
        else potionCooldowns.confirm(key, request.sentAt, now);
        if (ok) gameEvents.emit("potion", { kind });
      }
      if (!ok && message) hud.notice(message, "error");
    },
    useExtra(index) {
      const itemId = ui.quick?.getSlot(index);
      if (!ui.latest || !itemId) return;
      const item = ui.latest.inventory.find((slot) => slot?.itemId === itemId);
      const def = ownEntry(map.items, itemId);
      if (!def || !item) return hud.notice(`${def?.name ?? "Eşya"} kalmadı`, "info");
      if (potionKind(def)) return requests.drink(itemId);
      if (!ui.tradeBusy() && ui.itemActions.use(item)) skillBar?.flashExtra(index);
    },
    renderQuick() {
      const { latest, quick } = ui;
      if (!latest || !quick || !skillBar) return;
      for (const kind of KINDS) {
        const { itemId, count } = choice(kind);
        const glyph = itemId ? itemGlyph(map, itemId) : "";
        const name = itemId ? ui.nameOf({ itemId }) : "";
        skillBar.setQuick(kind, { itemId, count, glyph, name, bound: itemId !== null && itemId === quick.get(kind) });
      }
      for (let index = 0; index < EXTRA_SLOTS; index++) {
        const itemId = quick.getSlot(index) ?? "";
        const def = ownEntry(map.items, itemId);
        const kind = potionKind(def);
        skillBar.setExtra(index, {
          itemId: def ? itemId : null,
          count: countItem(latest.inventory, itemId),
          glyph: def ? itemGlyph(map, itemId) : "",
          name: def?.name ?? "",
          cooldown: kind && potionCooldownKey(kind),
        });
      }
    },
    onAutoPotion({ settings, maxPct, drank, cooldownMs }) {
      auto = settings;
      autoPotionKnown = true;
      skillBar?.setAutoPotion(settings, maxPct);
      if (drank) {
        // The server drank it automatically, so no `result` will start the cooldown.
        potionCooldowns.start(potionCooldownKey(drank), performance.now(), cooldownMs ?? map.rules.potionCooldownMs);
        skillBar?.flashQuick(drank);
        gameEvents.emit("potion", { kind: drank });
      }
      requests.syncAutoPotion();
    },
    sendAutoPotion: (changes) => sendAuto({ ...auto, ...changes, ...bound() }),
    syncAutoPotion() {
      if (!autoPotionKnown || !ui.quick) return;
      const { hpItem, mpItem } = bound();
      const isNewDevice = !hasSynced && !hpItem && !mpItem;
      hasSynced = true;
      if (isNewDevice) {
        // Adopts the choice from the player's other device. Empty slots would make the server drink the dearest
        // potions.
        for (const kind of KINDS) ui.quick.set(kind, auto[`${kind}Item`]);
        requests.renderQuick();
        return;
      }
      const differs = (known: AutoPotionSettings | null) => hpItem !== known?.hpItem || mpItem !== known.mpItem;
      if (differs(auto) && differs(asked)) sendAuto({ ...auto, hpItem, mpItem });
    },
  };

  // If the request was lost with the line, sends it again: the panel already shows the new settings.
  pending.onLoss((type) => {
    if (type === "autoPotion") sendAuto(auto);
  });

  if (skillBar) {
    // While a finger drags such an item, the quick slots cover parts of the windows, on upright phones the bin.
    host.addEventListener("dragstart", ({ dataTransfer }) => {
      const ref = parseItemRef(dataTransfer?.getData(ITEM_DRAG_TYPE) ?? "");
      const item = ref && ui.itemAt(ref);
      document.body.classList.toggle("holds-usable", item !== null && isUsable(item.itemId));
    });
    skillBar.quickCooldowns = potionCooldowns;
    skillBar.onQuickUse = requests.useQuick;
    skillBar.onQuickDrop = bindQuick;
    skillBar.onQuickClear = (kind) => setPotion(kind, null);
    skillBar.onExtraUse = requests.useExtra;
    skillBar.onExtraDrop = bindExtra;
    skillBar.onExtraClear = (index) => setExtra(index, null);
    skillBar.onAutoPotion = requests.sendAutoPotion;
  }
  return requests;
}
