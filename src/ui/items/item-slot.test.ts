// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { appendEl } from "#platform/page/elements";
import { someBonuses, TEST_MAP, testItem } from "#testing/test-items";
import { makeItemIcon } from "./item-icon";
import { formatItemRef, parseItemRef } from "./item-ref";
import { renderItemSlot } from "./item-slot";

let slot: HTMLElement;
beforeEach(() => {
  slot = appendEl("div", "item-slot");
});

test("a slot is redrawn only for what it shows", () => {
  const item = testItem("sword");
  renderItemSlot(slot, item, TEST_MAP);
  const icon = slot.firstChild;
  renderItemSlot(slot, { ...item, sockets: ["stone"] }, TEST_MAP);
  expect(slot.firstChild).toBe(icon);
  renderItemSlot(slot, { ...item, bonuses: someBonuses(1) }, TEST_MAP);
  expect(slot.firstChild).not.toBe(icon);
  renderItemSlot(slot, null, TEST_MAP);
  expect([slot.className, slot.childElementCount]).toEqual(["item-slot", 0]);
});

test.each([
  { item: testItem("sword", { plus: 7, rarity: "epic", bonuses: someBonuses(5) }), classes: "five r-epic", text: "+7" },
  { item: testItem("charmed", { bonuses: someBonuses(5), locked: true }), classes: "special r-special", text: "🔒" },
  { item: testItem("mythic"), classes: "special r-mitik", text: "" },
  { item: testItem("ore", { qty: 12, plus: 3 }), classes: "r-material", text: "12" },
])("a slot with $item.itemId has the classes $classes and the text $text", ({ item, classes, text }) => {
  renderItemSlot(slot, item, TEST_MAP);
  expect([...slot.classList].sort()).toEqual(["filled", "item-slot", ...classes.split(" ")].sort());
  expect(slot.textContent).toBe(text);
});

test("a missing picture turns into a sign until it comes", () => {
  vi.useFakeTimers();
  document.body.append(slot);
  const icon = slot.appendChild(makeItemIcon(TEST_MAP, "potion"));
  const asked = vi.spyOn(icon as HTMLImageElement, "src", "set");
  for (const pause of [10_000, 20_000]) {
    icon.dispatchEvent(new Event("error"));
    expect(slot.textContent).toBe("💧");
    vi.advanceTimersByTime(pause - 1);
    expect(asked).not.toHaveBeenCalled();
    vi.advanceTimersByTime(1);
    expect(asked).toHaveBeenCalledOnce();
    asked.mockClear();
  }
  icon.dispatchEvent(new Event("load"));
  expect([...slot.children]).toEqual([icon]);
  vi.useRealTimers();
});

test.each(["i:0", "i:41", "s:weapon"])("the place %s is read back", (text) => {
  expect(formatItemRef(parseItemRef(text)!)).toBe(text);
});

test.each(["", "i:", "i: ", "i:-1", "i:1.5", "x:1", "s:", "s:material", "s:constructor"])("%s is no place", (text) => {
  expect(parseItemRef(text)).toBeNull();
});
