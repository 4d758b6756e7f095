/** Slots that show what the player owns: in the bag, worn as equipment, worn as a look. */

import { appendEl } from "#platform/page/elements";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { BagSlot, ItemInstance, ItemRef } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";
import type { ItemViewer } from "#ui/items/item-description";
import { acceptItemDrop, offerDrag } from "#ui/items/item-drag";
import { findItemByUid, itemAtRef } from "#ui/items/item-lookup";
import { formatItemRef, ITEM_DRAG_TYPE } from "#ui/items/item-ref";
import { renderItemSlot } from "#ui/items/item-slot";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { setTouchMenu, type TouchMenuEntry } from "#ui/items/touch/touch-items";

/** What the parts of the inventory share. */
export interface OwnItems {
  readonly map: MapInfo;
  readonly tooltip: ItemTooltip;
  readonly handlers: OwnSlotHandlers;
  /** One more line of the tooltip. */
  readonly extra: (item: ItemInstance) => string | null;
  view: SelfView | null;
  selected: string | null;
  tradeLocked: ReadonlySet<string>;
  bulkMarked: ReadonlySet<string>;
  /**
   * Uid of the item that was clicked last. A double click uses only this one: the bag may have been sorted or moved
   * after the first click.
   */
  pressed: string | undefined;
}

export interface OwnSlotHandlers {
  /** Shift links in the chat, Alt locks, Ctrl or Meta marks for the bulk box. */
  click(ref: ItemRef, event: MouseEvent): void;
  /**
   * No double click begins now: the click chooses the item that a material or a transfer waits for, or was aimed before
   * the bag was sorted.
   */
  isSingleClick(): boolean;
  doubleClick(ref: ItemRef): void;
  rightClick(ref: ItemRef): void;
  menu(ref: ItemRef): TouchMenuEntry[] | null;
  drop(from: ItemRef, to: ItemRef, shift: boolean): void;
}

export function viewerOf({ view }: OwnItems): ItemViewer | null {
  return view;
}

/** A slot that can be dragged from and dropped on. */
export function makeOwnSlot(own: OwnItems, ref: ItemRef, className: string, parent: HTMLElement): HTMLElement {
  const { tooltip, handlers, extra } = own;
  const slot = appendEl("div", className, parent);
  const item = (): ItemInstance | null => own.view && itemAtRef(own.view, ref);
  tooltip.attach(
    slot,
    item,
    () => viewerOf(own),
    () => {
      const shown = item();
      return shown && extra(shown);
    },
  );
  slot.onclick = (event) => {
    if (event.detail > 0 && event.detail % 2 === 0) return; // the second click of a double click
    own.pressed = handlers.isSingleClick() ? undefined : item()?.uid;
    handlers.click(ref, event);
  };
  slot.ondblclick = ({ shiftKey, altKey, ctrlKey, metaKey }) => {
    const isMarked = shiftKey || altKey || ctrlKey || metaKey; // two clicks with a modifier key, not a double click
    if (!isMarked && item()?.uid === own.pressed) handlers.doubleClick(ref);
  };
  slot.oncontextmenu = (event) => {
    event.preventDefault();
    handlers.rightClick(ref);
  };
  setTouchMenu(slot, () => (item() ? handlers.menu(ref) : null));
  const place = formatItemRef(ref);
  offerDrag(
    slot,
    ITEM_DRAG_TYPE,
    () => item()?.uid,
    (uid) => {
      const found = own.view && findItemByUid(own.view, uid);
      return found && formatItemRef(found.ref);
    },
    () => tooltip.hide(),
  );
  acceptItemDrop(slot, (from, shift) => {
    if (formatItemRef(from) !== place) handlers.drop(from, ref, shift);
  });
  return slot;
}

/** Draws the item with its marks. Writes only what differs, as it runs for every slot of every view. */
export function fillOwnSlot(own: OwnItems, slot: HTMLElement, item: BagSlot, title: string): void {
  renderItemSlot(slot, item, own.map);
  const uid = item?.uid ?? "";
  if (slot.dataset.uid !== uid) slot.dataset.uid = uid;
  if (slot.title !== title) slot.title = title;
  slot.classList.toggle("selected", item !== null && uid === own.selected);
  slot.classList.toggle("trade-locked", item !== null && own.tradeLocked.has(uid));
  slot.classList.toggle("bulk-marked", item !== null && own.bulkMarked.has(uid));
}
