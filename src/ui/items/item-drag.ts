/** The two ends of a drag: elements that give and elements that take. */

import type { ItemRef } from "#shared/protocol/items";
import { ITEM_DRAG_TYPE, parseItemRef } from "./item-ref";

/** What is being dragged. `payload` is called again at the drop, since the bag may have been sorted meanwhile. */
let held: { type: string; payload: () => string | null } | null = null;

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
    if (onDrop(droppedPayload(event, type), event.shiftKey)) event.preventDefault();
  });
}

/** "" when the thing is gone. */
export function droppedPayload({ dataTransfer }: DragEvent, type: string): string {
  return (held?.type === type ? held.payload() : dataTransfer?.getData(type)) ?? "";
}

export function offerDrag(
  el: HTMLElement,
  type: string,
  /** The uid of what the element holds now. */
  uid: () => string | undefined,
  /** Null when the thing is gone. */
  payload: (uid: string) => string | null,
  onStart: () => void,
): void {
  el.draggable = true;
  el.addEventListener("dragstart", (event) => {
    const started = uid();
    const text = started === undefined ? null : payload(started);
    if (started === undefined || text === null || !event.dataTransfer) {
      event.preventDefault();
      return;
    }
    held = { type, payload: () => payload(started) };
    event.dataTransfer.setData(type, text);
    event.dataTransfer.effectAllowed = "move";
    el.classList.add("dragging");
    onStart();
  });
  el.addEventListener("dragend", () => {
    held = null;
    el.classList.remove("dragging");
  });
}
