import { zoomOf } from "#platform/page/css-zoom";
import { appendEl } from "#platform/page/elements";
import { redrawFor } from "#ui/frame/redraw";
import type { TrackerLine } from "./tracker-lines";

/** Letters that fit beside a title; the two brackets and the blank count too. */
const LINE_LENGTH = 30;
/** Pixels from a line to the tip beside it. */
const TIP_SHIFT = { x: 10, y: -4 };

/** In dense mode the list is collapsed until the player opens it. */
function trackerCollapsed(userCollapsed: boolean, dense: boolean, denseOpened: boolean): boolean {
  return dense ? !denseOpened : userCollapsed;
}

function fitsTrackerLine(text: string, hint: string): boolean {
  return text.length + hint.length + 3 <= LINE_LENGTH;
}

/** What is under way, below the own frame. A click on a line walks there. */
export class QuestTracker {
  onCollapse: ((collapsed: boolean) => void) | null = null;
  onGo: ((chain: string) => void) | null = null;

  private readonly root: HTMLElement;
  private readonly head: HTMLButtonElement;
  private readonly arrow: HTMLElement;
  private readonly count: HTMLElement;
  private readonly list: HTMLElement;
  private readonly tip: HTMLElement;
  private userCollapsed = false;
  private dense = false;
  private denseOpened = false;
  private last = "[]";
  /** Chain whose tip is shown, or "". */
  private hover = "";

  /** In the column under the own frame. */
  constructor(host: HTMLElement) {
    this.root = appendEl("div", "quest-tracker", host);
    this.root.hidden = true;
    this.head = appendEl("button", "qt-head", this.root);
    this.arrow = appendEl("span", "qt-arrow", this.head);
    appendEl("span", "qt-label", this.head, "Görevler");
    this.count = appendEl("span", "qt-count", this.head);
    this.list = appendEl("div", "qt-list", this.root);
    this.tip = appendEl("div", "qt-tip", this.root);
    this.tip.hidden = true;
    this.head.onclick = () => {
      if (this.dense) this.denseOpened = !this.denseOpened;
      else {
        this.userCollapsed = !this.userCollapsed;
        this.onCollapse?.(this.userCollapsed);
      }
      this.apply();
    };
    this.apply();
  }

  get collapsed(): boolean {
    return trackerCollapsed(this.userCollapsed, this.dense, this.denseOpened);
  }

  /** The player's choice. */
  setCollapsed(collapsed: boolean): void {
    if (collapsed === this.userCollapsed) return;
    this.userCollapsed = collapsed;
    this.apply();
  }

  /** While the party needs the space. */
  setDense(dense: boolean): void {
    if (dense === this.dense) return;
    this.dense = dense;
    this.denseOpened = false;
    this.apply();
  }

  render(lines: readonly TrackerLine[]): void {
    const key = JSON.stringify(lines);
    if (key === this.last) return;
    this.last = key;
    redrawFor(this.root, () => {
      this.root.hidden = lines.length === 0;
      this.count.textContent = lines.length > 0 ? `(${lines.length})` : "";
      this.list.replaceChildren(...lines.map((line) => this.makeLine(line)));
      const hovered = lines.findIndex(({ chain, hint }) => chain === this.hover && hint);
      if (hovered >= 0) this.showTip(lines[hovered]!, this.list.children[hovered]!);
      else this.hideTip();
    });
  }

  private apply(): void {
    const { collapsed } = this;
    this.root.classList.toggle("collapsed", collapsed);
    this.list.hidden = collapsed;
    if (collapsed) this.hideTip();
    this.arrow.textContent = collapsed ? "▸" : "▾";
    this.head.title = collapsed ? "Görevleri göster" : "Görevleri gizle";
    this.head.ariaExpanded = String(!collapsed);
  }

  private makeLine(line: TrackerLine): HTMLElement {
    const { chain, title, text, ready, hint } = line;
    const el = appendEl("div", ready ? "qt-line ready" : "qt-line");
    el.dataset.chain = chain;
    el.title = "Tıkla: görev yerine yürü";
    el.onclick = () => this.onGo?.(chain);
    appendEl("b", "qt-title", el, title);
    const status = appendEl("span", "qt-text", el, text);
    if (!hint) return el;
    if (fitsTrackerLine(text, hint)) appendEl("span", "qt-hint", status, ` (${hint})`);
    else appendEl("span", "qt-hint", el, `(${hint})`);
    el.classList.add("has-hint");
    // No tip for a finger: it would stay until the next tap, and cover the fight.
    el.onpointerenter = ({ pointerType }) => pointerType !== "touch" && this.showTip(line, el);
    el.onpointerleave = () => this.hideTip();
    return el;
  }

  private showTip({ chain, title, text, hint = "", hintAll }: TrackerLine, line: Element): void {
    this.hover = chain;
    this.tip.replaceChildren();
    appendEl("b", null, this.tip, title);
    appendEl("div", null, this.tip, text);
    appendEl("div", "qt-tip-hint", this.tip, hintAll || hint);
    const { right, top } = line.getBoundingClientRect();
    const zoom = zoomOf(this.tip);
    this.tip.style.left = `${Math.round((right + TIP_SHIFT.x) / zoom)}px`;
    this.tip.style.top = `${Math.round((top + TIP_SHIFT.y) / zoom)}px`;
    this.tip.hidden = false;
  }

  private hideTip(): void {
    this.hover = "";
    this.tip.hidden = true;
  }
}
