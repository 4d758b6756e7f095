import { appendEl } from "#platform/page/elements";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { StorageView } from "#shared/protocol/economy/storage";
import type { BagSlot } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";
import { onPress } from "#ui/frame/on-press";
import { acceptDrop, acceptItemDrop, offerDrag } from "#ui/items/item-drag";
import { parsePlace, STORAGE_DRAG_TYPE } from "#ui/items/item-ref";
import { renderItemSlot } from "#ui/items/item-slot";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { setTouchMenu } from "#ui/items/touch/touch-items";

export interface StorageGridHandlers {
  put(invIndex: number, slot: number, shift: boolean): void;
  take(slot: number): void;
  move(from: number, to: number): void;
}

/** The slots of one page. They stay when the page turns, so that a drag goes on. */
export class StorageGrid {
  private readonly slots: HTMLElement[] = [];
  private stored: StorageView["items"] = [];
  /** Items of the page. */
  private items: BagSlot[] = [];
  /** Number of the first slot. */
  private first = 0;

  constructor(
    private readonly root: HTMLElement,
    private readonly map: MapInfo,
    private readonly tooltip: ItemTooltip,
    private readonly viewer: () => SelfView | null,
    private readonly handlers: StorageGridHandlers,
  ) {}

  draw({ items, slotsPerPage }: StorageView, page: number): void {
    this.stored = items;
    this.first = page * slotsPerPage;
    this.items = Array.from({ length: slotsPerPage }, () => null);
    for (const { slot, item } of items) {
      const place = slot - this.first;
      if (place >= 0 && place < slotsPerPage) this.items[place] = item;
    }
    while (this.slots.length < slotsPerPage) this.slots.push(this.addSlot(this.slots.length));
    for (const [place, slot] of this.slots.entries()) {
      slot.hidden = place >= slotsPerPage;
      slot.dataset.slot = String(this.first + place);
      slot.draggable = this.itemIn(place) !== null;
      renderItemSlot(slot, this.itemIn(place), this.map);
    }
  }

  private itemIn(place: number): BagSlot {
    return this.items[place] ?? null;
  }

  private addSlot(place: number): HTMLElement {
    const { tooltip, handlers } = this;
    const el = appendEl("div", "item-slot st-slot", this.root);
    const take = () => {
      tooltip.hide();
      if (this.itemIn(place)) handlers.take(this.first + place);
    };
    tooltip.attach(
      el,
      () => this.itemIn(place),
      this.viewer,
      () => "Tıkla: envantere al",
    );
    onPress(el, take);
    setTouchMenu(el, () => (this.itemIn(place) ? [{ label: "Envantere al", run: take }] : null));
    offerDrag(
      el,
      STORAGE_DRAG_TYPE,
      () => this.itemIn(place)?.uid,
      (uid) => {
        const entry = this.stored.find(({ item }) => item.uid === uid);
        return entry ? String(entry.slot) : null;
      },
      () => tooltip.hide(),
    );
    acceptItemDrop(el, (ref, shift) => {
      if ("invIndex" in ref) handlers.put(ref.invIndex, this.first + place, shift);
    });
    acceptDrop(el, STORAGE_DRAG_TYPE, (text) => {
      const from = parsePlace(text);
      if (from !== null && from !== this.first + place) handlers.move(from, this.first + place);
      return from !== null;
    });
    return el;
  }
}
