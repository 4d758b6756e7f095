// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { RecipeDef } from "#shared/protocol/catalogue/recipes";
import type { SelfView } from "#shared/protocol/self-view";
import { holdPress } from "#testing/hold-press";
import { maxCraftCount } from "./craft-model";
import { CraftingWindow } from "./crafting-window";
import { RecipeWindow } from "./recipe-window";

const recipe = (id: string, change: Partial<RecipeDef> = {}): RecipeDef => ({
  id,
  group: "Zırh",
  resultItem: id,
  resultQty: 1,
  materials: [{ itemId: "ore", qty: 3 }],
  gold: 100,
  chance: 80,
  levelReq: 5,
  ...change,
});
const RECIPES = [
  recipe("armor"),
  recipe("ring", { group: "Süs" }),
  recipe("charm", { group: "Süs" }),
  recipe("crown", { bossOnly: true }),
];
const MAP = { items: {}, recipes: RECIPES, premiumShop: [{ itemId: "ring" }] } as unknown as MapInfo;
const view = (change: object = {}) =>
  ({ level: 9, gold: 450, inventory: [{ itemId: "ore", qty: 10 }, null], ...change }) as unknown as SelfView;

const rows = () => [...document.querySelectorAll<HTMLElement>(".craft-row")].map((row) => row.dataset.recipe);
const button = () => document.querySelector<HTMLButtonElement>(".craft-btn")!;

beforeEach(() => document.body.replaceChildren());

test("what the shop sells takes its group to the looks; scrolls of bosses stay out", () => {
  const window = new CraftingWindow(document.body, MAP, vi.fn());
  window.setSelf(view());
  window.open();
  expect(rows()).toEqual(["armor"]);
  document.querySelector<HTMLElement>('[data-tab="gorunum"]')!.click();
  expect(rows()).toEqual(["ring", "charm"]);
});

test.each([
  { change: { level: 4, gold: 0 }, text: "Seviyen yetersiz" },
  { change: { inventory: [null], gold: 0 }, text: "Yeterli malzemen yok" },
  { change: { gold: 99 }, text: "Yeterli altının yok" },
  { change: { inventory: [{ itemId: "ore", qty: 10 }] }, text: "Envanterin dolu" },
  { change: {}, text: "Üret" },
])("the button says $text", ({ change, text }) => {
  const window = new CraftingWindow(document.body, MAP, vi.fn());
  window.setSelf(view(change));
  window.open();
  expect([button().textContent, button().disabled]).toEqual([text, text !== "Üret"]);
});

test("a declined question gives the button back, a double click asks once", async () => {
  let answer = (): void => {};
  const craft = vi.fn(() => new Promise<void>((resolve) => (answer = resolve)));
  const window = new CraftingWindow(document.body, MAP, craft);
  window.setSelf(view());
  window.open();
  button().click();
  button().click();
  expect(craft).toHaveBeenCalledExactlyOnceWith("armor");
  answer();
  await vi.waitFor(() => expect(button().disabled).toBe(false));
});

test.each([
  { rule: "materials", change: { gold: 1e6 }, limit: 10, count: 3 },
  { rule: "gold", change: { gold: 250 }, limit: 10, count: 2 },
  { rule: "the limit of the map", change: { inventory: [{ itemId: "ore", qty: 99 }], gold: 1e6 }, limit: 5, count: 5 },
  { rule: "never less than one", change: { inventory: [] }, limit: 10, count: 1 },
])("$rule decide how many can be made", ({ change, limit, count }) => {
  expect(maxCraftCount(RECIPES[0]!, view(change), limit)).toBe(count);
});

test("known recipes are made several at once; a count that became too high falls back", async () => {
  const craft = vi.fn();
  const window = new RecipeWindow(document.body, MAP, craft);
  window.setSelf(view({ sys: { recipes: ["crown"] } }));
  window.toggle();
  expect(rows()).toEqual(["crown"]);
  const more = () => document.querySelectorAll<HTMLButtonElement>(".recipe-step")[1]!;
  const letGo = holdPress(document.querySelector(".recipes-win")!);
  for (let tap = 0; tap < 5; tap++) more().click(); // faster than the window is drawn
  letGo();
  await vi.waitFor(() => expect(document.querySelector(".recipe-num")?.textContent).toBe("3"));
  expect(more().disabled).toBe(true);
  window.setSelf(view({ sys: { recipes: ["crown"] }, gold: 200 }));
  button().click();
  expect(craft).toHaveBeenCalledExactlyOnceWith("crown", 2);
});

test("impatient clicks while things are being made begin no second lot", () => {
  const craft = vi.fn();
  const window = new RecipeWindow(document.body, MAP, craft);
  window.setSelf(view({ sys: { recipes: ["armor"] } }));
  window.open();
  button().click();
  window.setBusy(true);
  window.setBusy(false);
  button().click();
  expect(craft).toHaveBeenCalledOnce();
});
