import { appendEl, makeElement } from "#platform/page/elements";
import { mailRefusal } from "#shared/economy/mail-rules";
import { formatCount } from "#shared/number-texts";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { BagSlot } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";
import type { MailDraft, MailView } from "#shared/protocol/social/mail";
import { confirmDialog, type DetailLine } from "#ui/frame/dialogs";
import { onPress } from "#ui/frame/on-press";
import { redrawFor } from "#ui/frame/redraw";
import { makeGoldField, makeTextField, typedGold } from "#ui/frame/text-field";
import { acceptItemDrop } from "#ui/items/item-drag";
import { renderItemSlot } from "#ui/items/item-slot";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { stackSplitHook } from "#ui/items/stack-split";
import { attachableItems, POSTBOX_NEEDED_TEXT, postageFor } from "./mail-model";

export interface MailFormState {
  view: MailView;
  self: SelfView | null;
  near: boolean;
  /** Another mail request still waits for its answer. */
  busy: boolean;
}

/** A new letter. Its text fields are never redrawn, so that typing isn't disturbed. */
export class MailForm {
  readonly el = appendEl("div", "ml-form");
  private readonly to = makeTextField({ className: "gd-input", placeholder: "Alıcının adı", maxLength: 16 });
  private readonly subject = makeTextField({ className: "gd-input", placeholder: "Konu", maxLength: 40 });
  private readonly text = makeElement("textarea", {
    className: "gd-input ml-text",
    placeholder: "Mesajın (isteğe bağlı)",
    maxLength: 500,
    autocomplete: "off",
    spellcheck: false,
  });
  private readonly gold = makeGoldField();
  private readonly purse: HTMLElement;
  private readonly parcel: HTMLElement;
  private attached: string[] = [];
  private state: MailFormState | null = null;

  constructor(
    private readonly host: HTMLElement,
    private readonly map: MapInfo,
    private readonly tooltip: ItemTooltip,
    private readonly send: (draft: MailDraft) => void,
  ) {
    const fields = { Alıcı: this.to, Konu: this.subject, Mesaj: this.text };
    for (const [label, field] of Object.entries(fields)) {
      this.el.append(makeElement("label", { className: "ml-field" }, appendEl("span", "ml-label", null, label), field));
    }
    this.purse = appendEl("span", "gd-note");
    const gold = appendEl("span", "ml-label", null, "Altın");
    this.el.append(makeElement("label", { className: "ml-field" }, gold, this.gold, this.purse));
    this.parcel = appendEl("div", "ml-parcel", this.el);
  }

  draw(state: MailFormState): void {
    this.state = state;
    const bag = state.self?.inventory ?? [];
    this.attached = this.attached.filter((uid) => bag.some((item) => item?.uid === uid));
    this.purse.textContent = `Sende: ${formatCount(state.self?.gold ?? 0)}`;
    redrawFor(this.parcel, () => this.fillParcel(state, bag));
  }

  /**
   * Empties the form after sending, but keeps the receiver. False when the player is already writing the next letter.
   */
  clear({ subject, body }: MailDraft): boolean {
    if (this.subject.value.trim() !== subject || this.text.value !== body) return false;
    this.subject.value = "";
    this.text.value = "";
    this.gold.value = "";
    this.attached = [];
    return true;
  }

  attach(uid: string | undefined): void {
    const { state } = this;
    if (!uid || !state || this.attached.includes(uid) || this.attached.length >= state.view.maxItems) return;
    const item = state.self?.inventory.find((piece) => piece?.uid === uid);
    if (!item || mailRefusal(item) !== null) return;
    this.attached.push(uid);
    this.draw(state);
  }

  private detach(uid: string | undefined): void {
    this.attached = this.attached.filter((other) => other !== uid);
    if (this.state) this.draw(this.state);
  }

  private fillParcel(state: MailFormState, bag: readonly BagSlot[]): void {
    const { view, near, busy } = state;
    const { parcel, attached } = this;
    parcel.replaceChildren();
    appendEl("div", "ml-label", parcel, `Ekler (en çok ${view.maxItems} eşya)`);
    const slots = appendEl("div", "ml-slots", parcel);
    for (let place = 0; place < view.maxItems; place++) {
      const uid = attached[place];
      const item = bag.find((piece) => piece !== null && piece.uid === uid) ?? null;
      const slot = this.addSlot(slots, "item-slot ml-slot", item, "Tıkla: ekten çıkar", () => this.detach(uid));
      acceptItemDrop(slot, async (ref, shift) => {
        if (!("invIndex" in ref)) return;
        const part = await stackSplitHook.resolve(ref, shift);
        if (part && "invIndex" in part) this.attach(this.state?.self?.inventory[part.invIndex]?.uid);
      });
    }
    if (attached.length < view.maxItems) this.addChoice(bag);

    const postage = postageFor(view, attached.length);
    const row = appendEl("div", "gd-row ml-actions", parcel);
    appendEl("span", "gd-note gd-grow", row, `Posta ücreti: ${formatCount(postage)} altın`);
    const send = appendEl("button", "ok", row, "Gönder");
    send.disabled = !near || busy;
    if (!near) send.title = POSTBOX_NEEDED_TEXT;
    send.onclick = () => void this.submit(view);
    if (!near) appendEl("div", "gd-note gd-warn", parcel, POSTBOX_NEEDED_TEXT);
  }

  private addChoice(bag: readonly BagSlot[]): void {
    const choice = attachableItems(bag, this.attached);
    const note =
      choice.length > 0
        ? "Eklemek için tıkla ya da envanterden sürükle. Hediye ve süreli eşyalar gönderilemez."
        : "Gönderilebilecek eşyan yok (hediye ve süreli eşyalar gönderilemez).";
    appendEl("div", "gd-note", this.parcel, note);
    const grid = appendEl("div", "ml-pickgrid", this.parcel);
    for (const { item } of choice) {
      this.addSlot(grid, "item-slot ml-slot small", item, "Tıkla: eke koy", () => this.attach(item.uid));
    }
  }

  private addSlot(parent: HTMLElement, className: string, item: BagSlot, hint: string, click: () => void): HTMLElement {
    const slot = appendEl("div", className, parent);
    renderItemSlot(slot, item, this.map);
    this.tooltip.attach(
      slot,
      () => item,
      null,
      () => hint,
    );
    onPress(slot, () => {
      if (!item) return;
      this.tooltip.hide();
      click();
    });
    return slot;
  }

  private async submit(view: MailView): Promise<void> {
    const to = this.to.value.trim();
    const subject = this.subject.value.trim();
    if (!to || !subject) {
      (to ? this.subject : this.to).focus();
      return;
    }
    const gold = typedGold(this.gold);
    const items = [...this.attached];
    const lines: DetailLine[] = [];
    if (gold > 0) lines.push(`Altın: ${formatCount(gold)}`);
    if (items.length > 0) lines.push(`${items.length} eşya`);
    const postage = postageFor(view, items.length);
    lines.push({ text: `Posta ücreti: ${formatCount(postage)} altın (geri alınmaz)`, danger: true });
    const body = this.text.value;
    const isSure = await confirmDialog(this.host, `${to} adlı oyuncuya posta gönderilsin mi?`, lines, "Gönder");
    if (!isSure) return;
    if (items.some((uid) => !this.attached.includes(uid))) return this.submit(view); // an item is gone: ask again
    this.send({ to, subject, body, ...(gold > 0 && { gold }), ...(items.length > 0 && { items }) });
  }
}
