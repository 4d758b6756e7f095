/** Where an own item lies, as text, and the data of the three kinds of drags between windows. */

import { EQUIP_SLOTS } from "#shared/items/equip-slots";
import type { ItemRef } from "#shared/protocol/items";

/** Payload: `formatItemRef`. */
export const ITEM_DRAG_TYPE = "application/x-mmo-item";
/** Payload: number of the depot slot. */
export const STORAGE_DRAG_TYPE = "application/x-mmo-storage";
/** Payload: uid. */
export const BULK_DRAG_TYPE = "application/x-mmo-bulk";

export function formatItemRef(ref: ItemRef): string {
  return "slot" in ref ? `s:${ref.slot}` : `i:${ref.invIndex}`;
}

export function parseItemRef(text: string): ItemRef | null {
  const place = text.slice(2);
  if (text.startsWith("s:")) {
    const slot = EQUIP_SLOTS.find((candidate) => candidate === place);
    return slot ? { slot } : null;
  }
  const invIndex = text.startsWith("i:") ? parsePlace(place) : null;
  return invIndex === null ? null : { invIndex };
}

/** A whole number from 0, as bag and depot places are. */
export function parsePlace(text: string): number | null {
  const place = text.trim() === "" ? Number.NaN : Number(text);
  return Number.isInteger(place) && place >= 0 ? place : null;
}
