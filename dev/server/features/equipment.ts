import { CLASS_NAMES } from "#shared/character/classes";
import { COSMETIC_SLOTS, cosmeticSlotOf } from "#shared/character/cosmetics";
import { firstFreeSlot } from "#shared/items/bag";
import { EQUIP_SLOTS } from "#shared/items/equip-slots";
import type { ItemDef } from "#shared/protocol/items";
import type { EquipSlot } from "#shared/protocol/words";
import { oneOf, record, whole } from "../checks";
import { ITEMS } from "../content/items/catalogue";
import { type Answer, done, refused } from "../room/answers";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { BAG_SIZE, placeableSlots } from "../store/bag";

const invIndex = whole(0, BAG_SIZE - 1);
const FULL = "Çantan dolu";

on("equip", record({ invIndex }), (player, request) => putOn(player, request.invIndex));
on("unequip", record({ slot: oneOf(...EQUIP_SLOTS) }), (player, { slot }) => takeOff(player, slot));

on("costumeEquip", record({ invIndex }), (player, request) => {
  const { bag, costumes } = player.character;
  const item = bag[request.invIndex];
  const def = item && ITEMS[item.itemId];
  const slot = def && cosmeticSlotOf(def);
  if (!item || !slot) return refused("Bu bir görünüş değil");
  bag[request.invIndex] = costumes[slot] ?? null;
  costumes[slot] = item;
  player.refresh();
  return done();
});

on("costumeUnequip", record({ slot: oneOf(...COSMETIC_SLOTS) }), (player, { slot }) => {
  const { character } = player;
  const free = firstFreeSlot(character.bag, placeableSlots(character));
  const worn = character.costumes[slot];
  if (!worn) return refused("Bu yuva boş");
  if (free < 0) return refused(FULL);
  character.bag[free] = worn;
  delete character.costumes[slot];
  player.refresh();
  return done();
});

/** Out of the bag onto the body; what was worn takes its place. `target`: the slot that the item was dropped on. */
export function putOn(player: Player, index: number, target?: EquipSlot): Answer {
  const { character } = player;
  const item = character.bag[index];
  const def = item && ITEMS[item.itemId];
  if (!item || !def) return refused("Eşya artık orada değil");
  const refusal = whyNotWorn(player, def, target);
  if (refusal || def.slot === "material") return refused(refusal ?? "");
  character.bag[index] = character.equipped[def.slot] ?? null;
  character.equipped[def.slot] = item;
  player.refresh();
  return done();
}

function whyNotWorn({ character }: Player, { slot, cls, levelReq }: ItemDef, target = slot): string | null {
  if (slot === "material") return "Bu kuşanılacak bir eşya değil";
  if (slot !== target) return "Bu eşya bu yuvaya takılamaz";
  if (cls !== "any" && cls !== character.cls) return `Bunu yalnız ${CLASS_NAMES[cls]} kuşanabilir`;
  return levelReq > character.level ? `Bunun için Sv. ${levelReq} olmalısın` : null;
}

/**
 * Moves a worn item to the first free slot of the bag, or to the given one: an item that lies there is put on instead.
 */
export function takeOff(player: Player, slot: EquipSlot, index?: number): Answer {
  const { character } = player;
  const { bag, equipped } = character;
  const worn = equipped[slot];
  if (!worn) return refused("Bu yuva boş");
  const open = placeableSlots(character);
  if (index !== undefined && bag[index]) return putOn(player, index, slot);
  const place = index ?? firstFreeSlot(bag, open);
  if (place < 0 || place >= open) return refused(FULL);
  bag[place] = worn;
  delete equipped[slot];
  player.refresh();
  return done();
}
