import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { Point } from "#shared/protocol/words";
import { type Hint, type HintId, hintOf } from "./hint-texts";

const NPC_HINT_IDS = {
  smith: "npc_smith",
  merchant: "npc_merchant",
  teleporter: "npc_teleporter",
  crafter: "npc_crafter",
  market: "npc_market",
  storage: "npc_storage",
  quest: "npc_quest",
  stable: "npc_stable",
  dungeon: "npc_dungeon",
} satisfies Record<string, HintId>;

export type HintNpc = keyof typeof NPC_HINT_IDS;

const HINT_LEVEL_MILESTONES: readonly (readonly [HintId, level: number])[] = [
  ["party", 5],
  ["new_map", 10],
  ["guild", 20],
  ["dungeon_level", 25],
  ["horse", 25],
];

/** The player's situation. */
export interface HintSnapshot {
  /** The own character is known. */
  ready: boolean;
  level: number;
  statPoints: number;
  skillPoints: number;
  /** Empty places in the bag. */
  bagFree: number;
  hasUpgradeMaterial: boolean;
  dead: boolean;
  monsterNear: boolean;
  lootNear: boolean;
  npcNear: HintNpc | null;
  inGuild: boolean;
  inParty: boolean;
  hasHorse: boolean;
  /** In a dungeon or on a battlefield. */
  instance: boolean;
}

/** Most urgent first. */
export function pendingHintIds(now: HintSnapshot): HintId[] {
  if (!now.ready) return [];
  if (now.dead) return ["death"];
  const has: Partial<Record<HintId, boolean>> = { party: now.inParty, guild: now.inGuild, horse: now.hasHorse };
  const due: [HintId, boolean][] = [
    ["move", true],
    ["attack", now.monsterNear],
    ["loot", now.lootNear],
    ["bag_full", now.bagFree === 0],
    ["stats", now.statPoints > 0 && now.level >= 2],
    ["skills", now.skillPoints > 0],
    ["upgrade_material", now.hasUpgradeMaterial],
  ];
  if (now.npcNear && !now.instance) due.push([NPC_HINT_IDS[now.npcNear], true]);
  for (const [id, level] of HINT_LEVEL_MILESTONES) due.push([id, now.level >= level && !has[id]]);
  due.push(["help", true], ["emote", true]);
  return due.filter(([, isDue]) => isDue).map(([id]) => id);
}

export function firstUnseenHint(now: HintSnapshot, seen: ReadonlySet<string>): Hint | null {
  const id = pendingHintIds(now).find((due) => !seen.has(due));
  return id ? hintOf(id) : null;
}

/** The people in town of whom there is a hint. */
export function hintNpcs(map: MapInfo): { kind: HintNpc; place: Readonly<Point> }[] {
  if (isInstance(map)) return [];
  const places: [HintNpc, Readonly<Point> | undefined][] = [
    ["smith", map.npc],
    ["merchant", map.merchant],
    ["teleporter", map.teleporter],
    ["crafter", map.crafter],
    ["market", map.market],
    ["storage", map.storage],
    ["quest", map.questNpc],
    ["stable", map.stable],
    ["dungeon", map.dungeonGate],
  ];
  return places.flatMap(([kind, place]) => (place ? [{ kind, place }] : []));
}

export function isInstance({ dungeon, arena, guildWar }: MapInfo): boolean {
  return dungeon !== undefined || arena !== undefined || guildWar !== undefined;
}
