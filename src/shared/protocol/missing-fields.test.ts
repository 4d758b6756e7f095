import { expect, test } from "vitest";
import type { MapInfo } from "./catalogue/map-info";
import type { ServerMessages } from "./messages";
import { fillMissingFields, fillMissingMapFields } from "./missing-fields";

const sword = { uid: "s", itemId: "sword", plus: 3, rarity: null };
const wholeSword = { ...sword, qty: 1, bonuses: [] };

test.each<{ rule: string; type: keyof ServerMessages; sent: object; heard: object }>([
  {
    rule: "items are whole wherever they lie, and an empty place of the bag stays empty",
    type: "storage",
    sent: { items: [{ slot: 1, item: { ...sword, expiresAt: null, bonuses: null } }, null], nextPagePrice: 5 },
    heard: { items: [{ slot: 1, item: wholeSword }, null], nextPagePrice: 5 },
  },
  {
    rule: "null counts as absent where it says nothing",
    type: "inspect",
    sent: { name: "Ayla", costumes: null, duel: null, items: null },
    heard: { name: "Ayla", items: [] },
  },
  {
    rule: "null stays where it says something, here also for a hidden power",
    type: "rankings",
    sent: { me: null, power: [{ power: null, guild: "" }], guilds: [], myGuild: null, updatedAt: null },
    heard: { me: null, power: [{ power: null, guild: "" }], guilds: [], myGuild: null, firstLook: null },
  },
  {
    rule: "what is empty may be left out, however deep it lies",
    type: "leaderboards",
    sent: { boards: [{ id: "level" }, { id: "guildWar", rows: [{ rank: 1 }], me: { rank: 1 } }] },
    heard: {
      boards: [
        { id: "level", rows: [], me: null },
        { id: "guildWar", rows: [{ rank: 1 }], me: { rank: 1 } },
      ],
    },
  },
  { rule: "nothing is made up for what isn't there", type: "guild", sent: {}, heard: { view: null, invites: [] } },
  {
    rule: "a number from outside makes no endless list",
    type: "season",
    sent: { levels: 1e9, level: 1e9 },
    heard: { levels: 1_000, level: 1_000, rewards: [], claimed: [], tasks: [] },
  },
  {
    rule: "a potion of a new kind is not shown",
    type: "autoPotion",
    sent: { settings: { mpItem: "mp_s" }, maxPct: 1e9, drank: "rage" },
    heard: { settings: { hpItem: null, mpItem: "mp_s" }, maxPct: 100 },
  },
])("$rule", ({ type, sent, heard }) => {
  const message = structuredClone(sent) as ServerMessages[typeof type];
  fillMissingFields(type, message);
  expect(message).toEqual(heard);
});

test("a map may leave out whatever is empty", () => {
  const map = fillMissingMapFields({
    items: { bow: { name: "Yay" } },
    skills: { slam: { name: "Gürz" } },
    quests: [{ id: "q" }],
    premiumShop: null,
    zones: null,
  } as unknown as MapInfo);
  expect(map).toMatchObject({
    items: { bow: { name: "Yay", levelReq: 1, price: 0 } },
    skills: { slam: { name: "Gürz", effects: [], mpCost: 0 } },
    quests: [{ id: "q", steps: [] }],
    zones: [],
    recipes: [],
  });
  for (const absent of ["premiumShop", "pets", "wheel"]) expect(map).not.toHaveProperty(absent);
});
