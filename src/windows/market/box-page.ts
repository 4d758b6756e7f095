import { appendEl } from "#platform/page/elements";
import { goldAmountText } from "#shared/number-texts";
import type { MarketBoxEntry } from "#shared/protocol/economy/market";
import { onPress } from "#ui/frame/on-press";
import { redrawFor } from "#ui/frame/redraw";
import { addMarketRow, type MarketDesk } from "./market-row";

/** Proceeds and what came back, until it is collected. */
export class BoxPage {
  private readonly rows: HTMLElement;
  private readonly all: HTMLButtonElement;
  private box: readonly MarketBoxEntry[] = [];
  private key = "";

  constructor(
    parent: HTMLElement,
    private readonly desk: MarketDesk,
    /** Without an id, collects everything. */
    private readonly collect: (id?: number) => void,
  ) {
    const note = "Satış gelirlerin ve geri dönen eşyaların burada bekler. Her haritadaki Pazarcıdan toplanır.";
    appendEl("div", "mk-note", parent, note);
    this.rows = appendEl("div", "mk-rows mk-box-rows", parent);
    const foot = appendEl("div", "mk-foot", parent);
    this.all = appendEl("button", "primary mk-collect-all", foot, "Hepsini Topla");
    onPress(this.all, () => collect());
    appendEl("div", "shop-gold", foot);
  }

  setBox(box: readonly MarketBoxEntry[]): void {
    this.box = box;
  }

  draw(): void {
    const key = JSON.stringify(this.box);
    if (key === this.key) return;
    this.key = key;
    redrawFor(this.desk.root, () => this.drawRows());
  }

  private drawRows(): void {
    const { box, rows } = this;
    this.desk.tooltip.hide();
    this.all.disabled = box.length === 0;
    rows.replaceChildren();
    if (box.length === 0) appendEl("div", "mk-empty", rows, "Pazar Kutun boş.");
    for (const entry of box) {
      const { row } = addMarketRow(rows, this.desk, entry, " mk-box-row");
      appendEl("span", "mk-main", row, entry.text);
      if (entry.gold > 0) appendEl("span", "shop-price", row, `+${goldAmountText(entry.gold)}`);
      // Double clicks count, too: the next thing moves up under the pointer, and all of it is the player's.
      appendEl("button", "mk-act", row, "Topla").onclick = () => this.collect(entry.id);
    }
  }
}
