// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { SelfView } from "#shared/protocol/self-view";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { clampMerchantQty, fitsMerchantLevel } from "./merchant-rows";
import { MerchantWindow } from "./merchant-window";

const MAP = {
  items: {
    potion: { name: "İksir", slot: "material", cls: "any", levelReq: 1, price: 10, stackable: true },
    sword: { name: "Kılıç", slot: "weapon", cls: "warrior", levelReq: 5, price: 100 },
    staff: { name: "Asa", slot: "weapon", cls: "mage", levelReq: 5, price: 100 },
  },
  shop: ["potion", "gone", "sword", "staff"],
  shopPrices: { potion: 20 },
  rules: { sellDivisor: 5 },
} as unknown as MapInfo;

const handlers = { buy: vi.fn(), sell: vi.fn(), sellJunk: vi.fn() };
const row = (itemId: string) => document.querySelector<HTMLElement>(`[data-item="${itemId}"]`)!;
const buy = (itemId: string) => row(itemId).querySelector<HTMLButtonElement>(".shop-buy")!;

let window: MerchantWindow;
const render = (gold: number, busy = false) =>
  window.render({ view: { gold, cls: "warrior", level: 8 } as SelfView, busy });

beforeEach(() => {
  vi.clearAllMocks();
  document.body.replaceChildren();
  window = new MerchantWindow(document.body, MAP, { attach: vi.fn() } as unknown as ItemTooltip, handlers);
  window.show(true);
  render(60);
});

test.each([
  ["0", 1],
  ["-4", 1],
  ["beş", 1],
  ["", 1],
  ["250", 99],
  ["2.7", 2],
  ["1e400", 1],
])("%j buys %i", (text, qty) => {
  expect(clampMerchantQty(text)).toBe(qty);
});

test("gear stands there for the buyer's class and levels", () => {
  const fits = (levelReq: number) => fitsMerchantLevel({ cls: "any", levelReq }, { cls: "mage", level: 30 });
  expect([10, 11, 40, 41].map(fits)).toEqual([false, true, true, false]);
  expect([row("sword").hidden, row("staff").hidden, row("potion").hidden]).toEqual([false, true, false]);
});

test("nobody buys more than the purse holds, or anything while a result is revealed", () => {
  const field = row("potion").querySelector("input")!;
  const type = (text: string) => {
    field.value = text;
    field.dispatchEvent(new Event("input"));
  };
  type("4");
  expect([buy("potion").disabled, buy("sword").disabled]).toEqual([true, true]);
  type("3");
  buy("potion").click();
  expect(handlers.buy).toHaveBeenCalledExactlyOnceWith("potion", 3);
  render(60, true);
  expect(buy("potion").disabled).toBe(true);
});

test("single potions are bought by every press, but neither two swords nor two lots by a double click", () => {
  render(500);
  const doubleClick = (itemId: string) => {
    for (const detail of [1, 2]) buy(itemId).dispatchEvent(new MouseEvent("click", { detail }));
  };
  doubleClick("potion");
  doubleClick("sword");
  row("potion").querySelector("input")!.value = "3";
  doubleClick("potion");
  expect(handlers.buy.mock.calls).toEqual([
    ["potion", 1],
    ["potion", 1],
    ["sword", 1],
    ["potion", 3],
  ]);
});
