/** What the player has the smith do, what materials do to items, and the way back from a transfer of enchantments. */
import { appendEl } from "#platform/page/elements";
import { FULL_REVEAL, SHORT_REVEAL } from "#session/ui-controller/results/result-suspense";
import type { SmithRequests, UiContext } from "#session/ui-controller/ui-context";
import { isBound } from "#shared/items/item-state";
import { stoneById } from "#shared/items/sockets";
import { findUsable } from "#shared/items/systems";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { GiftConsent, ItemRef, MaterialKind } from "#shared/protocol/items";
import { confirmDialog } from "#ui/frame/dialogs";
import { findItemByUid, materialItemId } from "#ui/items/item-lookup";
import { systemsOf, upgradeConfirmText } from "#ui/items/item-texts";
import { GIFT_QUESTION, GIFT_YES, giftConsent } from "#windows/gift-consent";
import { upgradeInfo } from "#windows/smith/smith-model";
import { EnchantTransfer, transferConfirmLines } from "./enchant-transfer";
import { materialTargetRule } from "./material-target";
import type { PickedItem } from "./picked-item";

const FULL_BONUSES = 5;

export function createSmithRequests(ui: UiContext): SmithRequests {
  const { map, host, hud, pending } = ui.deps;
  const transfer = new EnchantTransfer(map.rules.transferMaxLevelGap);
  const undoBar = new UndoBar(host, () => ui.request("transferUndo", EMPTY_PAYLOAD));
  /** The target of the last transfer, to tell whether it filled the item. */
  let lastTransfer: { uid: string; bonuses: number } | null = null;

  const ask = (question: string, lines: Parameters<typeof confirmDialog>[2], yes: string) =>
    confirmDialog(host, question, lines, yes);
  const isStill = (ref: ItemRef, uid: string) => ui.itemAt(ref)?.uid === uid;
  const oneOf = (kind: MaterialKind) => ({ itemId: materialItemId(map, kind) ?? "", qty: 1 });
  const showPrompt = () => ui.windows.inventory.banner(transfer.prompt ?? ui.bagLine);

  /** The smith's item with its place; null when nothing can be done to it now. */
  const atWork = () => {
    const ref = requests.selectedRef();
    const item = ref && ui.itemAt(ref);
    return ref && item && !ui.results.revealing ? { ref, item } : null;
  };

  const enchantChange = async ({ ref, uid }: PickedItem, question: string | null) => {
    if (ui.results.revealing) return;
    if (question && !(await ask(question, [], "Evet, yenile"))) return;
    const consent = await giftConsent(ui, [oneOf("enchant_change")], ui.itemAt(ref));
    if (consent && isStill(ref, uid)) ui.request("enchantChange", { target: ref, ...consent });
  };

  const requests: SmithRequests = {
    transfer,
    selectForSmith(ref) {
      const item = ui.picked(ref);
      if (ui.results.revealing || !item || item.slot === "material") return;
      ui.selectedUid = item.uid;
      ui.windows.inventory.select(item.uid);
      requests.renderSmith();
    },
    selectedRef() {
      const { shown, selectedUid } = ui;
      return shown && selectedUid !== null ? (findItemByUid(shown, selectedUid)?.ref ?? null) : null;
    },
    selectedPicked() {
      const ref = requests.selectedRef();
      return ref && ui.picked(ref);
    },
    renderSmith() {
      const { shown, windows, results } = ui;
      if (shown && windows.smith) {
        const ref = requests.selectedRef();
        windows.smith.render({
          view: shown,
          item: ref && ui.itemAt(ref),
          isPending: (key) => pending.isPending(key),
          busy: results.revealing,
        });
      }
      requests.renderMerchant();
    },
    renderMerchant() {
      const { shown, windows, results } = ui;
      if (shown) {
        windows.merchant?.render({
          view: shown,
          isPending: (key) => pending.isPending(key),
          busy: results.revealing,
        });
      }
      ui.destroyRequests.renderBulk();
    },
    async upgrade(blessing, protection) {
      const work = atWork();
      const view = ui.shown;
      if (!work || !view) return;
      const { ref, item } = work;
      const step = map.upgrade[item.plus];
      const materials = step ? [{ itemId: step.materialItem, qty: step.materialQty }] : [];
      if (blessing) materials.push(oneOf("blessing"));
      if (protection) materials.push(oneOf("protection"));

      const { mitik, maxed, chance } = upgradeInfo(item, map, view.inventory, view.gold);
      const isMortal = mitik !== null && !maxed;
      if (isMortal) {
        const { title, lines, ok } = upgradeConfirmText(ui.nameOf(item), mitik.lives, mitik.left, chance, protection);
        if (!(await ask(title, lines, ok))) return;
      }
      const consent = await giftConsent(ui, materials, item);
      if (!consent || !isStill(ref, item.uid) || ui.results.revealing) return;
      const confirmed = isMortal ? { mitikConfirm: true as const } : {};
      if (ui.request("upgrade", { ...ref, blessing, protection, ...consent, ...confirmed })) {
        ui.results.beginMoment("upgrade", item, FULL_REVEAL);
      }
    },
    async enchantAdd(ref) {
      const item = ref && ui.itemAt(ref);
      if (!item || ui.results.revealing) return;
      const consent = await giftConsent(ui, [oneOf("enchant_add")], item);
      if (!consent || !isStill(ref, item.uid) || ui.results.revealing) return;
      if (ui.request("enchantAdd", { target: ref, ...consent })) {
        ui.results.beginMoment(
          "enchantAdd",
          item,
          item.bonuses.length === FULL_BONUSES - 1 ? FULL_REVEAL : SHORT_REVEAL,
        );
      }
    },
    async socketAdd(stoneUid) {
      const work = atWork();
      const stone = ui.latest?.inventory.find((slot) => slot?.uid === stoneUid);
      if (!work || !stone) return;
      const { ref, item } = work;
      let consent: GiftConsent = {};
      if (isBound(stone) && !isBound(item)) {
        if (!(await ask(GIFT_QUESTION, ["Bu taş bir hediye: takılan eşya da hediye olur."], GIFT_YES))) return;
        consent = { acceptGift: true };
      }
      const systems = systemsOf(map);
      const chance = stoneById(systems, stone.itemId)?.addChance ?? 0;
      const failure = systems.config.socket_fail_breaks
        ? "Başarısız olursa taş kırılır ve yuvayı doldurur."
        : "Başarısız olursa taş yok olur.";
      const lines = [`Başarı şansı: %${chance}. ${failure}`];
      if (!(await ask(`${ui.nameOf(stone)} takılsın mı?`, lines, "Evet, tak"))) return;
      if (isStill(ref, item.uid)) ui.request("socketAdd", { target: ref, stoneUid, ...consent });
    },
    async socketTool(kind, index = 0) {
      const work = atWork();
      if (!work) return;
      const { ref, item } = work;
      const systems = systemsOf(map);
      const tool = findUsable(systems, kind === "socketOpen" ? "socket_open" : "socket_remove");
      const consent = await giftConsent(ui, tool ? [{ itemId: tool.item, qty: 1 }] : [], item);
      if (!consent || !isStill(ref, item.uid)) return;
      if (kind === "socketOpen") {
        ui.request("socketOpen", { target: ref, ...consent });
        return;
      }
      const after = systems.config.socket_remove_keeps_stone ? "Taş çantana döner." : "Yuvadaki taş yok olur.";
      if (!(await ask("Yuva boşaltılsın mı?", [after], "Evet, sök"))) return;
      if (isStill(ref, item.uid)) ui.request("socketRemove", { target: ref, index, ...consent });
    },
    async useMaterial(kind, target) {
      const effect = materialTargetRule(kind, target);
      if (effect.kind === "error") hud.notice(effect.message, "error");
      else if (effect.kind === "enchantAdd") await requests.enchantAdd(target.ref);
      else if (effect.kind === "enchantChange") await enchantChange(target, effect.question);
      else if (effect.kind === "transfer") requests.startTransfer(target);
      else if (!ui.npcInteract.nearRole("smith")) hud.notice("Artı basmak için Demirciye git", "info");
      else {
        ui.selectedUid = target.uid;
        ui.npcInteract.showService("smith", true);
        ui.windows.smith?.setTab("upgrade");
      }
    },
    disarm() {
      ui.armed = null;
      showPrompt();
    },
    startTransfer(item) {
      if (ui.results.revealing) return;
      requests.disarm();
      ui.showInventory(true);
      transfer.begin();
      const refusal = item && transfer.pick(item);
      if (refusal) hud.notice(refusal, "error");
      showPrompt();
    },
    async pickTransfer(item) {
      const refusal = transfer.pick(item);
      if (refusal) hud.notice(refusal, "error");
      const pair = transfer.confirm();
      showPrompt();
      if (!pair) return;
      const { source, target } = pair;
      const lines = transferConfirmLines(source, target);
      if (!(await ask("Hedefteki efsunlar silinecek. Emin misin?", lines, "Evet, aktar"))) return;
      const consent = await giftConsent(ui, [oneOf("transfer")], ui.itemAt(target.ref));
      const before = ui.itemAt(target.ref);
      if (!consent || before?.uid !== target.uid || !isStill(source.ref, source.uid)) return;
      if (ui.request("transfer", { source: source.ref, target: target.ref, ...consent })) {
        lastTransfer = { uid: target.uid, bonuses: before.bonuses.length };
      }
    },
    afterTransfer({ message }) {
      if (message) hud.notice(message, "ok");
      undoBar.show((map.rules.transferUndoSeconds ?? 0) * 1000, performance.now());
      const moved = lastTransfer;
      lastTransfer = null;
      const item = moved && ui.latest && findItemByUid(ui.latest, moved.uid)?.item;
      if (!item || moved.bonuses >= FULL_BONUSES || item.bonuses.length < FULL_BONUSES) return;
      ui.windows.moments.success("5/5!", ui.results.origin(item.uid), "purple", 1.5, "Efsunlar aktarıldı");
    },
    hideUndo: () => undoBar.hide(),
    frame: (now) => undoBar.frame(now),
  };
  return requests;
}

/** Takes a transfer back as long as its seconds run. */
class UndoBar {
  private readonly el: HTMLButtonElement;
  private undoUntil = 0;
  private seconds = 0;

  constructor(host: HTMLElement, undo: () => boolean) {
    this.el = appendEl("button", "undo-bar", host);
    this.el.hidden = true;
    this.el.onclick = () => {
      if (undo()) this.hide();
    };
  }

  show(ms: number, now: number): void {
    this.undoUntil = now + ms;
    this.seconds = 0;
    this.el.hidden = ms <= 0;
    this.frame(now);
  }

  hide(): void {
    this.el.hidden = true;
  }

  frame(now: number): void {
    if (this.el.hidden) return;
    const seconds = Math.ceil((this.undoUntil - now) / 1000);
    if (seconds === this.seconds) return;
    this.seconds = seconds;
    if (seconds <= 0) this.hide();
    else this.el.textContent = `Aktarmayı geri al (${seconds} sn)`;
  }
}
