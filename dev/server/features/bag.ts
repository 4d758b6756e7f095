import { sameStack } from "#shared/items/bag";
import { EQUIP_SLOTS } from "#shared/items/equip-slots";
import { destroyRefusal, isValuableItem, questItemIds, sellPrice } from "#shared/items/item-disposal";
import { isLocked, itemActionRefusal } from "#shared/items/item-state";
import { raritySortKey } from "#shared/items/rarity-order";
import { formatCount, goldAmountText } from "#shared/number-texts";
import type { BagSlot, ItemInstance, ItemRef } from "#shared/protocol/items";
import type { EquipSlot } from "#shared/protocol/words";
import { type Check, either, flag, id, list, nothing, oneOf, optional, record, whole, yes } from "../checks";
import { ITEMS } from "../content/items/catalogue";
import { QUESTS } from "../content/quests";
import { RULES } from "../content/rules";
import { type Answer, done, refused } from "../room/answers";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { BAG_ROW_PRICES } from "../room/self-view";
import { BAG_SIZE, placeableSlots, takeFromSlot } from "../store/bag";
import { moveBetween, partOf } from "../store/slots";
import { putOn, takeOff } from "./equipment";

const GONE = "Eşya artık orada değil";
const MOST_AT_ONCE = 20;
export const QUEST_ITEMS = questItemIds(QUESTS.flatMap(({ steps }) => steps));

const place = whole(0, BAG_SIZE - 1);
const quantity = whole(1, 1_000_000);
export const itemRef: Check<ItemRef> = either(
  record<{ invIndex: number }>({ invIndex: place }),
  record<{ slot: EquipSlot }>({ slot: oneOf(...EQUIP_SLOTS) }),
);
const uids = list(id, MOST_AT_ONCE);

on("moveItem", record({ from: itemRef, to: itemRef, qty: optional(quantity) }), (player, { from, to, qty }) => {
  if ("invIndex" in from && "invIndex" in to) return moveInBag(player, from.invIndex, to.invIndex, qty);
  if ("invIndex" in from && "slot" in to) return putOn(player, from.invIndex, to.slot);
  if ("slot" in from && "invIndex" in to) return takeOff(player, from.slot, to.invIndex);
  return refused("Bu eşya oraya takılmaz");
});

function moveInBag({ character }: Player, from: number, to: number, qty?: number): Answer {
  const bag = { slots: character.bag, size: placeableSlots(character) };
  const refusal = moveBetween(bag, from, bag, to, qty);
  return refusal ? refused(refusal) : done();
}

on("splitStack", record({ invIndex: place, qty: quantity }), ({ character }, { invIndex, qty }) => {
  const { bag } = character;
  const item = bag[invIndex];
  if (!item || ITEMS[item.itemId]?.stackable !== true || qty >= item.qty) return refused("Bu yığın böyle bölünmez");
  const free = bag.slice(0, placeableSlots(character)).indexOf(null);
  if (free < 0) return refused("Çantan dolu");
  const part = partOf(item, takeFromSlot(bag, invIndex, qty));
  bag[free] = part;
  return done({ uid: part.uid });
});

on("lockItem", record({ uid: id, locked: flag }), ({ character }, { uid, locked }) => {
  const own = [...character.bag, ...Object.values(character.equipped)];
  const item = own.find((piece) => piece?.uid === uid);
  if (!item) return refused(GONE);
  if (locked) item.locked = true;
  else delete item.locked;
  return done({ message: locked ? "Eşya kilitlendi" : "Kilit açıldı" });
});

on("bagSort", nothing, ({ character }) => {
  tidy(character.bag, placeableSlots(character));
  return done();
});

/** Merges the stacks and puts everything in order. */
export function tidy(slots: BagSlot[], size: number): void {
  const sorted = mergeStacks(slots.slice(0, size)).sort(byKind);
  for (let slot = 0; slot < size; slot++) slots[slot] = sorted[slot] ?? null;
}

function mergeStacks(bag: readonly BagSlot[]): ItemInstance[] {
  const merged: ItemInstance[] = [];
  for (const item of bag) {
    if (!item) continue;
    const isStack = ITEMS[item.itemId]?.stackable === true;
    const stack = isStack && merged.find((other) => sameStack(other, item) && isLocked(other) === isLocked(item));
    if (stack) stack.qty += item.qty;
    else merged.push(item);
  }
  return merged;
}

/** Equipment first, slot by slot, the best on top; then materials by kind. */
function byKind(a: ItemInstance, b: ItemInstance): number {
  const [first, second] = [ITEMS[a.itemId], ITEMS[b.itemId]];
  if (!first || !second) return 0;
  const order = (slot: string) => (slot === "material" ? EQUIP_SLOTS.length : EQUIP_SLOTS.indexOf(slot as EquipSlot));
  return (
    order(first.slot) - order(second.slot) ||
    (first.materialKind ?? "").localeCompare(second.materialKind ?? "") ||
    second.levelReq - first.levelReq ||
    raritySortKey(b, second) - raritySortKey(a, first) ||
    b.plus - a.plus ||
    a.itemId.localeCompare(b.itemId)
  );
}

on("invRowBuy", nothing, ({ character }) => {
  const price = BAG_ROW_PRICES[character.goldRows];
  if (price === undefined) return refused("Bütün satırlar açık");
  if (character.gold < price) return refused("Yeterli altının yok");
  character.gold -= price;
  character.goldRows += 1;
  return done({ message: `3. sayfanın ${character.goldRows}. satırı açıldı` });
});

on("destroyItem", record({ uid: id, confirm: yes }), ({ character }, { uid, confirm }) => {
  const slot = character.bag.findIndex((item) => item?.uid === uid);
  const item = character.bag[slot];
  if (!item) return refused(GONE);
  const refusal = whyKept(item, confirm);
  if (refusal) return refused(refusal);
  character.bag[slot] = null;
  return done({ message: `${ITEMS[item.itemId]?.name} yok edildi` });
});

on("bulkDestroy", record({ uids, confirm: yes }), ({ character }, { uids: chosen, confirm }) => {
  const slots = slotsOf(character.bag, chosen);
  const refusal = slots.map((slot) => whyKept(character.bag[slot]!, confirm)).find((text) => text !== null);
  if (refusal || slots.length === 0) return refused(refusal ?? GONE);
  for (const slot of slots) character.bag[slot] = null;
  return done({ message: `${slots.length} eşya yok edildi` });
});

function whyKept(item: ItemInstance, confirmed: true | undefined): string | null {
  const refusal = destroyRefusal(item, QUEST_ITEMS);
  if (refusal) return refusal;
  return isValuableItem(item, ITEMS[item.itemId]) && !confirmed ? "Bu değerli bir eşya; önce onaylamalısın." : null;
}

on("bulkSell", record({ uids }), (player, { uids: chosen }) => {
  const { character, room } = player;
  if (!player.isNear(room.info.merchant)) return refused("Satıcı'nın yanına git");
  const slots = slotsOf(character.bag, chosen);
  const refusal = slots.map((slot) => itemActionRefusal(character.bag[slot]!, "sell")).find((text) => text !== null);
  if (refusal || slots.length === 0) return refused(refusal ?? GONE);
  let gold = 0;
  let sold = 0;
  for (const slot of slots) {
    const { itemId, qty } = character.bag[slot]!;
    const price = ITEMS[itemId]?.price ?? 0;
    if (price <= 0) continue;
    gold += sellPrice(price, RULES.sellDivisor) * qty;
    sold += 1;
    character.bag[slot] = null;
  }
  if (sold === 0) return refused("Bunların hiçbiri satılamaz");
  character.gold += gold;
  return done({ message: `${formatCount(sold)} eşya satıldı: +${goldAmountText(gold)}` });
});

/** Slots of the chosen items, each only once, even if an id was sent twice. */
function slotsOf(bag: readonly BagSlot[], chosen: readonly string[]): number[] {
  const wanted = new Set(chosen);
  return bag.flatMap((item, slot) => (item && wanted.has(item.uid) ? [slot] : []));
}
