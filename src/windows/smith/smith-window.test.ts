// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { BagSlot, ItemInstance } from "#shared/protocol/items";
import type { AnsweredAction } from "#shared/protocol/results";
import type { SelfView } from "#shared/protocol/self-view";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { SmithWindow } from "./smith-window";

const gear = { slot: "weapon", cls: "any", levelReq: 20, price: 1, model: "" };
const material = (name: string, materialKind: string) => ({ name, slot: "material", materialKind });
const stone = (item: string, family: string, level = 1) => ({
  item,
  family,
  level,
  slots: ["weapon"],
  bonus: "str",
  value: 5,
  effectName: "Güç",
  addChance: 60,
  combineChance: 70,
  combineGold: 0,
});

const MAP = {
  items: {
    sword: { ...gear, name: "Kılıç" },
    myth: { ...gear, name: "Gökbörü", rareTier: "mitik" },
    iron: material("Demir", "upgrade"),
    prayer: material("Dua", "blessing"),
    bead: material("Boncuk", "protection"),
    seal: material("Mühür", "enchant_add"),
    change: material("Cıva", "enchant_change"),
    stone: material("Aktarım", "transfer"),
    ember: material("Kor", "none"),
    ember2: material("Kor II", "none"),
  },
  upgrade: [0, 1, 2, 3, 4].map((plus) => ({
    targetLevel: plus + 1,
    chance: 95,
    mitikChance: 40,
    materialItem: "iron",
    materialQty: 1,
    gold: 100,
  })),
  enchantAdd: [100, 80, 60, 40, 20],
  rules: { blessingBonusPercent: 10, downgradeFrom: 4, mitikLives: 10 },
  systems: {
    config: { socket_max: 3, socket_level_first: 1, socket_level_second: 50, stone_combine_count: 2 },
    stones: {
      ember: stone("ember", "kor"),
      ember2: stone("ember2", "kor", 2),
      hail: stone("hail", "buz"),
      hail2: stone("hail2", "buz", 2),
    },
    usables: {},
    ranks: [],
  },
  bonuses: [],
} as unknown as MapInfo;

const item = (itemId: string, about: Partial<ItemInstance> = {}): ItemInstance => ({
  uid: itemId,
  itemId,
  qty: 1,
  plus: 0,
  rarity: null,
  bonuses: [],
  ...about,
});
const BAG = ["iron", "prayer", "bead", "seal", "change", "stone", "ember"].map((id) => item(id));

const handlers = {
  upgrade: vi.fn(),
  enchantAdd: vi.fn(),
  enchantChange: vi.fn(),
  transfer: vi.fn(),
  select: vi.fn(),
  socketAdd: vi.fn(),
  socketOpen: vi.fn(),
  socketRemove: vi.fn(),
  stoneCombine: vi.fn(),
};
let smith: SmithWindow;
interface Moment {
  pending?: AnsweredAction;
  busy?: boolean;
  inventory?: BagSlot[];
}
const render = (shown: BagSlot, { pending, busy = false, inventory = BAG }: Moment = {}) =>
  smith.render({
    view: { inventory, gold: 5000, level: 20, cls: "warrior" } as unknown as SelfView,
    item: shown,
    isPending: (key) => key === pending,
    busy,
  });
const at = <E extends HTMLElement = HTMLButtonElement>(selector: string) => document.querySelector<E>(selector)!;
const box = (kind: string) => at<HTMLInputElement>(`.chk-${kind} input`);
const tick = (kind: string) => box(kind).click();

beforeEach(() => {
  vi.clearAllMocks();
  document.body.replaceChildren();
  smith = new SmithWindow(document.body, MAP, { attach: vi.fn() } as unknown as ItemTooltip, handlers);
  smith.show(true);
});

test("a blessing raises the odds to at most 100; protection waits until there is a level to lose", () => {
  render(item("sword", { plus: 3 }));
  expect(at(".smith-chance").textContent).toBe("Başarı şansı: %95");
  tick("blessing");
  expect(at(".smith-chance").textContent).toBe("Başarı şansı: %100");
  expect([box("protection").disabled, at(".smith-warn").hidden]).toEqual([true, true]);
  render(item("sword", { plus: 4 }));
  expect(at(".smith-warn").textContent).toContain("+3 seviyesine düşer");
  tick("protection");
  expect(at(".smith-warn").className).toContain("safe");
  at(".smith-go").click();
  at(".smith-go").click();
  expect(handlers.upgrade).toHaveBeenCalledExactlyOnceWith(true, true);
});

test("a mythic piece takes no blessing, and tells when its last life is at stake", () => {
  render(item("sword"));
  tick("blessing");
  render(item("myth", { fails: 9 }));
  expect([box("blessing").checked, box("blessing").disabled]).toEqual([false, true]);
  expect(at(".smith-chance").textContent).toBe("Başarı şansı: %40");
  expect(at(".smith-mitik-warn").textContent).toContain("kalan hak: 1 · SON DENEME!");
});

test("ticks survive the reveal of a result", () => {
  render(item("sword", { plus: 4 }));
  tick("protection");
  render(item("sword", { plus: 4 }), { busy: true });
  expect([box("protection").checked, at(".smith-go").disabled]).toEqual([true, true]);
  render(item("sword", { plus: 5 }));
  expect([box("protection").checked, at(".smith-go").title]).toEqual([false, "Eşya zaten en yüksek seviyede"]);
});

test("without a piece only a transfer can begin", () => {
  smith.setTab("enchant");
  render(null);
  const buttons = [".btn-enchant-add", ".btn-enchant-change", ".btn-transfer"];
  expect(buttons.map((button) => at(button).disabled)).toEqual([true, true, false]);
});

test.each([
  { tab: "upgrade", button: ".smith-go", asked: handlers.upgrade },
  { tab: "enchant", button: ".btn-enchant-change", asked: handlers.enchantChange },
  { tab: "stones", button: ".btn-socket-add", asked: handlers.socketAdd },
] as const)("who declines the question of $button can ask again", async ({ tab, button, asked }) => {
  smith.setTab(tab);
  render(item("sword", { bonuses: [{ id: "str", value: 1 }] }));
  let answer = () => {};
  asked.mockReturnValue(new Promise<void>((resolve) => (answer = resolve)));
  at(button).click();
  expect(at(button).disabled).toBe(true);
  answer();
  await vi.waitFor(() => expect(at(button).disabled).toBe(false));
});

test("one family of stones fits only once, and phones, which show no titles, say why", () => {
  smith.setTab("stones");
  render(item("sword", { sockets: ["ember2", ""] }));
  expect(at(".btn-socket-add").disabled).toBe(true);
  expect(at(".stone-row-sub").textContent).toMatch(/ · şans %60 · Bu türden bir taş eşyada zaten var$/);
});

test("on a slow line, a second click melts no more stones before the player has seen the first result", () => {
  smith.setTab("stones");
  const inventory = [item("ember", { qty: 9 })];
  render(null, { inventory });
  at(".btn-stone-combine").click();
  render(null, { inventory, pending: "stoneCombine" });
  render(null, { inventory });
  at(".btn-stone-combine").click();
  expect(handlers.stoneCombine).toHaveBeenCalledOnce();
});

test("who melts down the last stones of a kind and presses once more spends none of the next kind", () => {
  vi.useFakeTimers();
  smith.setTab("stones");
  const [embers, hails] = [item("ember", { qty: 2 }), item("hail", { qty: 2 })];
  render(null, { inventory: [embers, hails] });
  at(".btn-stone-combine").click();
  render(null, { inventory: [null, hails] });
  at(".btn-stone-combine").click();
  expect(handlers.stoneCombine.mock.calls).toEqual([["ember"]]);
  vi.advanceTimersByTime(500);
  at(".btn-stone-combine").click();
  expect(handlers.stoneCombine).toHaveBeenLastCalledWith("hail");
  vi.useRealTimers();
});
