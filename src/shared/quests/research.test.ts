import { expect, test } from "vitest";
import type { ResearchEntry, ResearchState } from "#shared/protocol/catalogue/research";
import type { ItemInstance } from "#shared/protocol/items";
import { researchHandInStatus, researchSkipStatus, researchTakeStatus } from "./research";

const entry = (id: string, skipGold: number): ResearchEntry => ({
  id,
  name: "",
  minLevel: 20,
  itemId: "fang",
  itemName: "",
  count: 10,
  successPercent: 60,
  monsters: [],
  cooldownHours: 12,
  skipGold,
  gold: 0,
  bonus: { id: "str", value: 1, name: "" },
});

const chain = [entry("first", 0), entry("second", 1000)];
const fang: ItemInstance = { uid: "f", itemId: "fang", qty: 1, plus: 0, rarity: null, bonuses: [] };
const ready: ResearchState = { done: ["first"], active: true, handed: 0, nextAt: 100 };

test.each([
  {
    rule: "the end of the chain comes first",
    state: { done: ["second", "first"] },
    answers: ["all_done", "all_done", "all_done"],
  },
  { rule: "a taken entry takes pieces", state: {}, answers: ["taken", null, "no_wait"] },
  { rule: "the wait can be paid", state: { nextAt: 101 }, answers: ["taken", "cooldown", null] },
  {
    rule: "only where it has a price",
    state: { done: [], nextAt: 101 },
    answers: ["taken", "cooldown", "not_allowed"],
  },
  { rule: "and with enough gold", state: { nextAt: 101 }, gold: 999, answers: ["taken", "cooldown", "gold"] },
  { rule: "an open entry must be taken first", state: { active: false }, answers: [null, "not_taken", "no_wait"] },
  { rule: "at its level", state: { active: false }, level: 19, answers: ["level", "level", "no_wait"] },
  { rule: "a piece must be there", state: {}, bag: [null], answers: ["taken", "no_item", "no_wait"] },
])("$rule", ({ state: change, level = 20, gold = 1000, bag = [fang], answers }) => {
  const state = { ...ready, ...change };
  expect([
    researchTakeStatus(chain, state, level),
    researchHandInStatus(chain, state, level, bag, 100),
    researchSkipStatus(chain, state, gold, 100),
  ]).toEqual(answers);
});
