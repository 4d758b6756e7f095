/** Enchantments go from one item to another, and for some seconds the way back. */
import { ItemPayload } from "#platform/server/item-payload";
import type { SentRequest } from "#platform/server/pending-requests";
import { FULL_BONUSES } from "#shared/items/bonus-text";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { ItemInstance } from "#shared/protocol/items";
import type { ActionResult } from "#shared/protocol/results";
import { confirmDialog } from "#ui/frame/dialogs";
import { enableWhenClicksPause } from "#ui/frame/on-press";
import { hudPart } from "#ui/hud/lanes";
import { findItemByUid, materialItemId } from "#ui/items/item-lookup";
import { giftConsent } from "#windows/gift-consent";
import type { ItemContext } from "#windows/item-context";
import { findAgain, placeOf } from "#windows/item-places";
import { EnchantTransfer, transferConfirmLines } from "./enchant-transfer";
import type { PickedItem } from "./picked-item";

export interface TransferOptions {
  /** What to choose next in the bag; null when nothing. */
  prompt(text: string | null): void;
  /** The item has received the enchantments. */
  filled(item: ItemInstance): void;
}

export function transferRequests(items: ItemContext, options: TransferOptions) {
  const { map, host, notice, request } = items;
  const choice = new EnchantTransfer(map.rules.transferMaxLevelGap);
  const undoBar = new UndoBar(host, () => request("transferUndo", EMPTY_PAYLOAD));

  const choose = (item: PickedItem) => {
    const refusal = choice.pick(item);
    if (refusal) notice(refusal, "error");
  };

  return {
    /** Waits for an item of the bag. */
    get active(): boolean {
      return choice.active;
    },
    begin(item: PickedItem | null): void {
      choice.begin();
      if (item) choose(item);
      options.prompt(choice.prompt);
    },
    cancel: () => choice.cancel(),
    async pick(item: PickedItem): Promise<void> {
      choose(item);
      const pair = choice.confirm();
      options.prompt(choice.prompt);
      if (!pair) return;
      const { source, target } = pair;
      const lines = transferConfirmLines(source, target);
      if (!(await confirmDialog(host, "Hedefteki efsunlar silinecek. Emin misin?", lines, "Evet, aktar"))) return;
      const material = { itemId: materialItemId(map, "transfer") ?? "", qty: 1 };
      const from = findAgain(items, source)?.item;
      const to = from && findAgain(items, target)?.item;
      const consent = to && (await giftConsent(items, [material], to));
      if (!consent) return;
      const places = () => {
        const [lost, kept] = [placeOf(items, from), placeOf(items, to)];
        return lost && kept && { source: lost, target: kept, ...consent };
      };
      request("transfer", new ItemPayload([from, to], places));
    },
    done({ message }: Pick<ActionResult, "message">, request: SentRequest | null): void {
      if (message) notice(message, "ok");
      undoBar.show((map.rules.transferUndoSeconds ?? 0) * 1000, performance.now());
      const target = request?.items[1];
      const item = target && items.latest && findItemByUid(items.latest, target.uid)?.item;
      if (item && target.bonuses.length < FULL_BONUSES && item.bonuses.length >= FULL_BONUSES) options.filled(item);
    },
    undone: () => undoBar.hide(),
    /** @frame */
    frame: (now: number) => undoBar.frame(now),
  };
}

/** A button that undoes the last transfer of enchantments, for some seconds. */
class UndoBar {
  private readonly el: HTMLElement;
  private undoUntil = 0;
  private seconds = 0;

  constructor(host: HTMLElement, undo: () => boolean) {
    this.el = hudPart("undo-bar", host, "button");
    this.el.hidden = true;
    // It stays for so long that the player may be fighting again, and it stands in the middle of the fight.
    enableWhenClicksPause(document.documentElement, this.el);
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
