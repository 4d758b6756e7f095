/** Players and monsters as the room would send them. */
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { MonsterState, PlayerState } from "#shared/protocol/room-state";
import type { ClassId } from "#shared/protocol/words";

const GEAR = { warrior: ["armor", "sword"], assassin: ["cloak", "dagger"], mage: ["robe", "staff"] } as const;

/** Wears the gear of a level: 1, 10, 20 ... 90, 99. */
export function playerEntry(map: MapInfo, cls: ClassId, level: number, changes: Partial<PlayerState>): PlayerState {
  const itemWith = (model: string): string =>
    Object.entries(map.items).find(([, item]) => item.model === model)?.[0] ?? "";
  return {
    name: "Oyuncu",
    cls,
    level,
    x: 0,
    z: 0,
    facing: 0,
    hp: 90,
    maxHp: 100,
    mp: 50,
    maxMp: 100,
    dead: false,
    stunned: false,
    status: "",
    buffs: "",
    inArena: false,
    mounted: false,
    mountCoat: "brown",
    weaponId: itemWith(`${GEAR[cls][1]}_l${level}`),
    weaponPlus: 0,
    armorId: itemWith(`${GEAR[cls][0]}_l${level}`),
    armorPlus: 0,
    shieldId: itemWith(`shield_l${level}`),
    costumeId: "",
    weaponLookId: "",
    cosFx: "",
    nameFrame: "",
    eventTitle: "",
    vip: 0,
    flag: "tr",
    guild: "",
    guildBadge: 0,
    petSpecies: "",
    petName: "",
    ...changes,
  };
}

export function monsterEntry(type: string, changes: Partial<MonsterState>): MonsterState {
  return {
    type,
    x: 0,
    z: 0,
    facing: 0,
    hp: 80,
    maxHp: 100,
    dead: false,
    elite: false,
    enraged: false,
    shielded: false,
    ...changes,
  };
}
