import type { BagSlot } from "#shared/protocol/items";
import type { CharId, ClassId } from "#shared/protocol/words";
import { POWER_DATA } from "../content/classes";
import { FIRST_MAP, mapOf } from "../content/maps/maps";
import type { Account } from "./accounts";
import { BAG_SIZE, newItem } from "./bag";
import type { Character } from "./character";

/** A weapon in the hand, a few potions and the first skills. */
export function newCharacter(id: CharId, account: Account, name: string, cls: ClassId, flag: string): Character {
  const { startStr, startDex, startVit, startInt } = POWER_DATA.classes[cls];
  const { weapon, armor, skills } = FIRST_GEAR[cls];
  const bag: BagSlot[] = Array.from({ length: BAG_SIZE }, () => null);
  bag[0] = newItem("hp_s", 10);
  bag[1] = newItem("mp_s", 5);
  bag[2] = newItem("town_scroll", 2);
  return {
    id,
    account,
    name,
    cls,
    flag,
    flagChangeAt: 0,
    isHidden: false,
    level: 1,
    xp: 0,
    gold: 100,
    attrs: { str: startStr, dex: startDex, vit: startVit, int: startInt },
    statPoints: 0,
    skillPoints: 0,
    skills: Object.fromEntries(skills.map((skill) => [skill, 1])),
    ranks: {},
    readAt: {},
    recipes: [],
    miningXp: 0,
    permanent: [],
    hp: Number.POSITIVE_INFINITY, // as much as it can have
    mp: Number.POSITIVE_INFINITY,
    bag,
    goldRows: 0,
    equipped: { weapon: newItem(weapon), armor: newItem(armor) },
    costumes: {},
    pets: { active: null, list: [] },
    mount: { owned: false, coat: "brown" },
    buffs: new Map(),
    quests: {},
    research: { done: [], active: false, handed: 0, nextAt: 0 },
    duel: { wins: 0, losses: 0 },
    place: { mapId: FIRST_MAP, channel: 1, ...mapOf(FIRST_MAP).start },
    returnTo: null,
    dungeon: null,
    memory: null,
    memoryAt: 0,
  };
}

const FIRST_GEAR: Record<ClassId, { weapon: string; armor: string; skills: string[] }> = {
  warrior: { weapon: "sword_l1", armor: "armor_l1", skills: ["warrior_cleave", "warrior_slam"] },
  assassin: { weapon: "dagger_l1", armor: "cloak_l1", skills: ["assassin_stab", "assassin_shadowstep"] },
  mage: { weapon: "staff_l1", armor: "robe_l1", skills: ["mage_fire", "mage_ice"] },
};
