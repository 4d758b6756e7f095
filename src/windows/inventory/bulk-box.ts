import { appendEl } from "#platform/page/elements";
import { SELL_AT_MERCHANT_TEXT } from "#shared/items/item-disposal";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { ItemRef } from "#shared/protocol/items";
import { onPress } from "#ui/frame/on-press";
import type { ItemViewer } from "#ui/items/item-description";
import { acceptItemDrop, offerDrag } from "#ui/items/item-drag";
import { BULK_DRAG_TYPE } from "#ui/items/item-ref";
import { renderItemSlot } from "#ui/items/item-slot";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { setTouchMenu } from "#ui/items/touch/touch-items";
import { BULK_BOX_SIZE, type BulkState, bulkTotals, bulkTotalText } from "./bulk-rules";

export interface BulkHandlers {
  add(ref: ItemRef): void;
  remove(uid: string): void;
  sell(): void;
  destroy(): void;
  clear(): void;
}

export interface BulkBoxOptions {
  /** The doll, which the box covers. */
  host: HTMLElement;
  map: MapInfo;
  tooltip: ItemTooltip;
  handlers: BulkHandlers;
  viewer(): ItemViewer | null;
  /** Closes the box. Its items stay marked. */
  close(): void;
}

/** Collects what the player wants to get rid of at once. */
export class BulkBox {
  private readonly root: HTMLElement;
  private readonly slots: HTMLElement[] = [];
  private readonly total: HTMLElement;
  private readonly sell: HTMLButtonElement;
  private readonly destroy: HTMLButtonElement;
  private readonly note: HTMLElement;
  private readonly clear: HTMLButtonElement;
  private state: BulkState = { entries: [], canSell: false, busy: false };

  constructor(private readonly options: BulkBoxOptions) {
    const { host, handlers, close } = options;
    this.root = appendEl("div", "bulk-box", host);
    this.root.hidden = true;
    const head = appendEl("div", "bulk-head", this.root);
    appendEl("span", "bulk-title", head, "Toplu Sat / Sil");
    const closing = appendEl("button", "bulk-close", head, "×");
    closing.title = "Kutuyu kapat (işaretler kalır)";
    closing.onclick = close;
    const grid = appendEl("div", "bulk-grid", this.root);
    for (let place = 0; place < BULK_BOX_SIZE; place++) this.slots.push(this.makeSlot(grid, place));

    this.total = appendEl("div", "bulk-total", this.root);
    const buttons = appendEl("div", "bulk-buttons", this.root);
    this.sell = appendEl("button", "bulk-sell", buttons, "Hepsini Sat");
    this.sell.onclick = () => handlers.sell();
    this.destroy = appendEl("button", "bulk-destroy danger", buttons, "Hepsini Sil");
    this.destroy.title = "İşaretli eşyaların hepsini yok eder (önce bir kez sorulur)";
    this.destroy.onclick = () => handlers.destroy();
    this.note = appendEl("div", "bulk-note", this.root);
    this.clear = appendEl("button", "bulk-clear", this.root, "İşaretleri kaldır");
    this.clear.title = "Kutuyu boşaltır; eşyalar çantanda kalır";
    this.clear.onclick = () => handlers.clear();
    acceptItemDrop(this.root, (ref) => handlers.add(ref));
    this.render(this.state);
  }

  get isOpen(): boolean {
    return !this.root.hidden;
  }

  show(on: boolean): void {
    this.root.hidden = !on;
    if (!on) this.options.tooltip.hide();
  }

  render(state: BulkState): void {
    this.state = state;
    const { entries, canSell, busy } = state;
    this.slots.forEach((slot, place) => {
      const entry = entries[place];
      renderItemSlot(slot, entry?.item ?? null, this.options.map);
      slot.draggable = entry !== undefined;
      slot.classList.toggle("unsellable", entry?.value === null);
      slot.dataset.uid = entry?.uid ?? "";
    });
    const totals = bulkTotals(entries);
    const reason = sellRefusal(canSell, totals.count, totals.sellable);
    this.total.textContent = bulkTotalText(totals);
    this.sell.disabled = busy || !canSell || totals.sellable === 0;
    this.sell.title = reason || "İşaretli eşyaların hepsini satıcıya satar";
    this.sell.classList.toggle("needs-merchant", !canSell);
    this.note.textContent = totals.count > 0 ? reason : "";
    this.destroy.disabled = busy || totals.count === 0;
    this.clear.hidden = totals.count === 0;
  }

  private makeSlot(grid: HTMLElement, place: number): HTMLElement {
    const { tooltip, handlers, viewer } = this.options;
    const slot = appendEl("div", "item-slot bulk-slot", grid);
    const entry = () => this.state.entries[place];
    const remove = (): void => {
      const uid = entry()?.uid;
      if (uid === undefined) return;
      tooltip.hide();
      handlers.remove(uid);
    };
    tooltip.attach(
      slot,
      () => entry()?.item ?? null,
      viewer,
      () => "Tıkla: kutudan çıkar",
    );
    onPress(slot, remove); // ignores a double click, as the next item moves up
    slot.oncontextmenu = (event) => {
      event.preventDefault();
      remove();
    };
    setTouchMenu(slot, () => (entry() ? [{ label: "Kutudan çıkar", run: remove }] : null));
    offerDrag(
      slot,
      BULK_DRAG_TYPE,
      () => entry()?.uid,
      (uid) => uid,
      () => tooltip.hide(),
    );
    return slot;
  }
}

/** "" when something can be sold. */
function sellRefusal(canSell: boolean, count: number, sellable: number): string {
  if (!canSell) return SELL_AT_MERCHANT_TEXT;
  return count > 0 && sellable === 0 ? "Kutudaki eşyalar satılamaz" : "";
}
