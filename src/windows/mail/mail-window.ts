import "./mail.css";
import { appendEl } from "#platform/page/elements";
import { goldAmountText } from "#shared/number-texts";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { ItemInstance } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";
import type { MailDraft, MailEntry, MailView } from "#shared/protocol/social/mail";
import { confirmDialog } from "#ui/frame/dialogs";
import { GameWindow } from "#ui/frame/game-window";
import { onPress } from "#ui/frame/on-press";
import { redrawFor } from "#ui/frame/redraw";
import { renderItemSlot } from "#ui/items/item-slot";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { MailForm } from "./mail-form";
import { hasAttachments, mailDateText, mailSenderText, mailTimeLeftText, POSTBOX_NEEDED_TEXT } from "./mail-model";

export type MailTab = "inbox" | "send";

export interface MailHandlers {
  ask(): void;
  read(id: number): void;
  send(draft: MailDraft): void;
  /** All attachments. */
  takeAll(id: number): void;
  take(id: number, item: ItemInstance): void;
  remove(id: number): void;
  giveBack(id: number): void;
  nearBox(): boolean;
}

export class MailWindow extends GameWindow {
  private readonly tabs: Record<MailTab, HTMLButtonElement>;
  private readonly loading: HTMLElement;
  private readonly inbox: HTMLElement;
  private readonly list: HTMLElement;
  private readonly reader: HTMLElement;
  private readonly count: HTMLElement;
  private readonly form: MailForm;
  private tab: MailTab = "inbox";
  private openId: number | null = null;
  private view: MailView | null = null;
  private self: SelfView | null = null;
  private bagKey = "";

  constructor(
    private readonly host: HTMLElement,
    private readonly map: MapInfo,
    private readonly tooltip: ItemTooltip,
    private readonly handlers: MailHandlers,
  ) {
    super(host, "mail-win", "Posta", null);
    const body = appendEl("div", "ml-body", this.root);
    const tabs = appendEl("div", "gw-tabs", body);
    this.tabs = { inbox: this.addTab(tabs, "inbox"), send: this.addTab(tabs, "send") };
    this.tabs.send.textContent = "Yeni Posta";
    this.loading = appendEl("div", "gd-note", body, "Yükleniyor…");
    this.inbox = appendEl("div", "ml-inbox", body);
    this.list = appendEl("div", "ml-list", this.inbox);
    this.reader = appendEl("div", "ml-reader", this.inbox);
    this.count = appendEl("div", "gd-note", body);
    this.form = new MailForm(host, map, tooltip, (draft) => handlers.send(draft));
    body.append(this.form.el);
  }

  override show(on: boolean, tab = this.tab): void {
    if (on) this.tab = tab;
    if (on && this.isOpen) {
      this.draw();
      this.ask();
    } else super.show(on);
  }

  setView(view: MailView): void {
    this.view = view;
    if (!view.mails.some(({ id }) => id === this.openId)) this.openId = null;
    this.draw();
  }

  setSelf(self: SelfView): void {
    this.self = self;
    const key = [self.gold, ...self.inventory.map((item) => (item ? `${item.uid}:${item.qty}` : ""))].join();
    if (key === this.bagKey) return;
    this.bagKey = key;
    if (this.tab === "send") this.draw();
  }

  attachments(id: number): readonly ItemInstance[] {
    return this.view?.mails.find((mail) => mail.id === id)?.items ?? [];
  }

  /** The letter was sent. The player may already be writing the next one. */
  sent(draft: MailDraft): void {
    if (this.form.clear(draft)) this.tab = "inbox";
    this.draw();
  }

  override draw(): void {
    if (!this.isOpen) return;
    this.tooltip.hide();
    const { view, tab, self, busy } = this;
    this.tabs.inbox.textContent = view && view.unread > 0 ? `Gelen Kutusu (${view.unread})` : "Gelen Kutusu";
    for (const [name, button] of Object.entries(this.tabs)) button.classList.toggle("active", name === tab);
    this.loading.hidden = view !== null;
    this.inbox.hidden = this.count.hidden = view === null || tab !== "inbox";
    this.form.el.hidden = view === null || tab !== "send";
    if (!view) return;
    const near = this.handlers.nearBox();
    if (tab === "send") this.form.draw({ view, self, near, busy });
    else redrawFor(this.inbox, () => this.drawInbox(view, near));
  }

  override ask(): void {
    this.handlers.ask();
  }

  protected override closed(): void {
    this.tooltip.hide();
  }

  private addTab(parent: HTMLElement, tab: MailTab): HTMLButtonElement {
    const button = appendEl("button", "gw-tab", parent);
    button.onclick = () => {
      this.tab = tab;
      this.draw();
    };
    return button;
  }

  private drawInbox(view: MailView, near: boolean): void {
    const { mails, inboxMax, expiryDays } = view;
    const open = mails.find(({ id }) => id === this.openId);
    this.inbox.classList.toggle("has-open", open !== undefined);
    this.list.replaceChildren(...mails.map((mail) => this.makeRow(view, mail)));
    if (mails.length === 0) appendEl("div", "gd-note ml-empty", this.list, "Posta kutun boş.");
    this.reader.replaceChildren();
    if (open) this.drawMail(open, near);
    else if (mails.length > 0) appendEl("div", "gd-note ml-empty", this.reader, "Okumak için bir posta seç.");
    this.count.textContent = `${mails.length}/${inboxMax} posta · Postalar ${expiryDays} gün saklanır; süresi dolan postanın ekleri göndericiye döner (sistem postalarınınki Pazar Kutusuna gider).`;
  }

  private makeRow(view: MailView, mail: MailEntry): HTMLElement {
    const row = appendEl("button", "ml-row");
    row.classList.toggle("unread", !mail.read);
    row.classList.toggle("active", mail.id === this.openId);
    row.classList.toggle("system", mail.kind === "system");
    const top = appendEl("span", "ml-row-top", row);
    appendEl("span", "ml-from", top, mailSenderText(mail));
    if (hasAttachments(mail)) appendEl("span", "ml-clip", top, "ekli");
    appendEl("span", "ml-subj", row, mail.subject);
    appendEl("span", "ml-left", row, mailTimeLeftText(mail));
    row.onclick = () => {
      this.openId = mail.id;
      if (!mail.read) {
        this.handlers.read(mail.id);
        mail.read = true;
        view.unread = Math.max(0, view.unread - 1);
      }
      this.draw();
    };
    return row;
  }

  private drawMail(mail: MailEntry, near: boolean): void {
    const { id, subject, sentAt, body, kind } = mail;
    const paper = appendEl("div", "ml-mail", this.reader);
    appendEl("button", "small ml-back", paper, "‹ Liste").onclick = () => {
      this.openId = null;
      this.draw();
    };
    appendEl("div", "ml-mail-subj", paper, subject);
    const meta = [mailSenderText(mail), mailDateText(sentAt), mailTimeLeftText(mail)];
    appendEl("div", "ml-mail-meta", paper, meta.join(" · "));
    if (body) appendEl("div", "ml-mail-text", paper, body);
    const isParcel = hasAttachments(mail);
    if (isParcel) this.drawAttachments(paper, mail, near);

    const actions = appendEl("div", "gd-row ml-actions", paper);
    if (isParcel) {
      const take = appendEl("button", "ok", actions, "Ekleri Al");
      take.disabled = !near;
      if (!near) take.title = POSTBOX_NEEDED_TEXT;
      onPress(take, () => this.handlers.takeAll(id));
    }
    if (kind === "player") {
      appendEl("button", null, actions, "Geri Gönder").onclick = () => void this.giveBack(mail, isParcel);
    }
    if (!isParcel) onPress(appendEl("button", "danger", actions, "Sil"), () => this.handlers.remove(id));
    if (isParcel && !near) appendEl("div", "gd-note gd-warn", paper, POSTBOX_NEEDED_TEXT);
  }

  private drawAttachments(paper: HTMLElement, { id, gold, items }: MailEntry, near: boolean): void {
    const parcel = appendEl("div", "ml-att", paper);
    if (gold > 0) appendEl("span", "ml-gold", parcel, goldAmountText(gold));
    for (const item of items) {
      const slot = appendEl("div", "item-slot ml-slot", parcel);
      renderItemSlot(slot, item, this.map);
      this.tooltip.attach(
        slot,
        () => item,
        null,
        () => (near ? "Tıkla: envantere al" : POSTBOX_NEEDED_TEXT),
      );
      onPress(slot, () => {
        if (!near) return;
        this.tooltip.hide();
        this.handlers.take(id, item);
      });
    }
  }

  private async giveBack({ id, from }: MailEntry, isParcel: boolean): Promise<void> {
    const lines = isParcel ? ["Ekleri de onunla geri gider."] : [];
    const question = `Posta ${from} adlı oyuncuya geri gönderilsin mi?`;
    if (await confirmDialog(this.host, question, lines, "Geri Gönder")) this.handlers.giveBack(id);
  }
}
