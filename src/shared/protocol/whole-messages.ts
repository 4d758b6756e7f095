/**
 * What the server may leave out or send as null is filled in once, where it arrives. Everything further in relies on the
 * types and asks no more. Payloads are changed in place.
 */

import type { MapInfo } from "./catalogue/map-info";
import type { ItemInstance } from "./items";
import type { ServerMessages } from "./messages";

type Fields = Record<string, unknown>;

/** Where null says something; in all other fields it counts as absent. */
const MEANT_NULLS: { readonly [T in keyof ServerMessages]?: readonly NullableField<ServerMessages[T]>[] } = {
  self: ["active", "nextPoints"],
  autoPotion: ["hpItem", "mpItem"],
  hiddenSpot: ["spot"],
  storage: ["nextPagePrice"],
  trade: ["view"],
  duel: ["view"],
  rest: ["view"],
  daily: ["weekly"],
  leaderboards: ["me"],
  guild: ["view", "nextXp", "dailyLeft"],
  guildWar: ["war", "outgoing"],
  guildWarLive: ["result", "winner"],
  rankings: ["me", "power", "myGuild", "firstLook"],
};
/** In whatever an item or its like comes. */
const RARITIES: readonly string[] = ["rarity", "rareTier"];

type NullableField<T> = T extends readonly (infer Entry)[]
  ? NullableField<Entry>
  : T extends object
    ? { [K in keyof T & string]: (null extends T[K] ? K : never) | NullableField<NonNullable<T[K]>> }[keyof T & string]
    : never;

/** More would only hang the page that goes through them all. */
const MOST_LEVELS = 1_000;

const MENDS: { readonly [T in keyof ServerMessages]?: (message: ServerMessages[T]) => void } = {
  autoPotion(view) {
    view.maxPct = Math.min(100, view.maxPct);
    if (view.drank !== "hp" && view.drank !== "mp") delete view.drank;
  },
  chat(line) {
    if (typeof line.frame !== "string") line.frame = "";
  },
  hiddenSpot(message) {
    message.spot ??= null;
  },
  season(view) {
    view.levels = Math.min(MOST_LEVELS, view.levels);
    view.level = Math.min(MOST_LEVELS, view.level);
  },
};

export function makeWhole<T extends keyof ServerMessages>(type: T, message: ServerMessages[T]): void {
  if (!isRecord(message)) return;
  dropNulls(message, MEANT_NULLS[type]);
  MENDS[type]?.(message);
}

const MAP_LISTS = [
  "zones",
  "spawns",
  "gates",
  "points",
  "npcs",
  "quests",
  "research",
  "maps",
  "bonuses",
  "upgrade",
  "enchantAdd",
  "recipes",
  "shop",
] as const satisfies readonly (keyof MapInfo)[];

export function makeMapWhole(map: MapInfo): MapInfo {
  dropNulls(map as unknown as Fields);
  for (const name of MAP_LISTS) map[name] ??= [];
  for (const id in map.items) map.items[id]!.levelReq ??= 1;
  return map;
}

function dropNulls(fields: Fields, meant?: readonly string[]): void {
  for (const name in fields) {
    const value = fields[name];
    if (isRecord(value)) dropNulls(value, meant);
    else if (value === null && !Array.isArray(fields) && !meant?.includes(name) && !RARITIES.includes(name)) {
      delete fields[name];
    }
  }
  if ("uid" in fields && "itemId" in fields) completeItem(fields as unknown as ItemInstance);
}

function completeItem(item: ItemInstance): void {
  item.qty ??= 1;
  item.bonuses ??= [];
  if (typeof item.expiresAt !== "number") delete item.expiresAt;
}

function isRecord(value: unknown): value is Fields {
  return typeof value === "object" && value !== null;
}
