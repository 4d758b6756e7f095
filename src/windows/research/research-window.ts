import "#windows/crafting/crafting.css";
import "#windows/merchant/merchant.css";
import "./research.css";
import { appendEl } from "#platform/page/elements";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { SelfView } from "#shared/protocol/self-view";
import { GameWindow } from "#ui/frame/game-window";
import { payOnClick } from "#ui/frame/pay-on-click";
import { makeItemIcon } from "#ui/items/item-icon";
import { type ResearchAction, type ResearchRow, researchBonusText, researchRows } from "./research-model";

/** Ms between redraws, because waiting times count down. */
const REDRAW_MS = 5_000;

/** The scholar studies piece after piece, and what he finds stays with the player for good. */
export class ResearchWindow extends GameWindow {
  private readonly list: HTMLElement;
  private view: SelfView | null = null;
  private timer: ReturnType<typeof setInterval> | undefined;

  constructor(
    host: HTMLElement,
    private readonly map: MapInfo,
    private readonly serverNow: () => number,
    private readonly act: (action: ResearchAction) => void,
  ) {
    super(host, "research", "Bilgin", "interact");
    this.list = appendEl("div", "research-list", this.root);
  }

  setSelf(view: SelfView): void {
    this.view = view;
    this.draw();
  }

  protected override opened(): void {
    super.opened();
    this.timer = setInterval(() => this.draw(), REDRAW_MS);
  }

  protected override closed(): void {
    clearInterval(this.timer);
  }

  protected override draw(): void {
    const { view, list } = this;
    if (!this.isOpen) return;
    const rows = view ? researchRows(this.map.research, view, this.serverNow()) : [];
    this.drawChanges([rows, this.busy, view?.permanent], () => {
      const { scrollTop } = list;
      list.replaceChildren();
      if (rows.length === 0) {
        appendEl("div", "craft-empty", list, "Bilgin şu an araştırma yapmıyor");
        return;
      }
      appendEl("div", "research-total", list, this.totalText());
      for (const row of rows) this.addRow(row);
      list.scrollTop = scrollTop;
    });
  }

  private totalText(): string {
    const texts = (this.view?.permanent ?? []).flatMap(({ id, value }) => {
      const entry = this.map.research.find(({ bonus }) => bonus.id === id);
      return entry ? [researchBonusText(entry, value)] : [];
    });
    return texts.length > 0
      ? `Kalıcı ödüllerin: ${texts.join(" · ")}`
      : "Her araştırma kalıcı bir ödül verir. Parçalar yalnız araştırma sendeyken düşer.";
  }

  private addRow({ id, itemId, name, bonus, state, lines, progress, buttons }: ResearchRow): void {
    const row = appendEl("div", `research-row research-${state}`, this.list);
    row.dataset.research = id;
    appendEl("span", "shop-glyph", row).append(makeItemIcon(this.map, itemId));
    const info = appendEl("div", "research-info", row);
    const head = appendEl("div", "research-head", info);
    appendEl("b", "research-name", head, name);
    appendEl("span", "research-bonus", head, bonus);
    for (const line of lines) appendEl("div", "research-line", info, line);
    if (state === "open" && progress > 0) {
      const bar = appendEl("div", "research-bar", info);
      appendEl("div", "research-fill", bar).style.width = `${Math.round(progress * 100)}%`;
    }
    if (buttons.length === 0) return;
    const box = appendEl("div", "research-buttons", info);
    for (const { action, label, disabled } of buttons) {
      const button = appendEl("button", action === "skip" ? "research-btn" : "research-btn primary", box);
      button.textContent = disabled ?? label;
      button.disabled = disabled !== null || this.busy;
      payOnClick(
        button,
        () => this.act(action),
        () => this.redraw(),
      );
    }
  }
}
