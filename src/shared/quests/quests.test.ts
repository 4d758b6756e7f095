import { describe, expect, test } from "vitest";
import type { QuestDef, QuestProgress, QuestStep } from "#shared/protocol/catalogue/quests";
import type { ItemInstance } from "#shared/protocol/items";
import { effectiveQuestProgress, type QuestPlayer, questStatus, questTargetNpc } from "./quests";

const step = (change: Partial<QuestStep>): QuestStep => ({
  step: 1,
  title: "",
  text: "",
  label: "",
  objective: "kill",
  target: "wolf",
  count: 5,
  minLevel: 1,
  ...change,
});

const quest = (steps: QuestStep[], repeatHours?: number): QuestDef => ({
  id: "q",
  name: "",
  map: "ova",
  mapName: "",
  mapMinLevel: 1,
  giver: "",
  steps,
  repeatHours,
});

const stack = (itemId: string, qty: number): ItemInstance => ({
  uid: `${itemId}${qty}`,
  itemId,
  qty,
  plus: 0,
  rarity: null,
  bonuses: [],
});

function player(progress: Partial<QuestProgress> | null, change: Partial<QuestPlayer> = {}): QuestPlayer {
  const quests: QuestPlayer["quests"] = progress ? { q: { step: 1, active: false, count: 0, ...progress } } : {};
  return { quests, inventory: [], level: 10, equipped: {}, ...change };
}

describe("a repeatable quest", () => {
  const daily = quest([step({ minLevel: 20 })], 12);
  const doneAt = 1_000_000;
  const finished = player({ step: 2, count: 5, doneAt });
  const readyAt = doneAt + 43_200_000;

  test("rests until its hours are over", () => {
    expect(questStatus(daily, finished, readyAt - 1)).toEqual({ status: "cooldown", step: null, progress: 0, readyAt });
  });

  test("then starts over at its first step", () => {
    expect(questStatus(daily, finished, readyAt)).toMatchObject({ status: "locked", step: { step: 1 } });
    expect(effectiveQuestProgress(daily, finished, readyAt).count).toBe(0);
  });
});

test("a fresh start is never shared", () => {
  const story = quest([step({})]);
  effectiveQuestProgress(story, player(null), 0).count = 3;
  expect(effectiveQuestProgress(story, player(null), 0)).toEqual({ step: 1, active: false, count: 0 });
});

test("a finished story quest stays done", () => {
  expect(questStatus(quest([step({})]), player({ step: 2 }), 9e15).status).toBe("done");
});

const collect = { objective: "collect", target: "hide", count: 5 } as const;

test.each([
  {
    rule: "stacks are added up",
    step: collect,
    bag: [stack("hide", 1), null, stack("hide", 2)],
    answer: ["active", 3],
  },
  { rule: "no more than asked counts", step: collect, bag: [stack("hide", 7)], answer: ["ready", 5] },
  { rule: "the price must be there", step: { costGold: 500 }, count: 5, gold: 499, answer: ["active", 5] },
  { rule: "unknown gold blocks nothing", step: { costGold: 500 }, count: 5, answer: ["ready", 5] },
  { rule: "talking is done on arrival", step: { objective: "talk", count: 1 } as const, answer: ["ready", 1] },
  {
    rule: "an empty slot is not worn",
    step: { objective: "equip", target: "ring", count: 1 } as const,
    answer: ["active", 0],
  },
])("$rule", ({ step: change, bag = [], count = 0, gold, answer }) => {
  const view = player({ active: true, count }, { inventory: bag, gold, equipped: { ring: null } });
  const { status, progress } = questStatus(quest([step(change)]), view, 0);
  expect([status, progress]).toEqual(answer);
});

test("a talk step ends at whom it names", () => {
  expect(questTargetNpc(step({ objective: "talk", target: "stable", npc: "merchant" }))).toBe("stable");
  expect(questTargetNpc(step({ npc: "merchant" }))).toBe("merchant");
  expect(questTargetNpc(step({}))).toBe("quest");
});
