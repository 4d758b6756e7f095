/** The two ends of a drag: elements that give and elements that take. */

import type { ItemRef } from "#shared/protocol/items";
import { ITEM_DRAG_TYPE, parseItemRef } from "./item-ref";

/** Makes the element a target for bag and worn items. */
export function acceptItemDrop(el: HTMLElement, onDrop: (ref: ItemRef, shift: boolean) => void): void {
  acceptDrop(el, ITEM_DRAG_TYPE, (payload, shift) => {
    const ref = parseItemRef(payload);
    if (ref) onDrop(ref, shift);
    return ref !== null;
  });
}

/** The drop is taken when `onDrop` answers true. */
export function acceptDrop(el: HTMLElement, type: string, onDrop: (payload: string, shift: boolean) => boolean): void {
  el.addEventListener("dragover", (event) => {
    if (!event.dataTransfer?.types.includes(type)) return;
    event.preventDefault();
    el.classList.add("drop-over");
  });
  el.addEventListener("dragleave", () => el.classList.remove("drop-over"));
  el.addEventListener("drop", (event) => {
    if (!event.dataTransfer?.types.includes(type)) return;
    el.classList.remove("drop-over");
    if (onDrop(event.dataTransfer.getData(type), event.shiftKey)) event.preventDefault();
  });
}

/** `payload` answers null while there is nothing to drag. */
export function offerDrag(el: HTMLElement, type: string, payload: () => string | null, onStart: () => void): void {
  el.draggable = true;
  el.addEventListener("dragstart", (event) => {
    const text = payload();
    if (text === null || !event.dataTransfer) {
      event.preventDefault();
      return;
    }
    event.dataTransfer.setData(type, text);
    event.dataTransfer.effectAllowed = "move";
    el.classList.add("dragging");
    onStart();
  });
  el.addEventListener("dragend", () => el.classList.remove("dragging"));
}
