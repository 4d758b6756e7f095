import { expect, test } from "vitest";
import type { MapInfo } from "./catalogue/map-info";
import type { ServerMessages } from "./messages";
import { makeMapWhole, makeWhole } from "./whole-messages";

const sword = { uid: "s", itemId: "sword", plus: 3, rarity: null };
const wholeSword = { ...sword, qty: 1, bonuses: [] };

test.each<{ rule: string; type: keyof ServerMessages; sent: object; heard: object }>([
  {
    rule: "items are whole wherever they lie, and an empty place of the bag stays empty",
    type: "self",
    sent: { inventory: [{ ...sword, expiresAt: null, bonuses: null }, null], equipped: { weapon: sword }, power: null },
    heard: { inventory: [wholeSword, null], equipped: { weapon: wholeSword } },
  },
  {
    rule: "null counts as absent where it says nothing",
    type: "inspect",
    sent: { name: "Ayla", costumes: null, duel: null },
    heard: { name: "Ayla" },
  },
  {
    rule: "null stays where it says something, here also for a hidden power",
    type: "rankings",
    sent: { me: null, power: [{ power: null, guild: "" }], updatedAt: null },
    heard: { me: null, power: [{ power: null, guild: "" }] },
  },
  { rule: "a place that is not sent is none", type: "hiddenSpot", sent: { now: 5 }, heard: { now: 5, spot: null } },
  {
    rule: "a number from outside makes no endless list",
    type: "season",
    sent: { levels: 1e9, level: 1e9 },
    heard: { levels: 1_000, level: 1_000 },
  },
  {
    rule: "a potion of a new kind is not shown",
    type: "autoPotion",
    sent: { settings: { hpItem: null, mpItem: "mp_s" }, maxPct: 1e9, drank: "rage" },
    heard: { settings: { hpItem: null, mpItem: "mp_s" }, maxPct: 100 },
  },
])("$rule", ({ type, sent, heard }) => {
  const message = structuredClone(sent) as ServerMessages[typeof type];
  makeWhole(type, message);
  expect(message).toEqual(heard);
});

test("a map may leave out lists and the level that an item asks for", () => {
  const map = makeMapWhole({ items: { bow: { name: "Yay" } }, premiumShop: null, zones: null } as unknown as MapInfo);
  expect(map).toMatchObject({ items: { bow: { name: "Yay", levelReq: 1 } }, zones: [], recipes: [] });
  expect(map).not.toHaveProperty("premiumShop");
});
