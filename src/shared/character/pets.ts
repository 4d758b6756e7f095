import { ownEntry } from "#shared/own-entry";
import type { PetCatalogue } from "#shared/protocol/catalogue/pets";
import type { PetGearSlot } from "#shared/protocol/words";

export const PET_GEAR_SLOTS: readonly PetGearSlot[] = ["weapon", "armor", "helmet"];

export const PET_GEAR_LABELS: Record<PetGearSlot, string> = {
  weapon: "Pet silahı",
  armor: "Pet zırhı",
  helmet: "Pet kaskı",
};

const TOP_LEVEL = 30;

export interface PetStatBonus {
  attackPct: number;
  hpPct: number;
  crit: number;
}

export interface PetLike {
  level: number;
  gear: Partial<Record<PetGearSlot, { itemId: string } | null>>;
}

/** What the pet's level and its gear add to its owner. */
export function petBonus(pets: Pick<PetCatalogue, "levels" | "items">, pet: PetLike | null): PetStatBonus {
  const total = { attackPct: 0, hpPct: 0, crit: 0 };
  if (!pet) return total;
  const add = (source: Partial<PetStatBonus> | undefined): void => {
    total.attackPct += source?.attackPct ?? 0;
    total.hpPct += source?.hpPct ?? 0;
    total.crit += source?.crit ?? 0;
  };
  add(pets.levels[Math.min(Math.max(1, pet.level), pets.levels.length) - 1]);
  for (const slot of PET_GEAR_SLOTS) {
    const worn = pet.gear[slot];
    const def = worn ? ownEntry(pets.items, worn.itemId) : undefined;
    if (def?.kind === slot) add(def);
  }
  return total;
}

export function petMaxLevel(pets: Pick<PetCatalogue, "levels">): number {
  return Math.min(TOP_LEVEL, pets.levels.length);
}

/** 0 at the top. */
export function petXpToNext(pets: Pick<PetCatalogue, "levels">, level: number): number {
  return level >= petMaxLevel(pets) ? 0 : (pets.levels[level - 1]?.xpToNext ?? 0);
}
