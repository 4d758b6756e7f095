// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { MarketRules } from "#shared/protocol/catalogue/map-rules";
import type { MarketListing } from "#shared/protocol/economy/market";
import type { ItemInstance } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { listingQuote, parsePrice } from "./market-model";
import { MarketWindow } from "./market-window";

const RULES: MarketRules = { feePercent: 1, taxPercent: 5, hours: 48, maxListings: 2, maxPrice: 999_999_999 };
const SWORD = { uid: "u1", itemId: "sword", qty: 1, plus: 3, rarity: "common", bonuses: [] } as ItemInstance;
const MAP = {
  items: { sword: { name: "Kılıç", slot: "weapon", cls: "warrior", levelReq: 1, price: 10 } },
  bonuses: [],
  rules: { market: RULES },
} as unknown as MapInfo;
const VIEW = { name: "Ayşe", gold: 1_000, cls: "warrior", level: 9, inventory: [SWORD] } as unknown as SelfView;
const listing = (id: number, price: number, seller = "Mete"): MarketListing => ({
  id,
  item: { ...SWORD, uid: `l${id}` },
  price,
  seller,
  leftMs: 0,
});

const handlers = {
  search: vi.fn(),
  buy: vi.fn(),
  pick: vi.fn(),
  list: vi.fn(),
  cancel: vi.fn(),
  collect: vi.fn(),
  mine: vi.fn(),
};
const get = <E extends HTMLElement = HTMLButtonElement>(selector: string) => document.querySelector<E>(selector)!;
const type = (selector: string, value: string) => {
  const field = get<HTMLInputElement>(selector);
  field.value = value;
  field.dispatchEvent(new Event("input"));
};

let market: MarketWindow;
beforeEach(() => {
  vi.clearAllMocks();
  document.body.replaceChildren();
  const tooltip = { attach: vi.fn(), hide: vi.fn() } as unknown as ItemTooltip;
  market = new MarketWindow(document.body, MAP, tooltip, handlers);
  market.setView(VIEW);
  market.show(true);
});

test.each([
  ["1.000", 1_000],
  [" 25 000 ", 25_000],
  ["0", null],
  ["-5", null],
  ["1,5", null],
  ["1e3", null],
  ["1234567890123456", null],
  ["1.000.000.000", null],
])("%j is the price %j", (text, price) => {
  expect(parsePrice(text, RULES.maxPrice)).toBe(price);
});

test("a listing costs at least one gold, and nobody lists what he can't pay for", () => {
  expect(listingQuote(50, RULES, 10, 0)).toEqual({ price: 50, fee: 1, tax: 2, proceeds: 48, blocker: null });
  expect(listingQuote(50, RULES, 0, 0).blocker).toBe("İlan ücreti için yeterli altının yok");
  expect(listingQuote(50, RULES, 0, 2).blocker).toBe("En çok 2 ilanın olabilir");
});

test.each([
  { fields: ["", ""], levels: [1, 999] },
  { fields: ["50", "20"], levels: [50, 50] },
  { fields: ["abc", "0"], levels: [1, 999] },
])("levels $fields search $levels", ({ fields: [min = "", max = ""], levels }) => {
  type(".mk-lv-min", min);
  type(".mk-lv-max", max);
  type(".mk-cls", "mage");
  get(".mk-search").click();
  const [query] = handlers.search.mock.lastCall!;
  expect([query.minLevel, query.maxLevel, query.page, query.cls]).toEqual([...levels, 0, "mage"]);
});

test("one buys from others what one can pay, one question at a time", async () => {
  let answer = (): void => {};
  handlers.buy.mockReturnValue(new Promise<void>((resolve) => (answer = resolve)));
  market.onPage({ rows: [listing(1, 900), listing(2, 1_001), listing(3, 5, "Ayşe")], page: 0, pages: 1, total: 3 });
  const buttons = () => [...document.querySelectorAll<HTMLButtonElement>(".page-buy .mk-act")];
  expect(buttons().map(({ disabled, textContent }) => [disabled, textContent])).toEqual([
    [false, "Satın Al"],
    [true, "Satın Al"],
    [true, "Senin"],
  ]);
  buttons()[0]!.click();
  buttons()[0]!.click();
  expect(handlers.buy).toHaveBeenCalledOnce();
  answer();
  await vi.waitFor(() => expect(buttons()[0]!.disabled).toBe(false));
});

test("a picked item turns to the sale, and is offered as long as it lies in the bag", () => {
  market.pick(SWORD);
  expect([market.tab, get(".mk-pick-name").textContent, get(".mk-list").disabled]).toEqual(["sell", "Kılıç +3", true]);
  expect(get(".mk-block").textContent).toBe("Bir fiyat yaz");
  type(".mk-price", "1.000");
  expect(get(".mk-gain").textContent).toContain("950 altın");
  get(".mk-list").click();
  expect(handlers.list).toHaveBeenCalledExactlyOnceWith(SWORD, expect.objectContaining({ price: 1_000, fee: 10 }));
  market.setView({ ...VIEW, inventory: [null] });
  expect(get(".mk-list").disabled).toBe(true);
  market.setView(VIEW);
  expect(get(".mk-pick-name").classList.contains("empty")).toBe(true);
});

test("no item is offered at the price of another one, but the next equal one is", () => {
  const potion = (uid: string) => ({ ...SWORD, uid, itemId: "potion", plus: 0, qty: 20 });
  market.setView({ ...VIEW, inventory: [SWORD, potion("a"), potion("b")] });
  type(".mk-price", "500");
  const priceAfter = (item: ItemInstance) => {
    market.pick(item);
    return get<HTMLInputElement>(".mk-price").value;
  };
  expect([potion("a"), potion("b"), SWORD].map(priceAfter)).toEqual(["500", "500", ""]);
});

test.each([
  { max: 3, isFull: false },
  { max: 0, isFull: true }, // 0: the map's limit of two holds
])("with two listings and an own limit of $max the form is full: $isFull", ({ max, isFull }) => {
  market.onMine({ listings: [listing(1, 5), listing(2, 5)], box: [], max });
  market.pick(SWORD);
  type(".mk-price", "100");
  expect(get(".mk-list").disabled).toBe(isFull);
});

test("what is typed counts only once it is searched, and each press on the arrow turns a page", () => {
  market.onPage({ rows: [], page: 0, pages: 3, total: 25 });
  type(".mk-text", "kılıç");
  for (let press = 0; press < 3; press++) get(".mk-next").click(); // before the next page comes
  market.searchAgain(); // after a purchase
  get(".mk-search").click();
  expect(handlers.search.mock.calls.slice(1).map(([{ text, page }]) => [text, page])).toEqual([
    ["", 1],
    ["", 2],
    ["", 2],
    ["", 2],
    ["kılıç", 0],
  ]);
});

test("the box holds items and gold until they are collected", () => {
  market.onMine({ listings: [], box: [{ id: 7, text: "Satıldı", gold: 12_400 }], max: 0 });
  market.setTab("box");
  expect(get(".mk-badge").textContent).toBe("1");
  expect(get(".mk-box-row .shop-price").textContent).toBe("+12.400 altın");
  get(".mk-box-row .mk-act").click();
  get(".mk-collect-all").click();
  expect(handlers.collect.mock.calls).toEqual([[7], [undefined]]);
});
