/** What the pet window shows: a row for each pet, and a card of the one that is looked at. */

import { PET_GEAR_LABELS, PET_GEAR_SLOTS, petBonus, petMaxLevel, petXpToNext } from "#shared/character/pets";
import { isBound } from "#shared/items/item-state";
import { formatCount } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { OwnPet, PetCatalogue } from "#shared/protocol/catalogue/pets";
import type { BagSlot, ItemInstance } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";
import type { PetGearSlot } from "#shared/protocol/words";
import { timeLeftText } from "#shared/time-texts";
import { petBonusText } from "#ui/items/item-texts";

const NO_PET_TEXT =
  "Henüz petin yok. Sv. 10'da Başlangıç Ovası'ndaki Köy Bekçisi'nin \"Küçük Bir Dost\" görevi sana bir Civciv verir; " +
  "Mağaza'da yumurtalar da var.";
export const PET_INFO_TEXT =
  "Çağrılı pet savaşta küçük bir güç verir ve 5 m içindeki yerdeki altını toplar (eşya toplamaz). " +
  "Bütün türler eşit güçtedir.";

const PET_GLYPHS: ReadonlyMap<string, string> = new Map([
  ["civciv", "🐤"],
  ["tavsan", "🐰"],
  ["tilki", "🦊"],
  ["kedi", "🐱"],
  ["baykus", "🦉"],
  ["ejder", "🐉"],
]);

export interface PetRow {
  uid: string;
  glyph: string;
  name: string;
  level: number;
  /** Summoned. */
  active: boolean;
  /** Shown on the card. */
  selected: boolean;
  /** The player has it only for some days. */
  timed: boolean;
}

export interface PetCard {
  uid: string;
  name: string;
  speciesName: string;
  glyph: string;
  level: number;
  levelText: string;
  /** 0 to 1. */
  xpFraction: number;
  xpText: string;
  bonusText: string;
  gear: { slot: PetGearSlot; label: string; item: BagSlot }[];
  active: boolean;
  gift: boolean;
  timeLeft: string | null;
  foodInBag: number;
}

export interface PetListModel {
  /** Stands in place of the list. */
  empty: string | null;
  rows: PetRow[];
  card: PetCard | null;
  /** "2/5": how many pets the player has and may have. */
  count: string;
}

export function petListModel(map: MapInfo, self: SelfView, chosen: string | null, now: number): PetListModel {
  const { active, list } = self.pets ?? { active: null, list: [] };
  const count = `${list.length}/${map.pets?.maxOwned ?? 0}`;
  const find = (uid: string | null): OwnPet | undefined => list.find((pet) => pet.uid === uid);
  const shown = find(chosen) ?? find(active) ?? list[0];
  if (!map.pets || !shown) return { empty: NO_PET_TEXT, rows: [], card: null, count };

  const sorted = [...list].sort((a, b) => Number(b.uid === active) - Number(a.uid === active));
  const rows = sorted.map(({ uid, species, name, level, expiresAt }) => ({
    uid,
    glyph: petGlyph(species),
    name,
    level,
    active: uid === active,
    selected: uid === shown.uid,
    timed: expiresAt !== undefined,
  }));
  return { empty: null, rows, card: petCardModel(map.pets, shown, shown.uid === active, self.inventory, now), count };
}

function petCardModel(pets: PetCatalogue, pet: OwnPet, active: boolean, bag: readonly BagSlot[], now: number): PetCard {
  const need = petXpToNext(pets, pet.level);
  const isTop = need <= 0;
  return {
    uid: pet.uid,
    name: pet.name,
    speciesName: ownEntry(pets.species, pet.species)?.name ?? pet.species,
    glyph: petGlyph(pet.species),
    level: pet.level,
    levelText: `Sv. ${pet.level} / ${petMaxLevel(pets)}`,
    xpFraction: isTop ? 1 : Math.min(1, pet.xp / need),
    xpText: isTop ? "En yüksek seviye" : `${formatCount(pet.xp)} / ${formatCount(need)} tecrübe`,
    bonusText: petBonusText(petBonus(pets, pet)) || "—",
    gear: PET_GEAR_SLOTS.map((slot) => ({ slot, label: PET_GEAR_LABELS[slot], item: pet.gear[slot] ?? null })),
    active,
    gift: pet.bound === true,
    timeLeft: pet.expiresAt === undefined ? null : timeLeftText(pet.expiresAt, now),
    foodInBag: bag.reduce((sum, item) => sum + (item && isFood(pets, item) ? item.qty : 0), 0),
  };
}

function petGlyph(species: string): string {
  return PET_GLYPHS.get(species) ?? "🐾";
}

export function petReleaseLines(name: string): string[] {
  return [
    `${name} seni bırakıp gidecek; seviyesi ve tecrübesi kaybolur.`,
    "Takılı pet eşyaları envanterine döner.",
    "Bu geri alınamaz.",
  ];
}

/** The food that is used first. Of two with the same value, the one that could still be traded. */
export function cheapestPetFood(map: MapInfo, bag: readonly BagSlot[]): ItemInstance | null {
  const { pets } = map;
  if (!pets) return null;
  const cost = (item: ItemInstance): number => (ownEntry(pets.items, item.itemId)?.xp ?? 0) + (isBound(item) ? 0.5 : 0);
  const food = bag.filter((item): item is ItemInstance => item !== null && isFood(pets, item));
  return food.reduce<ItemInstance | null>((best, item) => (best && cost(best) <= cost(item) ? best : item), null);
}

function isFood(pets: PetCatalogue, { itemId }: ItemInstance): boolean {
  return ownEntry(pets.items, itemId)?.kind === "food";
}
