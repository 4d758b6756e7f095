import { expect, test } from "vitest";
import type { ResearchEntry, ResearchState } from "#shared/protocol/catalogue/research";
import type { SelfView } from "#shared/protocol/self-view";
import { researchRows } from "./research-model";

const entry = (id: string, change: Partial<ResearchEntry> = {}): ResearchEntry => ({
  id,
  name: id,
  minLevel: 10,
  itemId: "fang",
  itemName: "Diş",
  count: 4,
  successPercent: 60,
  monsters: ["Kurt", "Çakal"],
  cooldownHours: 1.5,
  skipGold: 500,
  gold: 0,
  bonus: { id: "max_hp", name: "Can", value: 50 },
  ...change,
});
const CHAIN = [entry("first"), entry("second")];
const NOW = 1_000_000;
const FANG = { itemId: "fang", qty: 2 };

function rows(state: Partial<ResearchState>, view: object = {}, chain = CHAIN) {
  const research = { done: [], active: false, handed: 0, nextAt: 0, ...state };
  return researchRows(
    chain,
    { level: 20, gold: 900, inventory: [FANG], research, ...view } as unknown as SelfView,
    NOW,
  );
}

test.each([
  { rule: "only the next entry is open", state: {}, view: {}, states: ["open", "later"] },
  { rule: "a low level locks it", state: {}, view: { level: 9 }, states: ["locked", "later"] },
  { rule: "the second follows the first", state: { done: ["first"] }, view: {}, states: ["done", "open"] },
  { rule: "everything is done", state: { done: ["first", "second"] }, view: {}, states: ["done", "done"] },
])("$rule", ({ state, view, states }) => {
  expect(rows(state, view).map((row) => row.state)).toEqual(states);
});

test.each([
  { rule: "not taken", state: {}, view: {}, buttons: ["Araştırmayı Al"] },
  { rule: "a piece is there", state: { active: true }, view: {}, buttons: ["Teslim Et"] },
  { rule: "no piece", state: { active: true }, view: { inventory: [] }, buttons: ["(Diş yok)"] },
  {
    rule: "he still studies the last one",
    state: { active: true, nextAt: NOW + 90 * 60_000 },
    view: {},
    buttons: ["(1 sa 30 dk sonra)", "Beklemeyi Geç · 500 altın"],
  },
  {
    rule: "too poor to hurry him",
    state: { active: true, nextAt: NOW + 60_000 },
    view: { gold: 499 },
    buttons: ["(1 dk sonra)", "(Altın yetmiyor)"],
  },
])("buttons when $rule", ({ state, view, buttons }) => {
  const texts = rows(state, view)[0]!.buttons.map(({ label, disabled }) => (disabled ? `(${disabled})` : label));
  expect(texts).toEqual(buttons);
});

test("a wait that can't be skipped has no price, and nothing is divided by zero", () => {
  const [row] = rows({ active: true, nextAt: NOW + 1 }, {}, [
    entry("odd", { skipGold: 0, count: 0, cooldownHours: 0.5 }),
  ]);
  expect(row!.buttons).toHaveLength(1);
  expect(row!.progress).toBe(0);
  expect(row!.lines[2]).toBe("İki parça arası bekleme: 30 dk.");
});
