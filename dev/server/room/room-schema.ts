import { schema, t } from "@colyseus/schema";
import type { DropState, MonsterState, PlayerState } from "#shared/protocol/room-state";
import type { ClassId, Rarity } from "#shared/protocol/words";

/** The synchronised state. A field without a default would arrive as undefined. */

export const PlayerEntry = schema(
  {
    name: t.string().default(""),
    cls: t.string<ClassId>().default("warrior"),
    level: t.number().default(1),
    x: t.number().default(0),
    z: t.number().default(0),
    facing: t.number().default(0),
    hp: t.number().default(0),
    maxHp: t.number().default(0),
    mp: t.number().default(0),
    maxMp: t.number().default(0),
    dead: t.boolean().default(false),
    stunned: t.boolean().default(false),
    status: t.string().default(""),
    buffs: t.string().default(""),
    inArena: t.boolean().default(false),
    mounted: t.boolean().default(false),
    mountCoat: t.string().default(""),
    weaponId: t.string().default(""),
    weaponPlus: t.number().default(0),
    armorId: t.string().default(""),
    armorPlus: t.number().default(0),
    shieldId: t.string().default(""),
    costumeId: t.string().default(""),
    weaponLookId: t.string().default(""),
    cosFx: t.string().default(""),
    nameFrame: t.string().default(""),
    eventTitle: t.string().default(""),
    vip: t.number().default(0),
    flag: t.string().default(""),
    guild: t.string().default(""),
    guildBadge: t.number().default(0),
    petSpecies: t.string().default(""),
    petName: t.string().default(""),
  },
  "PlayerEntry",
);

export const MonsterEntry = schema(
  {
    type: t.string().default(""),
    x: t.number().default(0),
    z: t.number().default(0),
    facing: t.number().default(0),
    hp: t.number().default(0),
    maxHp: t.number().default(0),
    dead: t.boolean().default(false),
    elite: t.boolean().default(false),
    enraged: t.boolean().default(false),
    shielded: t.boolean().default(false),
  },
  "MonsterEntry",
);

export const DropEntry = schema(
  {
    x: t.number().default(0),
    z: t.number().default(0),
    itemId: t.string().default(""),
    plus: t.number().default(0),
    rarity: t.string<Rarity | "">().default(""),
    gold: t.number().default(0),
    isChest: t.boolean().default(false),
    ownerId: t.string().default(""),
    lockUntil: t.number().default(0),
    sharedWith: t.string().default(""),
  },
  "DropEntry",
);

export const WorldEntries = schema(
  { players: t.map(PlayerEntry), monsters: t.map(MonsterEntry), drops: t.map(DropEntry) },
  "WorldEntries",
);
export type WorldEntries = InstanceType<typeof WorldEntries>;

/** Compiles only if the entries have every field that the protocol promises. */
export type EntriesFit = [
  InstanceType<typeof PlayerEntry> extends PlayerState ? true : never,
  InstanceType<typeof MonsterEntry> extends MonsterState ? true : never,
  InstanceType<typeof DropEntry> extends DropState ? true : never,
];
