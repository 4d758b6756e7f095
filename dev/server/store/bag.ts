import { randomUUID } from "node:crypto";
import { countItem, firstFreeSlot, stackSlot } from "#shared/items/bag";
import type { BagSlot, ItemDef, ItemInstance, ItemRef } from "#shared/protocol/items";
import { ITEMS } from "../content/items/catalogue";
import type { Character } from "./character";
import { vipOf } from "./vip";

const PAGE = 40;
const ROW = 8;
/** Three pages; the last one opens row by row. */
export const BAG_SIZE = 3 * PAGE;

export function newItem(itemId: string, qty = 1, extras: Partial<ItemInstance> = {}): ItemInstance {
  const def = ITEMS[itemId];
  if (!def) throw new Error(`Unknown item: ${itemId}`);
  const rarity = def.slot === "material" ? null : "common";
  return { uid: randomUUID(), itemId, qty, plus: 0, rarity, bonuses: [], ...charmOf(def), ...extras };
}

/** A random special bonus, of those that such an item can have. */
function charmOf({ specialBonuses: ids }: ItemDef): Pick<ItemInstance, "special"> {
  if (!ids) return {};
  const id = ids[Math.floor(Math.random() * ids.length)]!;
  return { special: [{ id, value: Math.round(5 + Math.random() * 15) }] };
}

/** Marks an item as a gift, if it is made from gifts. */
export function giftTag(bound: boolean): Pick<ItemInstance, "bound"> {
  return bound ? { bound } : {};
}

/** Slots from the first on that take items. */
export function placeableSlots(character: Character): number {
  if (vipOf(character.account).active) return character.bag.length;
  return 2 * PAGE + character.goldRows * ROW;
}

/** Whether the whole piece or stack finds room. */
export function hasRoomFor(character: Character, item: ItemInstance): boolean {
  return slotFor(character, item) >= 0;
}

/** Puts a piece on its stack or into the first free place; false when the bag is full. */
export function putIntoBag(character: Character, item: ItemInstance): boolean {
  const slot = slotFor(character, item);
  if (slot < 0) return false;
  const stack = character.bag[slot];
  if (stack) stack.qty += item.qty;
  else character.bag[slot] = item;
  return true;
}

/** Takes `qty` of an item, gifts last. If there are fewer, takes nothing and returns false. */
export function takeFromBag(character: Character, itemId: string, qty: number): boolean {
  const { bag } = character;
  if (countItem(bag, itemId) < qty) return false;
  let left = qty;
  for (const bound of [false, true])
    for (let slot = 0; slot < bag.length && left > 0; slot++) {
      const item = bag[slot];
      if (item?.itemId !== itemId || (item.bound === true) !== bound) continue;
      left -= takeFromSlot(bag, slot, left);
    }
  return true;
}

/** Answers how many were taken. */
export function takeFromSlot(bag: BagSlot[], slot: number, qty: number): number {
  const item = bag[slot];
  if (!item) return 0;
  const taken = Math.min(qty, item.qty);
  item.qty -= taken;
  if (item.qty === 0) bag[slot] = null;
  return taken;
}

export interface Pieces {
  itemId: string;
  qty: number;
}

/** Takes and gives in one step, or does nothing: false when something is missing or finds no room. */
export function exchange(character: Character, taken: readonly Pieces[], given: readonly ItemInstance[]): boolean {
  return wholly(
    [character],
    () =>
      taken.every(({ itemId, qty }) => takeFromBag(character, itemId, qty)) &&
      given.every((item) => putIntoBag(character, { ...item })),
  );
}

/** Puts the bags back as they were when the work in them fails half-way. */
export function wholly(owners: readonly Character[], work: () => boolean): boolean {
  const before = owners.map(({ bag }) => bag.map((item) => ({ item, qty: item?.qty ?? 0 })));
  if (work()) return true;
  owners.forEach(({ bag }, owner) => {
    before[owner]!.forEach(({ item, qty }, slot) => {
      if (item) item.qty = qty;
      bag[slot] = item;
    });
  });
  return false;
}

/** In the bag or on the body. */
export function itemAt({ bag, equipped }: Character, ref: ItemRef): ItemInstance | null {
  return ("slot" in ref ? equipped[ref.slot] : bag[ref.invIndex]) ?? null;
}

function slotFor(character: Character, item: ItemInstance): number {
  return placeFor(character.bag, placeableSlots(character), item);
}

/** An equal stack or the first free place; -1 when there is neither. */
export function placeFor(slots: readonly BagSlot[], size: number, item: ItemInstance): number {
  const stack = ITEMS[item.itemId]?.stackable ? stackSlot(slots, size, item) : -1;
  return stack >= 0 ? stack : firstFreeSlot(slots, size);
}
