/** Counting and placing things in a bag. A bag is shorter than its size until rows are opened. */

import type { BagSlot, ItemInstance } from "#shared/protocol/items";

/** What decides whether two pieces lie on one stack. */
export type StackProbe = Pick<ItemInstance, "itemId" | "bound" | "expiresAt">;

/** Over all stacks. */
export function countItem(bag: readonly BagSlot[], itemId: string): number {
  let count = 0;
  for (const item of bag) if (item?.itemId === itemId) count += item.qty;
  return count;
}

export function sameStack(a: StackProbe, b: StackProbe): boolean {
  return (
    a.itemId === b.itemId &&
    (a.bound === true) === (b.bound === true) &&
    (a.expiresAt ?? null) === (b.expiresAt ?? null)
  );
}

/** -1 when the bag is full. */
export function firstFreeSlot(bag: readonly BagSlot[], size: number): number {
  return bag.slice(0, size).findIndex((item) => !item);
}

/** -1 when no stack takes it. */
export function stackSlot(bag: readonly BagSlot[], size: number, probe: StackProbe): number {
  return bag.slice(0, size).findIndex((item) => item && sameStack(item, probe));
}
