/** Getting rid of things: what may go, what is worth a second question, what counts as junk. */

import type { QuestStep } from "#shared/protocol/catalogue/quests";
import type { BagSlot, ItemDef, ItemInstance } from "#shared/protocol/items";
import { hasSpecialBonuses } from "./item-colors";
import { isBound, isExpiring, isLocked, LOCKED_ITEM_TEXT } from "./item-state";

const QUEST_ITEM_DESTROY_TEXT = "Görev eşyası yok edilemez.";
/** Typed by the player to destroy something valuable. */
export const DESTROY_CONFIRM_WORD = "YOK ET";
const BULK_LOCKED_TEXT = "Kilitli eşya toplu kutuya eklenemez.";
const BULK_QUEST_ITEM_TEXT = "Görev eşyası toplu kutuya eklenemez.";
export const BULK_BOX_FULL_TEXT = "Toplu kutu dolu (en çok 20 eşya).";
export const SELL_AT_MERCHANT_TEXT = "Satmak için bir satıcıya git";

type Def = ItemDef | null | undefined;
type ItemIds = ReadonlySet<string>;

export interface JunkSale {
  /** Bag places, in order. */
  indices: number[];
  /** Pieces. */
  count: number;
  gold: number;
}

/** Items that some quest wants. */
export function questItemIds(steps: Iterable<Pick<QuestStep, "objective" | "target">>): Set<string> {
  const ids = new Set<string>();
  for (const step of steps) if (step.objective === "collect") ids.add(step.target);
  return ids;
}

const isAboveCommon = ({ rarity }: ItemInstance): boolean => Boolean(rarity) && rarity !== "common";
/** Broken stones count, too. */
const holdsStone = ({ sockets }: ItemInstance): boolean => sockets?.some((stone) => stone !== "") ?? false;
const isRareKind = (def: ItemDef): boolean => Boolean(def.rareTier) || hasSpecialBonuses(def);

/** Destroying it takes the typed word. */
export function isValuableItem(item: ItemInstance, def: Def): boolean {
  if (!def) return false;
  if (def.slot === "material") return def.materialKind === "chest" || def.materialKind === "pet_egg";
  return item.plus > 0 || item.bonuses.length > 0 || holdsStone(item) || isAboveCommon(item) || isRareKind(def);
}

/** Named in the question before items are destroyed in bulk. */
export function isPreciousItem(item: ItemInstance, def: Def): boolean {
  if (isBound(item)) return true;
  if (!def) return false;
  if (def.slot === "material") return isValuableItem(item, def);
  return (
    item.plus >= 7 || holdsStone(item) || isAboveCommon(item) || isRareKind(def) || (item.special?.length ?? 0) > 0
  );
}

export function destroyRefusal(item: ItemInstance, questItems: ItemIds): string | null {
  if (isLocked(item)) return LOCKED_ITEM_TEXT;
  return questItems.has(item.itemId) ? QUEST_ITEM_DESTROY_TEXT : null;
}

export function bulkBoxRefusal(item: ItemInstance, questItems: ItemIds): string | null {
  if (isLocked(item)) return BULK_LOCKED_TEXT;
  return questItems.has(item.itemId) ? BULK_QUEST_ITEM_TEXT : null;
}

const NO_ITEMS: ItemIds = new Set();

/** Goes along when the player sells all junk at once. */
export function isJunk(item: ItemInstance, def: Def, questItems: ItemIds = NO_ITEMS): boolean {
  if (!def || def.price <= 0 || questItems.has(item.itemId)) return false;
  if (isLocked(item) || isBound(item) || isExpiring(item)) return false;
  if (def.slot === "material") return def.junk === true;
  return !isValuableItem(item, def) && !item.special?.length;
}

/**
 * Gold for one piece. A divisor that is missing or not above 0 counts as 1: dividing by it would promise endless gold.
 */
export function sellPrice(price: number, sellDivisor: number): number {
  return Math.floor(price / (sellDivisor > 0 ? sellDivisor : 1));
}

export function collectJunkSale(
  bag: readonly BagSlot[],
  items: Readonly<Record<string, ItemDef>>,
  sellDivisor: number,
  questItems: ItemIds,
): JunkSale {
  const sale: JunkSale = { indices: [], count: 0, gold: 0 };
  bag.forEach((item, index) => {
    const def = item && items[item.itemId];
    if (!def || !isJunk(item, def, questItems)) return;
    sale.indices.push(index);
    sale.count += item.qty;
    sale.gold += sellPrice(def.price, sellDivisor) * item.qty;
  });
  return sale;
}
