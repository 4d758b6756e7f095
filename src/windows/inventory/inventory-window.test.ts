// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { BagView, SelfView } from "#shared/protocol/self-view";
import { TEST_MAP, testItem } from "#testing/test-items";
import { ITEM_DRAG_TYPE, STORAGE_DRAG_TYPE } from "#ui/items/item-ref";
import { ItemTooltip } from "#ui/items/item-tooltip";
import { bulkEntries } from "./bulk-rules";
import { type InventoryHandlers, InventoryWindow } from "./inventory-window";

const preview = vi.hoisted(() => ({ show: vi.fn(), stop: vi.fn(), shown: false, free: true }));
vi.mock("#entities/preview/character-preview", () => ({
  CharacterPreview: class {
    show = (look: unknown) => {
      preview.show(look);
      preview.shown = true;
    };
    stop = () => {
      preview.shown = false;
    };
    info = () => preview;
  },
}));

const sword = testItem("sword");
const ore = testItem("ore", { qty: 5 });
const armour = testItem("ring", { plus: 1 });

function view(about: Partial<SelfView> = {}, bag: Partial<BagView> = {}): SelfView {
  const inventory = Array.from({ length: 120 }, () => null as SelfView["inventory"][number]);
  inventory[0] = sword;
  inventory[45] = ore;
  const rows = { placeable: 80, goldRows: 0, prices: [500, 900, 2_000, 5_000, 9_000], vip: false, ...bag };
  const self = { cls: "mage", level: 5, gold: 600, inventory, equipped: { armor: armour }, costumes: {}, bag: rows };
  return { ...self, ...about } as SelfView;
}

let handlers: InventoryHandlers;
let bag: InventoryWindow;
const find = <T extends HTMLElement>(selector: string) => document.querySelector<T>(selector)!;
const slot = (index: number) => find(`[data-index="${index}"]`);
const tab = (page: number) => find(`[data-page="${page}"]`);

/** happy-dom has no drag events. */
function drag(name: string, target: HTMLElement, type: string, payload: string): void {
  const dataTransfer = new DataTransfer();
  dataTransfer.setData(type, payload);
  target.dispatchEvent(Object.assign(new MouseEvent(name, { bubbles: true, cancelable: true }), { dataTransfer }));
}

beforeEach(() => {
  document.body.replaceChildren();
  preview.show.mockClear();
  preview.shown = false;
  const bulk = { add: vi.fn(), remove: vi.fn(), sell: vi.fn(), destroy: vi.fn(), clear: vi.fn() };
  const names = [
    "click",
    "isSingleClick",
    "doubleClick",
    "rightClick",
    "menu",
    "drop",
    "storageDrop",
    "destroy",
    "sort",
    "recipes",
  ];
  const mocks = Object.fromEntries([...names, "buyRow", "close"].map((name) => [name, vi.fn()]));
  handlers = { ...mocks, bulk } as unknown as InventoryHandlers;
  bag = new InventoryWindow(document.body, TEST_MAP, new ItemTooltip(document.body, TEST_MAP), handlers, () => null);
  bag.setView(view());
  bag.show(true);
});

test("items are dropped on other places only", () => {
  drag("drop", slot(0), ITEM_DRAG_TYPE, "i:0");
  expect(handlers.drop).not.toHaveBeenCalled();
  drag("drop", slot(3), ITEM_DRAG_TYPE, "i:0");
  expect(handlers.drop).toHaveBeenCalledWith({ invIndex: 0 }, { invIndex: 3 }, false);
  for (const payload of ["", "-1", "1.5", "x"]) drag("drop", slot(3), STORAGE_DRAG_TYPE, payload);
  expect(handlers.storageDrop).not.toHaveBeenCalled();
  drag("drop", slot(3), STORAGE_DRAG_TYPE, "0");
  expect(handlers.storageDrop).toHaveBeenCalledWith(0, { invIndex: 3 }, false);
});

test("an item that is dragged onto a tab turns the page, on phones only when it rests there", () => {
  drag("dragenter", tab(1), ITEM_DRAG_TYPE, "i:0");
  expect([slot(45).hidden, slot(0).hidden]).toEqual([false, true]);
  tab(0).click();
  document.body.classList.add("touch-ui");
  vi.useFakeTimers();
  drag("dragenter", tab(1), ITEM_DRAG_TYPE, "i:0");
  vi.advanceTimersByTime(100);
  drag("dragleave", tab(1), ITEM_DRAG_TYPE, "i:0");
  vi.advanceTimersByTime(1000);
  expect([slot(45).hidden, slot(0).hidden]).toEqual([true, false]);
  drag("dragenter", tab(1), ITEM_DRAG_TYPE, "i:0");
  vi.advanceTimersByTime(300);
  expect([slot(45).hidden, slot(0).hidden]).toEqual([false, true]);
  vi.useRealTimers();
  document.body.classList.remove("touch-ui");
  bag.showItem(sword.uid);
  expect(slot(0).hidden).toBe(false);
});

test("the third page sells its rows one by one", () => {
  tab(2).click();
  expect([tab(2).classList.contains("locked"), slot(80).classList.contains("bag-locked")]).toEqual([true, true]);
  find(".inv-row-buy").click();
  expect(handlers.buyRow).toHaveBeenCalledWith(1, 500);
  const inventory = view().inventory.with(90, testItem("ore"));
  bag.setView(view({ inventory }, { placeable: 88, goldRows: 1 }));
  expect(slot(80).classList.contains("bag-locked")).toBe(false);
  expect(slot(90).classList.contains("take-only")).toBe(true);
  expect(find(".inv-rows-text").textContent).toContain("(1/5)");
  expect(find(".inv-rows-text").textContent).toContain("yalnız alabilirsin");
  expect(find<HTMLButtonElement>(".inv-row-buy")).toMatchObject({ disabled: true, title: "Yeterli altının yok" });
});

test("the character is drawn anew only for another look, or when it was put away", () => {
  bag.setView(view({ gold: 1 }));
  expect(preview.show).toHaveBeenCalledTimes(1);
  bag.setView(view({ equipped: { armor: { ...armour, plus: 2 } } }));
  expect(preview.show).toHaveBeenCalledTimes(2);
  Object.assign(preview, { shown: false, free: false }); // another window shows a figure
  bag.setView(view({ gold: 2, equipped: { armor: { ...armour, plus: 2 } } }));
  expect(preview.show).toHaveBeenCalledTimes(2);
  preview.free = true;
  bag.show(false);
  bag.setView(view());
  expect([preview.shown, preview.show.mock.calls.length]).toEqual([false, 2]);
  bag.show(true);
  expect(preview.shown).toBe(true);
});

test("an unchanged view leaves the page alone", async () => {
  const changes: string[] = [];
  const watch = new MutationObserver((found) => {
    for (const { type, target, attributeName, oldValue } of found) {
      const value = attributeName && (target as HTMLElement).getAttribute(attributeName);
      if (type !== "attributes" || value !== oldValue) changes.push(attributeName ?? type);
    }
  });
  watch.observe(find(".inv-grid"), { subtree: true, childList: true, attributeOldValue: true, characterData: true });
  bag.setView(view());
  await Promise.resolve();
  expect(changes).toEqual([]);
  bag.setView(view({ inventory: view().inventory.with(1, ore) }));
  await Promise.resolve();
  expect(changes).toContain("childList");
  watch.disconnect();
});

test("the second half of a double click leaves the next item in the bulk box", () => {
  const entries = bulkEntries([sword.uid, ore.uid], [sword, ore], TEST_MAP.items, 2);
  bag.setBulk({ entries, canSell: true, busy: false });
  for (const detail of [1, 2]) find(".bulk-slot").dispatchEvent(new MouseEvent("click", { detail }));
  expect(handlers.bulk.remove).toHaveBeenCalledExactlyOnceWith(sword.uid);
});
