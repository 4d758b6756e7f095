// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { TradeView } from "#shared/protocol/economy/trade";
import type { ItemInstance } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { TradeController } from "./trade-controller";

const item = (uid: string, change: Partial<ItemInstance> = {}): ItemInstance => ({
  uid,
  itemId: "sword",
  qty: 1,
  plus: 0,
  rarity: "common",
  bonuses: [],
  ...change,
});
const BAG = ["a", "b", "c", "d"].map((uid) => item(uid));
const MAP = {
  items: { sword: { name: "Kılıç", slot: "weapon", cls: "any" } },
  bonuses: [],
  rules: {},
} as unknown as MapInfo;
const view = (change: Partial<TradeView> = {}): TradeView => ({
  rev: 4,
  partnerName: "Mete",
  lockMs: 0,
  leftMs: 90_000,
  mine: { items: [], gold: 0, confirmed: false },
  theirs: { items: [], gold: 0, confirmed: false },
  ...change,
});

const send = vi.fn();
const notice = vi.fn();
const addSystem = vi.fn();
const hooks = { onOpen: vi.fn(), onClose: vi.fn(), onOffer: vi.fn(), onDone: vi.fn() };
const confirm = () => document.querySelector<HTMLButtonElement>(".trade-confirm")!;
const gold = () => document.querySelector<HTMLInputElement>(".trade-gold-input")!;

let self: SelfView;
/** The tooltip of an item lies over the others. */
let isReading = false;
let trade: TradeController;
beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  document.body.replaceChildren();
  self = { gold: 500, inventory: BAG, equipped: {}, level: 9, cls: "mage" } as unknown as SelfView;
  trade = new TradeController({
    host: document.body,
    promptsHost: document.body,
    map: MAP,
    tooltip: { attach: vi.fn(), hide: () => (isReading = false), covers: () => isReading } as unknown as ItemTooltip,
    hud: { notice },
    chat: { addSystem },
    send,
    self: () => self,
    ...hooks,
  });
});
afterEach(() => {
  vi.useRealTimers();
});

test("nobody confirms gold that the other has not seen yet", () => {
  trade.onView({ view: view({ theirs: { items: [], gold: 70, confirmed: false } }) });
  expect(document.querySelector(".trade-gold-theirs")!.textContent).toBe("70 altın");
  gold().value = "9999 altın";
  gold().dispatchEvent(new Event("input"));
  confirm().click();
  expect(send.mock.calls).toEqual([["tradeGold", { gold: 500 }]]);
  vi.advanceTimersByTime(1_000);
  trade.onView({ view: view({ rev: 5, mine: { items: [], gold: 500, confirmed: false } }) });
  vi.advanceTimersByTime(3_000);
  trade.frame(performance.now());
  send.mockClear();
  confirm().click();
  expect(send.mock.calls).toEqual([["tradeConfirm", { rev: 5 }]]);
});

test("after the press that sends the gold, keys no longer change it", () => {
  trade.onView({ view: view() });
  gold().focus();
  gold().value = "100";
  gold().dispatchEvent(new Event("input"));
  confirm().click();
  expect(send.mock.calls).toEqual([["tradeGold", { gold: 100 }]]);
  expect(document.activeElement).not.toBe(gold());
});

test.each([
  { end: "that was said to the broken line", say() {}, told: ["Ticaret sen yokken bitti: altınına ve çantana bak"] },
  {
    end: "that is said afterwards",
    say: () => trade.onEvent({ kind: "done", text: "Ticaret tamamlandı" }),
    told: ["Ticaret tamamlandı"],
  },
  { end: "of one that went on at first", say: () => trade.onView({ view: view() }), told: [] },
])("who comes back to the end of a trade reads of it once, if he was away: $end", ({ say, told }) => {
  trade.onView({ view: view() });
  trade.resume();
  say();
  trade.onView({ view: null });
  expect(addSystem.mock.calls.map(([text]) => text)).toEqual(told);
});

test("the tooltip of an item that was offered by a double tap doesn't delay the confirmation", () => {
  trade.onView({ view: view() });
  isReading = true;
  trade.offer(BAG[0]!);
  trade.onView({ view: view({ rev: 5, mine: { items: [BAG[0]!], gold: 0, confirmed: false } }) });
  expect(confirm().textContent).toBe("Onayla (3)");
});

test("after a change both look again for a while", () => {
  trade.onView({ view: view({ lockMs: 2_500 }) });
  const labels = [0, 1_000, 1_000, 600].map((ms) => {
    vi.advanceTimersByTime(ms);
    trade.frame(performance.now());
    return [confirm().textContent, confirm().disabled];
  });
  expect(labels).toEqual([
    ["Onayla (3)", true],
    ["Onayla (2)", true],
    ["Onayla (1)", true],
    ["Onayla", false],
  ]);
});

test.each([
  { where: "in another tab", isHidden: true },
  { where: "without a line", hears: false },
  { where: "in a window that lies over the offers", isCovered: true },
  { where: "reading about one of the items", reads: true },
  { where: "typing on a keyboard that hides the offers", types: true },
])("nobody confirms what was changed while he was away: $where", (about) => {
  const { isHidden = false, isCovered = false, reads = false, types = false, hears = true } = about;
  const hidden = vi.spyOn(document, "hidden", "get").mockReturnValue(false);
  trade.onView({ view: view() });
  hidden.mockReturnValue(isHidden);
  isReading = reads;
  if (types) vi.stubGlobal("visualViewport", { offsetTop: 150, height: 170, scale: 1 });
  const onTop = vi.spyOn(document, "elementFromPoint").mockReturnValue(isCovered ? document.body : null);
  if (hears) trade.onView({ view: view({ rev: 5, lockMs: 3_000 }) });
  vi.advanceTimersByTime(60_000);
  trade.onView({ view: view({ rev: 5, lockMs: 0, theirs: { items: [], gold: 0, confirmed: true } }) });
  expect(confirm().disabled).toBe(true);
  hidden.mockReturnValue(false);
  onTop.mockRestore();
  isReading = false;
  vi.unstubAllGlobals();
  trade.frame(performance.now());
  expect([confirm().textContent, confirm().disabled]).toEqual(["Onayla (3)", true]);
  vi.advanceTimersByTime(3_000);
  trade.frame(performance.now());
  expect(confirm().disabled).toBe(false);
  hidden.mockRestore();
});

test("items dropped on a player ask once, and are offered when he agrees", () => {
  for (const dropped of BAG.slice(0, 3)) trade.dropOnPlayer("Mete", dropped, false, 5);
  expect(send.mock.calls).toEqual([["tradeRequest", { name: "Mete" }]]);
  self = { ...self, inventory: [BAG[0]!, BAG[2]!] };
  send.mockClear();
  trade.onView({ view: view() });
  expect(send.mock.calls).toEqual([
    ["tradeAdd", { uid: "a" }],
    ["tradeAdd", { uid: "c" }],
  ]);
});

test.each([
  { end: "nobody answers", happens: () => vi.advanceTimersByTime(33_001) },
  { end: "it is refused", happens: () => trade.onEvent({ kind: "notice", text: "Mete istemedi" }) },
])("a request is forgotten when $end", ({ happens }) => {
  trade.dropOnPlayer("Mete", BAG[0]!, false, 5);
  happens();
  trade.dropOnPlayer("Mete", BAG[1]!, false, 5);
  expect(send).toHaveBeenCalledTimes(2);
  send.mockClear();
  trade.onView({ view: view() });
  expect(send.mock.calls).toEqual([["tradeAdd", { uid: "b" }]]);
});

test.each([
  { rule: "too far away", dropped: BAG[0]!, equipped: false, distance: 7, words: "çok uzakta" },
  { rule: "worn", dropped: BAG[0]!, equipped: true, distance: 1, words: "önce çıkar" },
  { rule: "locked", dropped: item("x", { locked: true }), equipped: false, distance: 1, words: "" },
])("an item that is $rule starts no trade", ({ dropped, equipped, distance, words }) => {
  trade.dropOnPlayer("Mete", dropped, equipped, distance);
  expect(send).not.toHaveBeenCalled();
  expect(notice).toHaveBeenCalledExactlyOnceWith(expect.stringContaining(words), "error");
});

test("an offer holds twelve items, each once", () => {
  const items = Array.from({ length: 12 }, (_, index) => item(`i${index}`));
  trade.onView({ view: view({ mine: { items, gold: 0, confirmed: false } }) });
  trade.offer(items[0]!);
  trade.offer(BAG[0]!);
  expect(notice.mock.calls.map(([text]) => text)).toEqual([
    "Bu eşya zaten teklifte",
    "Bir teklife en fazla 12 eşya konabilir",
  ]);
  expect(send).not.toHaveBeenCalled();
});

test("only the server ends a trade, and only once", () => {
  trade.onView({ view: null });
  expect(hooks.onClose).not.toHaveBeenCalled();
  expect(trade.cancel()).toBe(false);
  trade.onView({ view: view() });
  expect([trade.cancel(), trade.isOpen]).toEqual([true, true]);
  trade.onView({ view: null });
  expect([trade.isOpen, hooks.onClose.mock.calls.length]).toEqual([false, 1]);
});

test("a request is answered on its card, which goes with it", () => {
  trade.onEvent({ kind: "request", id: 7 as never, name: "Mete", ms: 30_000 });
  trade.onEvent({ kind: "request", id: 8 as never, name: "Can", ms: 30_000 });
  document.querySelector<HTMLElement>('[data-name="Mete"] .primary')!.click();
  expect(send.mock.calls).toEqual([["tradeRespond", { id: 7, accept: true }]]);
  vi.advanceTimersByTime(30_000);
  expect(document.querySelector(".friend-prompt")).toBeNull();
});

test("gold that is taken back before the server has answered is not given", () => {
  const type = (text: string) => {
    gold().value = text;
    gold().dispatchEvent(new Event("input"));
    vi.advanceTimersByTime(700);
  };
  trade.onView({ view: view() });
  type("500");
  type("0");
  expect(send.mock.calls).toEqual([
    ["tradeGold", { gold: 500 }],
    ["tradeGold", { gold: 0 }],
  ]);
});
