import { onKeysChange, withKeyNames } from "#control/input/key-placeholders";
import { isTouchUi } from "#control/input/touch-ui";
import { appendEl } from "#platform/page/elements";
import type { ItemRef } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";
import { onPress } from "#ui/frame/on-press";
import { acceptDrop, acceptItemDrop } from "#ui/items/item-drag";
import { BULK_DRAG_TYPE, ITEM_DRAG_TYPE, parsePlace, STORAGE_DRAG_TYPE } from "#ui/items/item-ref";
import {
  BAG_PAGE_LABELS,
  bagPageOf,
  bagRowOffer,
  bagRowState,
  PAGE_SIZE,
  placeableSlots,
  ROWS_PAGE,
  type RowOffer,
} from "./bag-rows";
import { fillOwnSlot, makeOwnSlot, type OwnItems, type OwnSlotHandlers } from "./own-slot";

/** On a Mac, a click with Ctrl is a right click: beside an open merchant, it sells the item. */
const MARKING = navigator.userAgent.includes("Macintosh") ? "Cmd+tık" : "Ctrl+tık";
const HINT =
  "Sürükle: taşı / kuşan · Malzemeyi eşyaya bırak: kullan · Sandığa tıkla: aç · Shift+sürükle: böl · " +
  `Shift+tık: sohbete bağla · Alt+tık: kilitle · ${MARKING}: toplu kutuya ekle`;
/** A finger that leaves a tab sooner only crosses it: on upright phones, the tabs lie between the depot and the items. */
const REST_MS = 250;
const TAKE_ONLY_TITLE = "Salt-alınır: içinden alabilirsin, içine eşya konamaz";

export interface BagHandlers extends OwnSlotHandlers {
  storageDrop(storageSlot: number, to: ItemRef, shift: boolean): void;
  destroy(ref: ItemRef): void;
  sort(): void;
  recipes(): void;
  /** Rows are 1 to 5. */
  buyRow(row: number, price: number): void;
}

export interface InventoryBagOptions {
  host: HTMLElement;
  own: OwnItems;
  handlers: BagHandlers;
  /** An item was dragged back out of the bulk box. */
  unmark(uid: string): void;
  toggleBulk(): void;
}

/** The pages of the bag with all that stands around them. */
export class InventoryBag {
  private readonly slots: HTMLElement[];
  private readonly tabs: HTMLButtonElement[];
  private readonly grid: HTMLElement;
  private readonly rows: HTMLElement;
  private readonly rowsText: HTMLElement;
  private readonly buyRow: HTMLButtonElement;
  private readonly bulkButton: HTMLButtonElement;
  private page = 0;

  constructor(private readonly options: InventoryBagOptions) {
    const { host, handlers, own } = options;
    const root = appendEl("div", "inv-bag", host);
    const tabBar = appendEl("div", "gw-tabs inv-tabs", root);
    this.tabs = BAG_PAGE_LABELS.map((label, page) => this.makeTab(tabBar, label, page));
    const sort = appendEl("button", "inv-sort", tabBar, "Düzenle");
    sort.title = "Yığınları birleştirir ve eşyaları türe, seviyeye ve nadirliğe göre sıralar";
    sort.onclick = () => handlers.sort();
    const recipes = appendEl("button", "inv-sort inv-recipes", tabBar, "Tarifler");
    onKeysChange(() => {
      recipes.title = withKeyNames("Öğrendiğin tarifler: Minik'e gitmeden burada üret ({recipes})");
    });
    onPress(recipes, () => handlers.recipes());

    this.grid = appendEl("div", "inv-grid", root);
    this.slots = Array.from({ length: BAG_PAGE_LABELS.length * PAGE_SIZE }, (_, index) => this.makeBagSlot(index));
    this.rows = appendEl("div", "inv-rows", root);
    this.rowsText = appendEl("span", "inv-rows-text", this.rows);
    this.buyRow = appendEl("button", "inv-row-buy", this.rows);
    this.buyRow.onclick = () => {
      const offer = own.view && bagRowOffer(own.view);
      if (offer?.row) handlers.buyRow(offer.row, offer.price);
    };

    const foot = appendEl("div", "inv-foot", root);
    const trash = appendEl("div", "inv-trash", foot, "🗑 Yok Et");
    trash.title = "Yok etmek istediğin eşyayı buraya sürükle (önce sorulur)";
    acceptItemDrop(trash, (ref) => handlers.destroy(ref));
    this.bulkButton = appendEl("button", "inv-sort inv-bulk-btn", foot);
    this.bulkButton.title = `Toplu Sat / Sil kutusu: eşyaları kutuya sürükle (ya da ${MARKING}), sonra hepsini sat ya da sil`;
    onPress(this.bulkButton, options.toggleBulk);
    this.setBulkCount(0);
    appendEl("div", "inv-hint", root, HINT);
    acceptDrop(root, BULK_DRAG_TYPE, (uid) => {
      options.unmark(uid);
      return true;
    });
  }

  draw(view: SelfView): void {
    const { own } = this.options;
    const first = this.page * PAGE_SIZE;
    this.slots.forEach((slot, index) => {
      const isShown = index >= first && index < first + PAGE_SIZE;
      if (slot.hidden === isShown) slot.hidden = !isShown;
      if (!isShown) return;
      const state = bagRowState(view, index);
      const item = view.inventory[index] ?? null;
      fillOwnSlot(own, slot, item, state === "takeOnly" ? TAKE_ONLY_TITLE : "");
      slot.classList.toggle("bag-locked", state === "locked");
      slot.classList.toggle("take-only", state === "takeOnly");
    });
    this.tabs.forEach((tab, page) => {
      tab.classList.toggle("active", page === this.page);
    });
    this.tabs[ROWS_PAGE]?.classList.toggle("locked", placeableSlots(view) <= ROWS_PAGE * PAGE_SIZE);
    this.drawRows(bagRowOffer(view));
  }

  /** Turns to the page that holds the item; false when it is not in the bag. */
  turnTo(uid: string): boolean {
    const index = this.options.own.view?.inventory.findIndex((item) => item?.uid === uid) ?? -1;
    if (index < 0) return false;
    this.page = bagPageOf(index);
    return true;
  }

  setBulkCount(count: number): void {
    this.bulkButton.textContent = count > 0 ? `Toplu İşlem (${count})` : "Toplu İşlem";
  }

  setBulkOpen(on: boolean): void {
    this.bulkButton.classList.toggle("active", on);
  }

  shake(uid: string | null): void {
    for (const slot of this.slots) slot.classList.toggle("chest-shake", uid !== null && slot.dataset.uid === uid);
  }

  /** Null while its page is not shown. */
  slotOf(uid: string): HTMLElement | null {
    return this.slots.find((slot) => !slot.hidden && slot.dataset.uid === uid) ?? null;
  }

  /** Fills them on the other pages, too: there they are invisible, but keep the window's height. */
  private drawRows(offer: RowOffer): void {
    this.rows.classList.toggle("shown", offer.text !== "" && this.page === ROWS_PAGE);
    this.rowsText.textContent = offer.text;
    this.buyRow.textContent = offer.button;
    this.buyRow.hidden = offer.row === null;
    this.buyRow.disabled = !offer.affordable;
    this.buyRow.title = offer.affordable ? "" : "Yeterli altının yok";
  }

  private selectPage(page: number): void {
    this.page = page;
    const { view, tooltip } = this.options.own;
    tooltip.hide();
    if (view) this.draw(view);
  }

  /** A drag onto a tab turns to its page, so that items can be carried there. */
  private makeTab(host: HTMLElement, label: string, page: number): HTMLButtonElement {
    const tab = appendEl("button", "gw-tab inv-tab", host, label);
    tab.dataset.page = String(page);
    tab.onclick = () => this.selectPage(page);
    let rest: ReturnType<typeof setTimeout>;
    tab.addEventListener("dragenter", ({ dataTransfer }) => {
      const carries = (type: string): boolean => dataTransfer?.types.includes(type) === true;
      if (page === this.page || !(carries(ITEM_DRAG_TYPE) || carries(STORAGE_DRAG_TYPE))) return;
      if (isTouchUi()) rest = setTimeout(() => this.selectPage(page), REST_MS);
      else this.selectPage(page);
    });
    tab.addEventListener("dragleave", () => clearTimeout(rest));
    return tab;
  }

  private makeBagSlot(invIndex: number): HTMLElement {
    const { own, handlers } = this.options;
    const ref = { invIndex };
    const slot = makeOwnSlot(own, ref, "item-slot", this.grid);
    slot.dataset.index = String(invIndex);
    slot.hidden = true;
    acceptDrop(slot, STORAGE_DRAG_TYPE, (payload, shift) => {
      const storageSlot = parsePlace(payload);
      if (storageSlot !== null) handlers.storageDrop(storageSlot, ref, shift);
      return storageSlot !== null;
    });
    return slot;
  }
}
