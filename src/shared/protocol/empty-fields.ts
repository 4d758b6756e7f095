/**
 * Values for fields that the server leaves out when they are empty. The types demand one for every list, table and
 * nullable field that isn't optional, however deep it lies, so a new one doesn't compile until it stands here. Texts
 * and numbers stand here only where code relies on them. In a path, `*` stands for every entry.
 */

import type { MapInfo } from "./catalogue/map-info";
import type { HttpPosts } from "./http";
import type { ItemInstance } from "./items";
import type { ServerMessages } from "./messages";
import type { EmptyPayload } from "./words";

type Plain = string | number | boolean | null | undefined;

/** Path and empty value of each field that isn't optional. Items are left out: `EMPTY_IN_ITEM` serves all of them. */
type Empty<T, Path extends string = ""> = T extends Plain | ItemInstance
  ? never
  : T extends readonly (infer Entry)[]
    ? Empty<Entry, `${Path}*.`>
    : string extends keyof T
      ? Empty<T[keyof T], `${Path}*.`>
      : { [K in keyof T & string]-?: Own<`${Path}${K}`, T[K]> | Empty<T[K], `${Path}${K}.`> }[keyof T & string];
type Own<Path, Value> = undefined extends Value
  ? never
  : null extends Value
    ? [Path, null]
    : [] extends Value
      ? [Path, readonly []]
      : EmptyPayload extends Value
        ? [Path, EmptyPayload]
        : Value extends string | number
          ? [Path, Value]
          : never;
type EmptyFields<T> =
  Empty<T> extends infer Field extends [string, unknown]
    ? { readonly [F in Field as F[1] extends string | number ? never : F[0]]: F[1] } & {
        readonly [F in Field as F[1] extends string | number ? F[0] : never]?: F[1];
      }
    : never;
type EmptyFieldsOfEach<All> = {
  readonly [K in keyof All as EmptyPayload extends EmptyFields<All[K]> ? never : K]: EmptyFields<All[K]>;
} & { readonly [K in keyof All]?: EmptyFields<All[K]> };

/** `Omit` keeps the types above from leaving it out as an item. */
export const EMPTY_IN_ITEM: EmptyFields<Omit<ItemInstance, "uid">> = { qty: 1, rarity: null, bonuses: [] };

export const EMPTY_IN_MESSAGES: EmptyFieldsOfEach<ServerMessages> = {
  self: {
    inventory: [],
    equipped: {},
    costumes: {},
    skills: {},
    quests: {},
    "stats.bonus": {},
    "vip.nextPoints": null,
    "bag.prices": [],
    "pets.active": null,
    "pets.list": [],
    "pets.list.*.gear": {},
    "research.done": [],
  },
  result: { "items.*.rarity": null, "items.*.rareTier": null },
  spell: { targets: [] },
  bossCast: { shapes: [] },
  autoPotion: { "settings.hpItem": null, "settings.mpItem": null },
  autoHunt: { "settings.skillsOff": [], hoursTable: [] },
  veins: { list: [] },
  hiddenSpot: { spot: null },
  channels: { list: [] },
  farPlayers: { p: [] },
  bosses: { list: [] },
  events: { active: [] },
  arenaEvents: { events: [] },
  arena: { top: [], "result.top": [], "result.items": [] },
  market: { rows: [] },
  marketMine: { listings: [], box: [] },
  storage: { items: [], nextPagePrice: null },
  trade: { view: null, "view.mine.items": [], "view.theirs.items": [] },
  duel: { view: null },
  calendar: { streakRewards: [], "streakRewards.*.rewards": [], boxes: [], vipExtra: [] },
  rest: { view: null },
  season: { rewards: [], claimed: [], tasks: [] },
  achievements: { title: "", list: [], "list.*.itemId": "", "list.*.title": "" },
  daily: { tasks: [], "tasks.*.itemId": "", weekly: null, "weekly.itemId": "" },
  leaderboards: { boards: [], "boards.*.rows": [], "boards.*.me": null },
  chat: { "links.*.rarity": null, "links.*.bonuses": [] },
  inspect: { items: [] },
  social: { friends: [], blocked: [], requests: [] },
  party: { members: [] },
  guild: {
    invites: [],
    view: null,
    "view.nextXp": null,
    "view.dailyLeft": null,
    "view.members": [],
    "view.applications": [],
    "view.bank": [],
    "view.quests": [],
    "view.log": [],
  },
  guildWar: { war: null, incoming: [], outgoing: null, history: [] },
  guildWarLive: { feed: [], result: null, "result.winner": null, "result.top": [], "result.lines": [] },
  rankings: {
    power: [],
    "power.*.power": null,
    guilds: [],
    me: null,
    "me.power": null,
    myGuild: null,
    firstLook: null,
  },
  mail: { mails: [], "mails.*.items": [] },
  hints: { seen: [] },
};

export const EMPTY_IN_MAP: EmptyFields<MapInfo> = {
  zones: [],
  spawns: [],
  gates: [],
  points: [],
  "dungeon.monsters": [],
  npcs: [],
  "systems.stones": {},
  "systems.stones.*.slots": [],
  "systems.usables": {},
  "systems.usables.*.group": "",
  "systems.ranks": [],
  "systems.extraDrops": [],
  "systems.veins": [],
  "classes.warrior": {},
  "classes.assassin": {},
  "classes.mage": {},
  skills: {},
  "skills.*.effects": [],
  "skills.*.mpCost": 0,
  monsters: {},
  "monsters.*.model": "",
  quests: [],
  "quests.*.steps": [],
  research: [],
  "research.*.monsters": [],
  maps: [],
  items: {},
  "items.*.levelReq": 1,
  "items.*.price": 0,
  "items.*.chest.bossName": "",
  "items.*.chest.mapName": "",
  "items.*.chest.drops": [],
  "items.*.chest.dropRarity": {},
  "items.*.chest.rare": [],
  "items.*.chest.odds": {},
  bonuses: [],
  specialBonuses: {},
  upgrade: [],
  enchantAdd: [],
  recipes: [],
  "recipes.*.materials": [],
  shop: [],
  "wheel.prizes": [],
  "pets.species": {},
  "pets.levels": [],
  "pets.items": {},
  cosmeticTitles: {},
};

type Answers = { [P in keyof HttpPosts]: HttpPosts[P]["answer"] };
export const EMPTY_IN_ANSWERS: EmptyFieldsOfEach<Answers> = {
  "/api/characters": { characters: [], channels: {} },
  "/api/account/devices": { devices: [] },
};
