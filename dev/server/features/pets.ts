import { PET_GEAR_SLOTS } from "#shared/character/pets";
import { ownEntry } from "#shared/own-entry";
import { id, nothing, oneOf, record, text, whole } from "../checks";
import { ITEMS } from "../content/items/catalogue";
import { PETS } from "../content/items/pet-items";
import { done, refused } from "../room/answers";
import { on } from "../room/messages";
import { BAG_SIZE, exchange } from "../store/bag";
import type { Character } from "../store/character";

const GONE = "Bu pet artık seninle değil";
const NAME = /^[\p{L}\d]+( [\p{L}\d]+)*$/u;
const FULL = "Çantan dolu";

on("petSummon", record({ uid: id }), (player, { uid }) => {
  const pet = petOf(player.character, uid);
  if (!pet) return refused(GONE);
  player.character.pets.active = uid;
  player.refresh();
  return done({ message: `${pet.name} yanında` });
});

on("petDismiss", nothing, (player) => {
  const { pets } = player.character;
  if (!pets.active) return refused("Çağrılı bir petin yok");
  pets.active = null;
  player.refresh();
  return done({ message: "Petin dinlenmeye gitti" });
});

on("petRename", record({ uid: id, name: text(60) }), (player, { uid, name: typed }) => {
  const pet = petOf(player.character, uid);
  const name = typed.trim();
  if (!pet) return refused(GONE);
  if (name.length < 2 || name.length > 16 || !NAME.test(name))
    return refused("Ad 2 ile 16 harf arasında olmalı, yalnız harf ve rakam içermeli");
  pet.name = name;
  player.refresh();
  return done({ message: `Yeni adı: ${name}` });
});

on("petRelease", record({ uid: id }), (player, { uid }) => {
  const { character } = player;
  const { pets } = character;
  const pet = petOf(character, uid);
  if (!pet) return refused(GONE);
  const gear = Object.values(pet.gear).filter((item) => item !== null);
  if (!exchange(character, [], gear)) return refused("Takılı eşyalar için çantanda yer yok");
  pets.list = pets.list.filter((other) => other !== pet);
  if (pets.active === uid) pets.active = null;
  player.refresh();
  return done({ message: `${pet.name} serbest bırakıldı` });
});

on("petEquip", record({ uid: id, invIndex: whole(0, BAG_SIZE - 1) }), (player, { uid, invIndex }) => {
  const { character } = player;
  const pet = petOf(character, uid);
  const item = character.bag[invIndex];
  const kind = ownEntry(PETS.items, item?.itemId ?? "")?.kind;
  if (!pet) return refused(GONE);
  if (!item || !kind || kind === "egg" || kind === "food") return refused("Bu eşya pete takılmaz");
  character.bag[invIndex] = pet.gear[kind] ?? null;
  pet.gear[kind] = item;
  player.refresh();
  return done({ message: `${pet.name} kuşandı: ${ITEMS[item.itemId]?.name}` });
});

on("petUnequip", record({ uid: id, slot: oneOf(...PET_GEAR_SLOTS) }), (player, { uid, slot }) => {
  const { character } = player;
  const pet = petOf(character, uid);
  const worn = pet?.gear[slot];
  if (!pet || !worn) return refused("Bu yuva boş");
  if (!exchange(character, [], [worn])) return refused(FULL);
  delete pet.gear[slot];
  player.refresh();
  return done();
});

function petOf({ pets }: Character, uid: string) {
  return pets.list.find((pet) => pet.uid === uid);
}
