import { sameStack } from "#shared/items/bag";
import { isLocked } from "#shared/items/item-state";
import type { BagSlot, ItemInstance } from "#shared/protocol/items";
import { ITEMS } from "../content/items/catalogue";
import { newItem, takeFromSlot } from "./bag";

export interface Slots {
  slots: BagSlot[];
  /** Places from the first on that take items. */
  size: number;
}

/**
 * Moves a piece or part of a stack: onto an equal stack, into a free place, or changing places with what lies there.
 * Answers why not.
 */
export function moveBetween(from: Slots, index: number, to: Slots, place: number, qty?: number): string | null {
  const item = from.slots[index];
  const target = to.slots[place] ?? null;
  if (!item || item === target) return "Eşya artık orada değil";
  if (place >= to.size) return "Bu göz henüz kapalı";
  const isStack = ITEMS[item.itemId]?.stackable === true;
  if (target && isStack && sameStack(item, target)) {
    target.qty += takeFromSlot(from.slots, index, qty ?? item.qty);
    target.locked = isLocked(item) || isLocked(target);
    return null;
  }
  if (isStack && qty !== undefined && qty < item.qty) {
    if (target) return "Bölmek için boş bir göz seç";
    to.slots[place] = partOf(item, takeFromSlot(from.slots, index, qty));
    return null;
  }
  if (target && index >= from.size) return "Bu göz kapalı: eşyayı boş bir göze taşı";
  to.slots[place] = item;
  from.slots[index] = target;
  return null;
}

/** A stack of its own, for pieces that were taken from another. */
export function partOf(item: ItemInstance, qty: number): ItemInstance {
  return { ...structuredClone(item), uid: newItem(item.itemId).uid, qty };
}
