import "./trade.css";
import { appendEl, makeElement } from "#platform/page/elements";
import { goldAmountText } from "#shared/number-texts";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { TradeView } from "#shared/protocol/economy/trade";
import type { BagSlot, ItemRef } from "#shared/protocol/items";
import { formatMinSec } from "#shared/time-texts";
import { parseGoldInput } from "#shared/typed-numbers";
import { GameWindow } from "#ui/frame/game-window";
import { onPress } from "#ui/frame/on-press";
import { isEnter, makeTextField } from "#ui/frame/text-field";
import { isBehindKeyboard } from "#ui/frame/window-fit";
import type { ItemViewer } from "#ui/items/item-description";
import { acceptItemDrop } from "#ui/items/item-drag";
import { renderItemSlot } from "#ui/items/item-slot";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { stackSplitHook } from "#ui/items/stack-split";
import { TRADE_SLOTS, tradeConfirmState } from "./trade-model";

/** Ms from the last key press until the amount is sent. */
const TRADE_GOLD_DELAY_MS = 600;
/** How long the player looks at a change before he can confirm it. The server counts from the change itself. */
const CHANGE_LOCK_MS = 3_000;
const HINT = "Envanterden çift tık, sağ tık ya da sürükleyerek ekle · Değişiklikten sonra 3 sn onay kilidi";
const TRADE_CONFIRMED_TEXT = "Onayladı ✔";
const TRADE_WAITING_TEXT = "Onay bekleniyor";

export interface TradeWindowHandlers {
  remove(uid: string): void;
  gold(amount: number): void;
  confirm(): void;
  cancel(): void;
  drop(ref: ItemRef): void;
  viewer(): ItemViewer | null;
  ownGold(): number;
}

type Side = "mine" | "theirs";

interface Panel {
  root: HTMLElement;
  title: HTMLElement;
  slots: HTMLElement[];
  status: HTMLElement;
}

/** Both offers side by side. It never closes itself: the server ends a trade. */
export class TradeWindow extends GameWindow {
  /** Opens the chat on touch screens, where this window covers the chat's own button. */
  readonly chat: HTMLElement;
  private readonly panels: Record<Side, Panel>;
  private readonly gold: HTMLInputElement;
  private readonly theirGold: HTMLElement;
  private readonly notice: HTMLElement;
  private readonly confirm: HTMLButtonElement;
  private readonly time: HTMLElement;
  private view: TradeView | null = null;
  /** Page time from which the offers can be confirmed; infinite while the player can't see what has changed. */
  private lockUntil = 0;
  /** `rev` of the offers that the player has last seen; null without a trade. */
  private seenRev: number | null = null;
  private endsAt = 0;
  private lockSeconds = -1;
  private leftSeconds = -1;
  private goldTimer: ReturnType<typeof setTimeout> | undefined;
  /** The amount that was sent last, until a view shows it. */
  private sentGold: number | null = null;

  constructor(
    host: HTMLElement,
    private readonly map: MapInfo,
    private readonly tooltip: ItemTooltip,
    private readonly handlers: TradeWindowHandlers,
  ) {
    super(host, "trade", "Ticaret", null);
    const close = this.root.querySelector<HTMLElement>(".pp-close")!;
    close.title = "Ticareti iptal et (Esc)";
    close.onclick = () => handlers.cancel();
    const body = appendEl("div", "trade-body", this.root);
    this.panels = { mine: this.addPanel(body, "mine"), theirs: this.addPanel(body, "theirs") };
    const { mine, theirs } = this.panels;
    mine.title.textContent = "Senin Teklifin";
    this.gold = this.makeGoldField();
    const label = makeElement("label", { className: "trade-gold" });
    label.title = "Vereceğin altın (en fazla kendi altının kadar)";
    appendEl("span", "trade-gold-label", label, "Altın");
    label.append(this.gold);
    mine.status.before(label);
    this.theirGold = appendEl("div", "trade-gold trade-gold-theirs");
    theirs.status.before(this.theirGold);
    this.notice = appendEl("div", "trade-notice", this.root);
    const buttons = appendEl("div", "trade-buttons", this.root);
    this.confirm = appendEl("button", "primary trade-confirm", buttons);
    onPress(this.confirm, () => {
      // A changed amount is sent first. Both players then have to check the offers again.
      const isChanged = this.isGoldChanged();
      // Leaving the field sends it, too. The next keys are meant for the game.
      if (document.activeElement === this.gold) this.gold.blur();
      else this.sendGold();
      if (!isChanged) handlers.confirm();
    });
    appendEl("button", "trade-cancel", buttons, "İptal").onclick = () => handlers.cancel();
    this.chat = appendEl("button", "trade-chat", buttons, "Sohbet");
    this.time = appendEl("span", "trade-time", buttons);
    this.time.title = "Ticaretin kalan süresi";
    appendEl("div", "inv-hint", this.root, HINT);
    acceptItemDrop(mine.root, async (ref, shift) => {
      const part = await stackSplitHook.resolve(ref, shift);
      if (part) handlers.drop(part);
    });
  }

  set(view: TradeView, now: number): void {
    this.view = view;
    this.seenRev ??= view.rev;
    this.lockUntil = Math.max(this.lockUntil, now + view.lockMs);
    this.endsAt = now + view.leftMs;
    if (view.mine.gold === this.sentGold) this.sentGold = null;
    this.panels.theirs.title.textContent = view.partnerName;
    for (const side of ["mine", "theirs"] as const) {
      for (const [place, slot] of this.panels[side].slots.entries()) {
        const item = view[side].items[place] ?? null;
        slot.dataset.uid = item?.uid ?? "";
        renderItemSlot(slot, item, this.map);
      }
    }
    this.theirGold.textContent = goldAmountText(view.theirs.gold);
    this.theirGold.classList.toggle("some", view.theirs.gold > 0);
    if (!this.isOpen || document.activeElement !== this.gold) this.gold.value = String(view.mine.gold);
    this.open();
    this.lockSeconds = -1;
    this.frame(now);
  }

  /** @frame The texts change once a second. */
  frame(now: number): void {
    const { view } = this;
    if (!view) return;
    if (view.rev !== this.seenRev) {
      const isSeen = !document.hidden && !this.isCovered();
      this.lockUntil = isSeen ? now + Math.max(CHANGE_LOCK_MS, view.lockMs) : Number.POSITIVE_INFINITY;
      if (isSeen) this.seenRev = view.rev;
    }
    const lockMs = Math.max(0, this.lockUntil - now);
    const lockSeconds = Math.ceil(lockMs / 1000);
    const leftSeconds = Math.ceil((this.endsAt - now) / 1000);
    if (lockSeconds === this.lockSeconds && leftSeconds === this.leftSeconds) return;
    this.lockSeconds = lockSeconds;
    this.leftSeconds = leftSeconds;
    const { label, disabled, notice, warn } = tradeConfirmState(view, lockMs);
    this.confirm.textContent = label;
    this.confirm.disabled = disabled;
    this.notice.textContent = notice;
    this.notice.classList.toggle("warn", warn);
    this.root.classList.toggle("locked", warn);
    const { mine, theirs } = this.panels;
    mine.status.textContent = view.mine.confirmed ? "Onayladın ✔" : TRADE_WAITING_TEXT;
    theirs.status.textContent = view.theirs.confirmed ? TRADE_CONFIRMED_TEXT : TRADE_WAITING_TEXT;
    mine.root.classList.toggle("confirmed", view.mine.confirmed);
    theirs.root.classList.toggle("confirmed", view.theirs.confirmed);
    this.time.textContent = formatMinSec(this.endsAt - now);
  }

  /** Whether something hides what the partner gives: another window, the chat, an item's tooltip, or a keyboard. */
  private isCovered(): boolean {
    return [...this.panels.theirs.slots, this.theirGold].some((part) => {
      if (this.tooltip.covers(part)) return true;
      const { x, y, width, height } = part.getBoundingClientRect();
      if (isBehindKeyboard(y + height / 2)) return true;
      const top = document.elementFromPoint(x + width / 2, y + height / 2);
      return top !== null && !this.root.contains(top);
    });
  }

  protected override closed(): void {
    clearTimeout(this.goldTimer);
    this.view = null;
    this.seenRev = null;
    this.lockUntil = 0;
    this.sentGold = null;
    this.gold.blur();
    this.tooltip.hide();
  }

  private addPanel(body: HTMLElement, side: Side): Panel {
    const root = appendEl("div", `trade-panel trade-${side}`, body);
    const title = appendEl("div", "trade-title", root);
    const grid = appendEl("div", "trade-grid", root);
    const slots = Array.from({ length: TRADE_SLOTS }, (_, place) => {
      const slot = appendEl("div", "item-slot", grid);
      const item = (): BagSlot => this.view?.[side].items[place] ?? null;
      const isOwn = side === "mine";
      this.tooltip.attach(slot, item, this.handlers.viewer, isOwn ? () => "Tıkla: tekliften çıkar" : null);
      if (isOwn) {
        onPress(slot, () => {
          const offered = item();
          if (!offered) return;
          this.tooltip.hide();
          this.handlers.remove(offered.uid);
        });
      }
      return slot;
    });
    return { root, title, slots, status: appendEl("div", "trade-status", root) };
  }

  private makeGoldField(): HTMLInputElement {
    const field = makeTextField({ className: "trade-gold-input", inputMode: "numeric", maxLength: 15, value: "0" });
    field.oninput = () => {
      const gold = this.typedGold();
      if (field.value !== "" && field.value !== String(gold)) field.value = String(gold);
      clearTimeout(this.goldTimer);
      this.goldTimer = setTimeout(() => this.sendGold(), TRADE_GOLD_DELAY_MS);
    };
    field.onblur = () => this.sendGold();
    field.onkeydown = (event) => {
      if (event.key === "Escape") {
        event.stopPropagation();
        field.value = String(this.view?.mine.gold ?? 0);
      }
      if (isEnter(event) || event.key === "Escape") field.blur();
    };
    return field;
  }

  private typedGold(): number {
    return parseGoldInput(this.gold.value, this.handlers.ownGold());
  }

  private sendGold(): void {
    clearTimeout(this.goldTimer);
    const { view, gold: field } = this;
    if (!view) return;
    const gold = this.typedGold();
    if (document.activeElement !== field) field.value = String(gold);
    if (!this.isGoldChanged()) return;
    this.sentGold = gold;
    this.handlers.gold(gold);
  }

  /** On a slow line, the view may still show the amount before the one that was sent. */
  private isGoldChanged(): boolean {
    const gold = this.typedGold();
    return gold !== this.view?.mine.gold || gold !== (this.sentGold ?? gold);
  }
}
