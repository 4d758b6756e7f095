import { appendEl } from "#platform/page/elements";
import { goldAmountText } from "#shared/number-texts";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import { ignoreClicksWhenMoved } from "#ui/frame/on-press";
import { payOnClick } from "#ui/frame/pay-on-click";
import { redrawFor } from "#ui/frame/redraw";
import type { SmithState } from "./smith-model";
import { type SocketInfo, socketInfo } from "./socket-model";

/** Each may return a promise that settles once the player has answered. Then the buttons are enabled again. */
export interface StoneHandlers {
  socketAdd(stoneUid: string): unknown;
  socketOpen(): unknown;
  socketRemove(index: number): unknown;
  stoneCombine(itemId: string): unknown;
}

const REQUESTS = ["socketAdd", "socketOpen", "socketRemove", "stoneCombine"] as const;

/** Sockets of the piece, stones in the bag, and what can be melted into something better. */
export class StonesPage {
  private key = "";
  private last: SmithState | null = null;
  private busy = false;

  constructor(
    private readonly page: HTMLElement,
    private readonly root: HTMLElement,
    private readonly map: MapInfo,
    private readonly handlers: StoneHandlers,
  ) {}

  draw(state: SmithState): void {
    this.last = state;
    const { view, item, isPending } = state;
    this.busy = state.busy || REQUESTS.some((request) => isPending(request));
    const info = socketInfo(view, item, this.map);
    const key = JSON.stringify([info, this.busy]);
    if (key === this.key) return;
    this.key = key;
    redrawFor(this.root, () => {
      const rows = [info.stones, info.combines].map((list) => list.map(({ itemId }) => itemId));
      // Buttons move when a pile of stones is used up or a socket opens: one click too many would hit another button. And
      // the player looks at each result first.
      ignoreClicksWhenMoved(this.page, JSON.stringify([this.busy, info.sockets.length, rows]), item?.uid);
      this.page.replaceChildren();
      this.addSockets(info);
      this.addStones(info);
      this.addCombines(info);
    });
  }

  private addSockets({ itemBlocker, sockets, opener, remover }: SocketInfo): void {
    const { page, handlers } = this;
    const set = sockets.filter(({ kind }) => kind === "stone").length;
    appendEl("div", "smith-bonus-head", page, itemBlocker ? "Ruh Taşı yuvaları" : `Yuvalar ${set}/${sockets.length}`);
    const list = appendEl("div", "stone-sockets", page);
    if (itemBlocker) {
      appendEl("div", "smith-bonus empty", list, itemBlocker);
      return;
    }
    for (const { kind, text, index } of sockets) {
      const row = appendEl("div", `stone-socket ${kind}`, list);
      appendEl("span", "stone-socket-text", row, `◆ ${text}`);
      if (kind === "empty" || !remover) continue;
      const blocker = remover.owned > 0 ? "" : `${remover.name} yok`;
      this.addButton(row, "btn-socket-remove", "Sök", blocker, () => handlers.socketRemove(index));
    }
    if (!opener) return;
    const tools = appendEl("div", "stone-tools", page);
    const label = `Yuva aç (${opener.name}: ${opener.owned})`;
    this.addButton(tools, "btn-socket-open", label, opener.blocker, () => handlers.socketOpen());
    if (remover) appendEl("span", "stone-note", tools, `${remover.name}: ${remover.owned}`);
  }

  private addStones({ itemBlocker, stones }: SocketInfo): void {
    appendEl("div", "smith-bonus-head stone-head", this.page, "Çantandaki taşlar");
    const list = appendEl("div", "stone-list", this.page);
    if (stones.length === 0) {
      appendEl("div", "smith-bonus empty", list, "Ruh Taşın yok. Metin taşlarından düşer.");
    }
    for (const { uid, name, qty, effect, chance, blocker } of stones) {
      const why = itemBlocker === "" && blocker ? ` · ${blocker}` : ""; // phones show no titles
      const row = addRow(list, qty > 1 ? `${name} ×${qty}` : name, `${effect} · şans %${chance}${why}`, blocker);
      this.addButton(row, "btn-socket-add", "Tak", blocker, () => this.handlers.socketAdd(uid), true);
    }
  }

  private addCombines({ combines }: SocketInfo): void {
    if (combines.length === 0) return;
    appendEl("div", "smith-bonus-head stone-head", this.page, "Taş birleştir");
    const list = appendEl("div", "stone-list", this.page);
    for (const { itemId, name, qty, result, chance, gold, blocker } of combines) {
      const about = `şans %${chance} · ${goldAmountText(gold)}${blocker && ` · ${blocker}`}`;
      const row = addRow(list, `${name} ×${qty} → ${result}`, about, blocker);
      this.addButton(row, "btn-stone-combine", "Birleştir", blocker, () => this.handlers.stoneCombine(itemId));
    }
  }

  private addButton(
    parent: HTMLElement,
    className: string,
    label: string,
    blocker: string,
    act: () => unknown,
    isPrimary = false,
  ): void {
    const button = appendEl("button", `${isPrimary ? "primary " : ""}stone-btn ${className}`, parent, label);
    button.disabled = this.busy || blocker !== "";
    button.title = blocker;
    payOnClick(button, () => void this.wait(act()));
  }

  private async wait(answer: unknown): Promise<void> {
    if (!(answer instanceof Promise)) return;
    await answer;
    this.key = "";
    if (this.last) this.draw(this.last);
  }
}

function addRow(list: HTMLElement, name: string, about: string, blocker: string): HTMLElement {
  const row = appendEl("div", blocker ? "stone-row off" : "stone-row", list);
  const text = appendEl("div", "stone-row-text", row);
  appendEl("div", "stone-row-name", text, name);
  appendEl("div", "stone-row-sub", text, about);
  return row;
}
