// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { StorageView } from "#shared/protocol/economy/storage";
import type { ItemInstance } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { StorageWindow } from "./storage-window";

const SWORD = { uid: "u1", itemId: "sword", qty: 1, plus: 0, rarity: "common", bonuses: [] } as ItemInstance;
const MAP = {
  items: { sword: { name: "Kılıç", slot: "weapon", cls: "warrior", levelReq: 1, price: 10 } },
  bonuses: [],
  rules: {},
} as unknown as MapInfo;
const VIEW: StorageView = {
  pages: 2,
  maxPages: 5,
  slotsPerPage: 6,
  items: [
    { slot: 1, item: SWORD },
    { slot: 8, item: { ...SWORD, uid: "u2" } },
  ],
  gold: 50,
  nextPagePrice: 900,
};

const handlers = {
  ask: vi.fn(),
  put: vi.fn(),
  take: vi.fn(),
  move: vi.fn(),
  gold: vi.fn(),
  sort: vi.fn(),
  buyPage: vi.fn(),
};
const tabs = () => [...document.querySelectorAll<HTMLElement>(".st-tabs > .gw-tab")];
const slot = (number: number) => document.querySelector<HTMLElement>(`.st-slot[data-slot="${number}"]`)!;
const button = (text: string) =>
  [...document.querySelectorAll("button")].find(({ textContent }) => textContent?.startsWith(text))!;

let storage: StorageWindow;
beforeEach(() => {
  vi.clearAllMocks();
  document.body.replaceChildren();
  const tooltip = { attach: vi.fn(), hide: vi.fn() } as unknown as ItemTooltip;
  storage = new StorageWindow(document.body, MAP, tooltip, handlers);
  storage.setSelf({ gold: 1_000 } as SelfView);
  storage.show(true);
  storage.setView(VIEW);
});

test("slots are counted over all pages, and only filled ones give something", () => {
  slot(1).click();
  slot(0).click();
  tabs()[1]!.click();
  slot(8).click();
  expect(handlers.take.mock.calls).toEqual([[1], [8]]);
  expect(storage.items).toBe(VIEW.items);
});

test.each([
  ["12.9", { deposit: 12 }],
  ["0", null],
  ["-3", null],
  ["", null],
])("%j gold deposits %j", (text, payload) => {
  document.querySelector<HTMLInputElement>(".gd-gold")!.value = text;
  button("Yatır").click();
  expect(handlers.gold.mock.calls).toEqual(payload ? [[payload]] : []);
});

test("the next page is bought once, after a question", async () => {
  tabs()[3]!.click();
  expect(document.querySelector(".st-locked")!.textContent).toBe("Önce önceki sayfayı aç.");
  tabs()[2]!.click();
  button("Sayfayı Aç").click();
  expect(button("Sayfayı Aç").disabled).toBe(true);
  button("Aç").click();
  await vi.waitFor(() => expect(handlers.buyPage).toHaveBeenCalledOnce());
  storage.setBusy(true);
  expect(button("Sayfayı Aç").disabled).toBe(true);
});

test("a closed page stays in sight while the gold for it is taken out", () => {
  tabs()[2]!.click();
  storage.setSelf({ gold: 0 } as SelfView);
  expect(document.querySelector(".st-locked")!.textContent).toContain("Üzerinde yeterli altın yok");
  storage.setView({ ...VIEW, gold: 0 });
  expect(tabs()[2]!.classList).toContain("active");
});

test("an answer that comes after the page was bought elsewhere buys nothing", async () => {
  tabs()[2]!.click();
  button("Sayfayı Aç").click();
  storage.setView({ ...VIEW, pages: 3, nextPagePrice: 9_000 });
  button("Aç").click();
  await new Promise((done) => setTimeout(done));
  expect(handlers.buyPage).not.toHaveBeenCalled();
});

test("a depot that became smaller shows its last page", () => {
  tabs()[1]!.click();
  storage.setView({ ...VIEW, pages: 1 });
  expect(tabs().map((tab) => tab.className)).toEqual(["gw-tab active", ...Array(4).fill("gw-tab locked")]);
});
