/**
 * Shows the server's answers: as a notice, as a line in the chat, or after some suspense. During the suspense,
 * everything that would give the outcome away is frozen.
 */
import type { ScreenPoint } from "#control/camera/screen-point";
import { gameEvents } from "#control/game-events";
import type { UiContext, UiResults } from "#session/ui-controller/ui-context";
import { FULL_BONUSES } from "#shared/items/bonus-text";
import type { ItemInstance, ItemRef } from "#shared/protocol/items";
import type { ActionName, ActionResult } from "#shared/protocol/results";
import { confirmDialog } from "#ui/frame/dialogs";
import { findItemByUid, plusScale } from "#ui/items/item-lookup";
import { findAgain } from "#windows/item-places";
import { chestReveal, chestTexts } from "./chest-reveal";
import { FULL_REVEAL, ResultSuspense, type RevealTiming, SHORT_REVEAL } from "./result-suspense";

/** For these actions, `ok` only means that the attempt was made. `success` tells whether it worked. */
const SUCCESS_FLAG_ACTIONS: ReadonlySet<ActionName> = new Set([
  "craft",
  "fieldCraft",
  "socketAdd",
  "stoneCombine",
  "skillTrain",
  "upgrade",
  "enchantAdd",
]);
/** Their results are also written into the chat. */
const BULK: ReadonlySet<ActionName> = new Set(["bulkSell", "bulkDestroy"]);
const WORDLESS_SUCCESS: ReadonlyMap<ActionName, string> = new Map([
  ["shopBuy", "Satın alındı"],
  ["shopSell", "Satıldı"],
]);

const CHEST_REVEAL: RevealTiming = { ...FULL_REVEAL, afterResultMs: 0 };

/** `item`: as it was before the attempt. */
interface Attempt {
  action: "upgrade" | "enchantAdd";
  item: ItemInstance;
}
type StagedMoment = Attempt | { action: "openChest"; point: ScreenPoint };

export function createUiResults(ui: UiContext): UiResults {
  const { hud, map, host, entities, freezeSelf, releaseSelf } = ui.deps;
  const suspense = new ResultSuspense<ActionResult>();
  let moment: StagedMoment | null = null;

  const say = (message: string | undefined, ok: boolean) => {
    if (message) hud.notice(message, ok ? "ok" : "error");
  };
  const origin = (uid: string | null): ScreenPoint =>
    (uid === ui.selectedUid ? ui.windows.smith.slotCentre() : null) ??
    (uid === null ? null : ui.windows.inventory.slotCentre(uid)) ?? { x: innerWidth / 2, y: innerHeight * 0.4 };
  const momentPlace = () => (moment?.action === "openChest" ? moment.point : origin(moment?.item.uid ?? null));

  const stage = (next: StagedMoment) => {
    moment = next;
    ui.windows.chat.hold(true);
    ui.windows.banner.hold(true);
    freezeSelf();
    ui.redrawBusy();
  };

  /** Ends the suspense: unfreezes the windows and shows the current state in them. */
  const unfreeze = () => {
    const { moments, smith, inventory, chat, banner } = ui.windows;
    moment = null;
    moments.setTension(0);
    smith.setStage(0);
    entities.holdSelfPlus("weapon", null);
    entities.holdSelfPlus("armor", null);
    inventory.shake(null);
    if (ui.latest) ui.apply(ui.latest);
    ui.redrawBusy();
    releaseSelf();
    chat.hold(false);
    banner.hold(false);
  };

  const reveal = (outcome: ActionResult | null) => {
    const revealed = moment;
    unfreeze();
    if (!outcome) hud.notice("Sunucudan yanıt gelmedi", "error");
    else if (!outcome.ok) say(outcome.message, false);
    else if (revealed?.action === "openChest") revealChest(outcome, revealed.point);
    else if (revealed) revealAttempt(outcome, revealed);
  };

  const revealChest = (result: ActionResult, point: ScreenPoint) => {
    const { specialText, color, scale } = chestReveal(result, map.items);
    ui.windows.moments.success(specialText, point, color, scale);
    chestSummary(result);
  };

  const chestSummary = (result: ActionResult) => {
    const { notice, chat } = chestTexts(result, map.items);
    hud.notice(notice, "ok");
    ui.windows.chat.addSystem(chat);
  };

  const revealAttempt = (result: ActionResult, { action, item: before }: Attempt) => {
    const { moments, smith } = ui.windows;
    const { uid } = before;
    const { plus, bonuses } = (ui.latest && findItemByUid(ui.latest, uid)?.item) ?? before;
    const count = bonuses.length;
    const ok = result.success === true;
    const isFull = ok && count >= FULL_BONUSES;
    if (action === "upgrade") gameEvents.emit("upgrade", { ok, plus });
    else gameEvents.emit("enchant", { ok, full: isFull });

    const point = origin(uid);
    if (!ok) {
      moments.failure(
        "Başarısız",
        action === "upgrade" && plus < before.plus ? "−1" : "",
        smith.isOpen ? smith.el : null,
      );
    } else if (action === "upgrade") {
      moments.success(`+${plus}!`, point, "gold", plusScale(plus), plus >= 7 ? "Efsanevi bir başarı!" : "");
    } else if (isFull) {
      moments.success("5/5!", point, "purple", 1.8, "Bütün efsunlar dolu!");
    } else {
      moments.success(`${count}/5`, point, "purple", 0.8);
    }
    say(result.message, ok);
  };

  const chestPoint = (uid: string | undefined): ScreenPoint =>
    (uid === undefined ? null : ui.windows.inventory.slotCentre(uid)) ?? { x: innerWidth / 2, y: innerHeight * 0.45 };

  ui.deps.pending.onLoss((type) => {
    if (moment?.action !== type || !suspense.waiting) return;
    suspense.stop();
    unfreeze();
  });

  return {
    get revealing() {
      return suspense.active;
    },
    onChest(result, request, now) {
      if (!result.ok) {
        say(result.message, false);
        return;
      }
      if (!suspense.start(now, CHEST_REVEAL)) {
        chestSummary(result);
        return;
      }
      const uid = request?.type === "openChest" ? request.payload.uid : undefined;
      suspense.resolve(result, now);
      // The bag still shows the chest: the new view arrives after the result.
      stage({ action: "openChest", point: chestPoint(uid) });
      ui.windows.inventory.shake(uid ?? null);
    },
    onItem(result, request, now) {
      const { action, ok, success, uid = null, message = "" } = result;
      if (request?.type === "splitStack") ui.itemActions.finishSplit(ok ? uid : null, request);
      if (ok && request?.type === "announceScroll") ui.announcement = "";
      if (moment?.action === action && suspense.waiting) {
        suspense.resolve(result, now, !ok);
        return;
      }
      if (ok && BULK.has(action)) ui.windows.chat.addSystem(message);
      if (action === "transferUndo") ui.transfer.undone();
      if (ok && action === "transfer") ui.transfer.done(result, request);
      else
        say(
          message || (ok ? WORDLESS_SUCCESS.get(action) : ""),
          ok && !(SUCCESS_FLAG_ACTIONS.has(action) && success === false),
        );
    },
    frame(now) {
      if (!suspense.active) return;
      const color = moment?.action === "enchantAdd" ? "purple" : "gold";
      const shown = ui.windows.moments.setTension(suspense.tension(now), color, momentPlace);
      if (moment?.action !== "openChest") ui.windows.smith.setStage(shown);
      const due = suspense.poll(now);
      if (due) reveal(due.outcome);
    },
    beginMoment(action, item, isBig) {
      if (!suspense.start(performance.now(), isBig ? FULL_REVEAL : SHORT_REVEAL)) return;
      stage({ action, item });
      for (const slot of ["weapon", "armor"] as const) {
        if (ui.shown?.equipped[slot]?.uid === item.uid) entities.holdSelfPlus(slot, item.plus);
      }
    },
    async confirmOpenChest(ref: ItemRef) {
      const item: ItemInstance | null = ui.itemAt(ref);
      if (!item) return;
      const lines = [ui.nameOf(item), "İçindekiler envanterine girer; sandık yok olur."];
      if (!(await confirmDialog(host, "Sandığı açmak istediğine emin misin?", lines, "Evet, aç"))) return;
      if (!ui.revealBusy() && !ui.tradeBusy() && findAgain(ui, item)) ui.request("openChest", { uid: item.uid });
    },
    origin,
  };
}
