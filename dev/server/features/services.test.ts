import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { ClientMessages } from "#shared/protocol/messages";
import type { ActionResult } from "#shared/protocol/results";
import { UPGRADE } from "../content/smith";
import type { Player } from "../room/player";
import { raiseLevel } from "../simulation/experience";
import type { GameServer } from "../start-server";
import { newItem } from "../store/bag";
import type { Character } from "../store/character";
import { enter, startTestServer, type TestPlayer, until } from "../test-player";

let server: GameServer;
let player: TestPlayer;
let own: Player;
beforeAll(async () => {
  server = await startTestServer();
  player = await enter(server, "Usta");
  own = server.world.playerNamed("Usta")!;
});
afterAll(() => server.stop());
afterEach(() => {
  vi.restoreAllMocks();
});

type Place = "npc" | "merchant" | "crafter" | "scholar" | "stable" | "questNpc" | "storage";

interface Case<T extends keyof ClientMessages = keyof ClientMessages> {
  rule: string;
  at?: Place;
  /** Prepares the character, which has an empty bag, 10,000 gold and level 20. */
  given?: (character: Character) => void;
  ask: [type: T, payload: ClientMessages[T]];
  /** 0 succeeds at everything, 0.999 at nothing. */
  luck?: number;
  /** Refused and nothing changed when absent. */
  becomes?: (character: Character, result: ActionResult) => void;
}

function put(...items: (string | ReturnType<typeof newItem>)[]): Case["given"] {
  return ({ bag }) =>
    items.forEach((item, slot) => {
      bag[slot] = typeof item === "string" ? newItem(item, 10) : item;
    });
}

const gift = (itemId: string) => newItem(itemId, 10, { bound: true });
const weapon = { slot: "weapon" } as const;
const plain = { blessing: false, protection: false };
const weaponIs = (plus: number) => (character: Character) => {
  put("u_iron", "u_steel", "u_star", "blessing", "protection")!(character);
  character.equipped.weapon!.plus = plus;
};
const enchanted = (count: number) => newItem("sword_l10", 1, { bonuses: Array(count).fill({ id: "str", value: 1 }) });
const research = { done: [], active: true, handed: 4, nextAt: 0 };

const CASES: Case[] = [
  {
    rule: "the smith works only close by",
    at: "storage",
    given: weaponIs(0),
    ask: ["upgrade", { ...weapon, ...plain }],
  },
  { rule: "no upgrade without its material", at: "npc", ask: ["upgrade", { ...weapon, ...plain }] },
  {
    rule: "gifts are not spent unasked",
    at: "npc",
    given: put(gift("u_iron")),
    ask: ["upgrade", { ...weapon, ...plain }],
  },
  {
    rule: "agreed gifts make a gift",
    at: "npc",
    given: put(gift("u_iron")),
    ask: ["upgrade", { ...weapon, ...plain, acceptGift: true }],
    luck: 0,
    becomes: ({ equipped }) => expect(equipped.weapon).toMatchObject({ plus: 1, bound: true }),
  },
  {
    rule: "a blessing is spent and makes up for a little bad luck",
    at: "npc",
    given: weaponIs(7),
    ask: ["upgrade", { ...weapon, blessing: true, protection: false }],
    luck: (UPGRADE[7]!.chance + 1) / 100,
    becomes: ({ equipped, bag }) => expect([equipped.weapon!.plus, bag[3]!.qty]).toEqual([8, 9]),
  },
  {
    rule: "a blessing stays where nothing can fail",
    at: "npc",
    given: weaponIs(0),
    ask: ["upgrade", { ...weapon, blessing: true, protection: false }],
    becomes: ({ equipped, bag }) => expect([equipped.weapon!.plus, bag[3]!.qty]).toEqual([1, 10]),
  },
  {
    rule: "a failure from +7 on costs a level",
    at: "npc",
    given: weaponIs(7),
    ask: ["upgrade", { ...weapon, ...plain }],
    luck: 0.999,
    becomes: ({ equipped }, { success }) => expect([equipped.weapon!.plus, success]).toEqual([6, false]),
  },
  {
    rule: "protection keeps it and is spent",
    at: "npc",
    given: weaponIs(7),
    ask: ["upgrade", { ...weapon, blessing: false, protection: true }],
    luck: 0.999,
    becomes: ({ equipped, bag }) => expect([equipped.weapon!.plus, bag[4]!.qty]).toEqual([7, 9]),
  },
  { rule: "+9 is the end", at: "npc", given: weaponIs(9), ask: ["upgrade", { ...weapon, ...plain }] },
  {
    rule: "a mythical piece is not risked unasked",
    at: "npc",
    given: put("u_iron", newItem("sword_l90_m")),
    ask: ["upgrade", { invIndex: 1, ...plain }],
  },
  {
    rule: "a mythical piece ends with its last life",
    at: "npc",
    given: put("u_iron", newItem("sword_l90_m", 1, { fails: 9 })),
    ask: ["upgrade", { invIndex: 1, ...plain, mitikConfirm: true }],
    luck: 0.999,
    becomes: ({ bag }) => expect(bag[1]).toBeNull(),
  },
  {
    rule: "five enchantments are the most",
    given: put("enchant_add", enchanted(5)),
    ask: ["enchantAdd", { target: { invIndex: 1 } }],
  },
  {
    rule: "a new enchantment is another one",
    given: put("enchant_add", enchanted(1)),
    ask: ["enchantAdd", { target: { invIndex: 1 } }],
    luck: 0,
    becomes: ({ bag }) => expect(new Set(bag[1]!.bonuses.map(({ id }) => id)).size).toBe(2),
  },
  {
    rule: "enchantments do not move between kinds",
    given: put("transfer", enchanted(3)),
    ask: ["transfer", { source: { invIndex: 1 }, target: { slot: "armor" } }],
  },
  {
    rule: "enchantments do not climb too high",
    given: put("transfer", enchanted(3), newItem("sword_l30")),
    ask: ["transfer", { source: { invIndex: 1 }, target: { invIndex: 2 } }],
  },
  {
    rule: "a stone that fails breaks in the socket",
    at: "npc",
    given: put(newItem("rs_atak_1")),
    ask: ["socketAdd", { target: weapon, stoneUid: "?" }],
    luck: 0.999,
    becomes: ({ equipped, bag }) => expect([equipped.weapon!.sockets, bag[0]]).toEqual([["broken"], null]),
  },
  {
    rule: "stones combine in pairs",
    at: "npc",
    given: put(newItem("rs_atak_1")),
    ask: ["stoneCombine", { itemId: "rs_atak_1" }],
  },
  {
    rule: "two stones become a better one",
    at: "npc",
    given: put(newItem("rs_atak_1", 2)),
    ask: ["stoneCombine", { itemId: "rs_atak_1" }],
    luck: 0,
    becomes: ({ bag, gold }) => expect([bag[0]!.itemId, bag[0]!.qty, gold]).toEqual(["rs_atak_2", 1, 9_600]),
  },
  {
    rule: "no stone breaks while there is no room for a better one",
    at: "npc",
    given(character) {
      character.bag.fill(newItem("sword_l1"));
      put("rs_atak_1")!(character);
    },
    ask: ["stoneCombine", { itemId: "rs_atak_1" }],
    luck: 0.999,
  },
  {
    rule: "two stones that do not combine cost one",
    at: "npc",
    given: put(newItem("rs_atak_1", 2)),
    ask: ["stoneCombine", { itemId: "rs_atak_1" }],
    luck: 0.999,
    becomes: ({ bag, gold }) => expect([bag[0]!.itemId, bag[0]!.qty, gold]).toEqual(["rs_atak_1", 1, 9_600]),
  },
  { rule: "the merchant sells only his goods", at: "merchant", ask: ["shopBuy", { itemId: "sword_l90_m", qty: 1 }] },
  { rule: "the merchant gives no credit", at: "merchant", ask: ["shopBuy", { itemId: "hp_x", qty: 99 }] },
  {
    rule: "a purchase needs room",
    at: "merchant",
    given: ({ bag }) => bag.fill(newItem("sword_l1")),
    ask: ["shopBuy", { itemId: "hp_s", qty: 1 }],
  },
  { rule: "gifts are not sold", at: "merchant", given: put(gift("wolf_pelt")), ask: ["shopSell", { invIndex: 0 }] },
  {
    rule: "part of a stack is sold",
    at: "merchant",
    given: put("iron_ore"),
    ask: ["shopSell", { invIndex: 0, qty: 4 }],
    becomes: ({ bag, gold }) => expect([bag[0]!.qty, gold]).toEqual([6, 10_008]),
  },
  {
    rule: "no more is paid than is there",
    at: "merchant",
    given: put("iron_ore"),
    ask: ["shopSell", { invIndex: 0, qty: 1_000 }],
    becomes: ({ bag, gold }) => expect([bag[0], gold]).toEqual([null, 10_020]),
  },
  {
    rule: "a boss's recipe is not made in town",
    at: "crafter",
    given: put("frost_core"),
    ask: ["craft", { recipeId: "frost_staff" }],
  },
  {
    rule: "materials become goods",
    at: "crafter",
    given: put("iron_ore"),
    ask: ["craft", { recipeId: "u_iron" }],
    luck: 0,
    becomes: ({ bag }) => expect(bag.slice(0, 2).map((item) => item!.qty)).toEqual([6, 1]),
  },
  {
    rule: "unknown recipes stay unknown",
    given: put("iron_ore"),
    ask: ["fieldCraft", { recipeId: "u_iron", count: 1 }],
  },
  {
    rule: "a potion that would give nothing stays",
    given(character) {
      put("hp_s")!(character);
      own.state.hp = own.state.maxHp;
    },
    ask: ["usePotion", { itemId: "hp_s" }],
  },
  { rule: "research is taken before it is fed", at: "scholar", given: put("scored_fang"), ask: ["researchHandIn", {}] },
  {
    rule: "the last piece ends a research for good",
    at: "scholar",
    given: (character) => {
      put("scored_fang")!(character);
      character.research = structuredClone(research);
    },
    ask: ["researchHandIn", {}],
    luck: 0,
    becomes: (character) => {
      expect(character.research).toMatchObject({ done: ["diller"], active: false });
      expect(character.permanent).toEqual([{ id: "max_hp", value: 80 }]);
    },
  },
  {
    rule: "the scholar takes his time",
    at: "scholar",
    given: (character) => {
      put("scored_fang")!(character);
      character.research = { ...research, nextAt: Date.now() + 60_000 };
    },
    ask: ["researchHandIn", {}],
  },
  { rule: "only an owned horse is dyed", at: "stable", ask: ["mountCoat", { coat: "black" }] },
  {
    rule: "points come before attributes",
    given: (character) => {
      character.statPoints = 0;
    },
    ask: ["allocStat", { attr: "str" }],
  },
  { rule: "skills of other classes stay theirs", ask: ["allocSkill", { skillId: "mage_fire" }] },
  {
    rule: "a reset returns all but the first skill",
    given: (character) => {
      character.skills = { warrior_cleave: 4, warrior_slam: 2 };
      character.skillPoints = 0;
    },
    ask: ["skillReset", {}],
    becomes: ({ skills, skillPoints, gold }) =>
      expect([skills, skillPoints, gold]).toEqual([{ warrior_cleave: 1 }, 5, 8_000]),
  },
  {
    rule: "mastery follows the last level",
    given: put("book_warrior"),
    ask: ["skillTrain", { skillId: "warrior_cleave" }],
  },
  {
    rule: "training spends its book and needs a rest",
    given: (character) => {
      put("book_warrior")!(character);
      character.skills.warrior_cleave = 20;
    },
    ask: ["skillTrain", { skillId: "warrior_cleave" }],
    luck: 0,
    becomes: ({ ranks, readAt, bag }) => {
      expect([ranks.warrior_cleave, bag[0]!.qty]).toEqual([1, 9]);
      expect(readAt.warrior_cleave).toBeGreaterThan(Date.now());
    },
  },
  { rule: "nobody summons another's pet", ask: ["petSummon", { uid: "x" }] },
];

test.each(CASES)("$rule", async ({ at = "questNpc", given, ask: [type, payload], luck, becomes }) => {
  const { character } = own;
  reset(character);
  given?.(character);
  Object.assign(own.state, own.room.info[at as keyof MapInfo]);
  if (luck !== undefined) vi.spyOn(Math, "random").mockReturnValue(luck);
  const before = JSON.stringify(character, withoutAccount);
  const request = "stoneUid" in payload ? { ...payload, stoneUid: character.bag[0]!.uid } : payload;
  const result = await player.ask(type, request as never);
  expect(result.ok, result.message).toBe(becomes !== undefined);
  if (becomes) becomes(character, result);
  else {
    expect(result.message).toBeTruthy();
    expect(JSON.stringify(character, withoutAccount)).toBe(before);
  }
});

function reset(character: Character): void {
  character.bag.fill(null);
  character.gold = 10_000;
  character.equipped.weapon = newItem("sword_l1");
  character.skills = { warrior_cleave: 1 };
  character.ranks = {};
  character.readAt = {};
  character.permanent = [];
  character.research = { done: [], active: false, handed: 0, nextAt: 0 };
  raiseLevel(character, 20);
}

const withoutAccount = (key: string, value: unknown) => (key === "account" ? undefined : value);

test("a transfer is taken back once, and not after other work on the pieces", async () => {
  const { character } = own;
  reset(character);
  put("transfer", enchanted(3), newItem("sword_l10"), "enchant_change")!(character);
  const request = { source: { invIndex: 1 }, target: { invIndex: 2 } };
  await player.ask("transfer", request);
  expect(character.bag.slice(1, 3).map((item) => item!.bonuses.length)).toEqual([0, 3]);
  expect((await player.ask("transferUndo", {})).ok).toBe(true);
  expect(character.bag.slice(1, 3).map((item) => item!.bonuses.length)).toEqual([3, 0]);
  expect((await player.ask("transferUndo", {})).ok).toBe(false);
  await player.ask("transfer", request);
  await player.ask("enchantChange", { target: { invIndex: 2 } });
  expect((await player.ask("transferUndo", {})).ok).toBe(false);
});

test("recipes are made in the field one by one, until the player walks", async () => {
  const { character } = own;
  reset(character);
  put("iron_ore")!(character);
  character.recipes = ["u_iron"];
  vi.spyOn(Math, "random").mockReturnValue(0);
  const answer = player.ask("fieldCraft", { recipeId: "u_iron", count: 2 });
  await until(() => character.bag[1]?.qty === 1);
  player.send("move", { dx: 1, dz: 0, facing: 0 });
  expect(await answer).toMatchObject({ ok: true, success: true });
  expect(character.bag.slice(0, 2).map((item) => item!.qty)).toEqual([6, 1]);
  player.send("move", { dx: 0, dz: 0, facing: 0 });
});

test("a called pet counts in the numbers that the player reads, as in every fight", async () => {
  const { character } = own;
  character.pets.list = [{ uid: "p1", species: "tilki", name: "Tilki", level: 30, xp: 0, gear: {}, bound: false }];
  const alone = own.stats;
  await player.ask("petSummon", { uid: "p1" });
  const { stats } = player.last("self")!;
  expect(stats.maxHp).toBeGreaterThan(alone.maxHp);
  expect(stats.attack).toBeGreaterThan(alone.attack);
  expect(Math.round(stats.maxHp)).toBe(own.state.maxHp);
});
