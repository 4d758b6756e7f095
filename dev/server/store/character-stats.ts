import { battlePowerScore } from "#shared/character/battle-power";
import type { CombatData } from "#shared/character/combat-data";
import { type Buffs, deriveStats, passiveBuffs } from "#shared/character/derived-stats";
import { petBonus } from "#shared/character/pets";
import type { OwnPet } from "#shared/protocol/catalogue/pets";
import type { ItemInstance } from "#shared/protocol/items";
import type { DerivedStats, PetPower } from "#shared/protocol/self-view";
import { POWER_DATA } from "../content/classes";
import { ITEMS } from "../content/items/catalogue";
import { PETS } from "../content/items/pet-items";
import { SKILLS } from "../content/skills";
import { UPGRADE } from "../content/smith";
import { SYSTEMS } from "../content/systems";
import type { Character } from "./character";

const COMBAT_DATA: CombatData = {
  ...POWER_DATA,
  items: ITEMS,
  upgrade: UPGRADE,
  skills: SKILLS,
  systems: SYSTEMS,
};

export function wornItems({ equipped }: Character): ItemInstance[] {
  return Object.values(equipped).filter((item) => item !== null && item !== undefined);
}

/** With the passive skills and whatever works on the character for a while. */
export function statsOf(character: Character, passing: Buffs = {}): DerivedStats {
  const { cls, level, attrs, permanent } = character;
  const buffs = passiveBuffs(COMBAT_DATA, cls, character.skills, character.ranks);
  for (const [stat, value] of Object.entries(passing) as [keyof Buffs, number][])
    buffs[stat] = (buffs[stat] ?? 0) + value;
  return deriveStats(COMBAT_DATA, cls, level, attrs, wornItems(character), buffs, permanent);
}

export function activePet({ pets }: Character): OwnPet | null {
  return pets.list.find(({ uid }) => uid === pets.active) ?? null;
}

export function petPowerOf(character: Character, stats: DerivedStats): PetPower | null {
  const pet = activePet(character);
  if (!pet) return null;
  const { attackPct, hpPct, crit } = petBonus(PETS, pet);
  return { attack: (stats.attack * attackPct) / 100, maxHp: Math.round((stats.maxHp * hpPct) / 100), critChance: crit };
}

/** The score that rankings and windows show; what passes soon does not count. */
export function powerOf(character: Character): number {
  return battlePowerScore(COMBAT_DATA, {
    cls: character.cls,
    level: character.level,
    attrs: character.attrs,
    equipped: wornItems(character),
    skills: character.skills,
    ranks: character.ranks,
    pet: petPowerOf(character, statsOf(character)),
    extra: character.permanent,
  });
}
