import { expect, test } from "vitest";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { QuestDef, QuestStep } from "#shared/protocol/catalogue/quests";
import type { SelfView } from "#shared/protocol/self-view";
import { NO_DESTINATION_TEXT, questTarget } from "./quest-target";

const MAP = {
  id: "ova",
  teleporter: { x: 1, z: 1 },
  merchant: { x: 2, z: 2 },
  monsters: {
    wolf: { name: "Kurt", kind: "normal" },
    bear: { name: "Ayı", kind: "normal" },
    stone: { name: "Metin", kind: "stone" },
  },
  spawns: [
    { monsterId: "stone", x: 3, z: 0 },
    { monsterId: "wolf", x: 90, z: 0 },
    { monsterId: "bear", x: 40, z: 0 },
    { monsterId: "wolf", x: -60, z: 0 },
  ],
} as unknown as MapInfo;

const quest = (step: Partial<QuestStep>, about: Partial<QuestDef> = {}) =>
  ({
    id: "q",
    map: "ova",
    mapName: "Kızılyaprak",
    giver: "Bekçi",
    steps: [{ step: 1, label: "İş", objective: "kill", target: "wolf", count: 5, minLevel: 1, ...step }],
    ...about,
  }) as QuestDef;

const self = (count: number, active = true) =>
  ({
    level: 9,
    gold: 0,
    inventory: [],
    equipped: {},
    quests: { q: { step: 1, active, count } },
  }) as unknown as SelfView;

test.each([
  { way: "to the nearest pack", quest: quest({}), goal: { kind: "ground", x: -60, z: 0, label: "Kurt" } },
  { way: "to any beast, never a stone", quest: quest({ target: "*" }), goal: { x: 40, label: "Ayı" } },
  {
    way: "to those who carry what is wanted",
    quest: quest({ objective: "collect", target: "claw", sources: ["bear"] }),
    goal: { x: 40 },
  },
  {
    way: "back, when it is done",
    count: 5,
    quest: quest({ npc: "merchant" }),
    goal: { kind: "npc", x: 2, label: "Satıcı" },
  },
  { way: "out of this map", quest: quest({}, { map: "sonbahar" }), goal: { x: 1, label: "Kızılyaprak: Işınlayıcı" } },
])("the way leads $way", ({ quest: chain, goal, count = 0 }) => {
  expect(questTarget(chain, self(count), MAP, { x: 0, z: 0 })).toMatchObject(goal);
});

test("in a dungeon nobody is led to a teleporter, who doesn't stand there", () => {
  const dungeon = { ...MAP, id: "mahzen", dungeon: {} } as MapInfo;
  expect(questTarget(quest({}), self(0), dungeon, { x: 0, z: 0 })).toBe(NO_DESTINATION_TEXT);
});

test.each([
  { why: "levels are gained anywhere", quest: quest({ objective: "level", count: 20 }), view: self(0) },
  { why: "nobody took the quest yet", quest: quest({}), view: self(0, false) },
  { why: "its keeper does not live here", quest: quest({ objective: "talk", target: "stable" }), view: self(0) },
])("no way: $why", ({ quest: chain, view }) => {
  expect(questTarget(chain, view, MAP, { x: 0, z: 0 })).toBe(NO_DESTINATION_TEXT);
});
