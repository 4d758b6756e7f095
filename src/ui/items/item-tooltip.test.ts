// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { TEST_MAP, testItem } from "#testing/test-items";
import { compareStats } from "./item-compare";
import { ItemTooltip } from "./item-tooltip";
import { placeTooltip, placeTooltips } from "./tooltip-place";

const bonuses = (...values: [id: string, value: number][]) => values.map(([id, value]) => ({ id, value }));

test("a comparison names only what differs", () => {
  expect(compareStats(testItem("sword"), testItem("axe"), TEST_MAP)).toEqual([]);
  const item = testItem("sword", { plus: 3, bonuses: bonuses(["str", 5], ["attack_pct", 3]) });
  const worn = testItem("axe", { bonuses: bonuses(["attack_pct", 5]), sockets: ["stone", "stone", ""] });
  expect(compareStats(item, worn, TEST_MAP, -12.4).map(({ label, text }) => `${label} ${text}`)).toEqual([
    "SG −12",
    "Saldırı +5",
    "Ruh Taşı yuvası −1",
    "Güç +5",
    "attack_pct −%2",
    "Kritik −%8",
  ]);
});

test("more life is more", () => {
  const items = { ...TEST_MAP.items, sword: { ...TEST_MAP.items.sword!, baseHp: 30 } };
  const rows = compareStats(testItem("sword"), testItem("axe"), { ...TEST_MAP, items });
  expect(rows).toEqual([{ label: "Can", text: "+30", up: true }]);
});

const screen = { width: 1000, height: 600 };
const pointer = (x: number, y: number) => ({ left: x, right: x, y });
const main = { width: 200, height: 300 };
const worn = { width: 150, height: 200 };

test.each([
  { where: "right of the pointer", x: 100, left: 118, cLeft: 324, stacked: false },
  { where: "left of it at the right edge", x: 900, left: 686, cLeft: 530, stacked: false },
])("both panels lie $where", ({ x, left, cLeft, stacked }) => {
  expect(placeTooltips(pointer(x, 50), main, worn, screen)).toMatchObject({ left, cLeft, top: 40, cTop: 40, stacked });
});

test("a narrow screen gets one panel below the other, inside its edges", () => {
  const places = placeTooltips(pointer(160, 500), main, worn, { width: 320, height: 600 });
  expect(places).toEqual({ left: 8, top: 86, cLeft: 8, cTop: 392, stacked: true });
});

test("a single panel turns to the left where the right has no space", () => {
  expect(placeTooltip(pointer(900, 590), main, screen)).toEqual({ left: 686, top: 292 });
});

test("a panel higher than the screen ends inside its lower edge", () => {
  expect(placeTooltip(pointer(100, 300), { width: 200, height: 700 }, screen).top).toBe(-108);
});

test("moving over the same item builds its panel once; a failed upgrade builds it again", () => {
  const tooltip = new ItemTooltip(document.body, TEST_MAP);
  const panel = document.querySelector<HTMLElement>(".tooltip")!;
  const build = vi.spyOn(panel, "replaceChildren");
  const item = testItem("mythic", { plus: 4, fails: 3 });
  for (const x of [10, 20, 30]) tooltip.show(item, x, 10);
  expect(build).toHaveBeenCalledTimes(1);
  tooltip.show({ ...item, fails: 4 }, 30, 10);
  expect(panel.querySelector(".tt-mitik-lives")?.textContent).toContain("kalan hak: 6");
});

test("the tooltip goes with the element that it belongs to, even when that is removed", () => {
  const tooltip = new ItemTooltip(document.body, TEST_MAP);
  const panel = [...document.querySelectorAll<HTMLElement>(".tooltip:not(.tooltip-worn)")].at(-1)!;
  const slot = document.body.appendChild(document.createElement("div"));
  tooltip.attach(slot, () => testItem("sword"));
  slot.dispatchEvent(new MouseEvent("mousemove"));
  expect(panel.hidden).toBe(false);
  slot.hidden = true;
  tooltip.frame(); // a phone sends no event
  expect(panel.hidden).toBe(true);
  slot.dispatchEvent(new MouseEvent("mousemove"));
  slot.remove();
  document.body.dispatchEvent(new MouseEvent("mouseover", { bubbles: true }));
  expect(panel.hidden).toBe(true);
});

test("nobody reads about an item that another one has replaced below the resting pointer", () => {
  const tooltip = new ItemTooltip(document.body, TEST_MAP);
  const panel = [...document.querySelectorAll<HTMLElement>(".tooltip:not(.tooltip-worn)")].at(-1)!;
  const slot = document.body.appendChild(document.createElement("div"));
  let offered = testItem("sword", { uid: "good" });
  tooltip.attach(slot, () => offered);
  slot.dispatchEvent(new MouseEvent("mousemove"));
  offered = { ...offered }; // every view brings new objects
  tooltip.frame();
  expect(panel.hidden).toBe(false);
  offered = testItem("sword", { uid: "bad" });
  tooltip.frame();
  expect(panel.hidden).toBe(true);
});

test("a finger on the world closes the tooltip of the item that was tapped before", () => {
  const tooltip = new ItemTooltip(document.body, TEST_MAP);
  const panel = [...document.querySelectorAll<HTMLElement>(".tooltip:not(.tooltip-worn)")].at(-1)!;
  tooltip.show(testItem("sword"), 10, 10);
  const press = (pointerType: string) =>
    document.body.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true, pointerType }));
  press("mouse");
  expect(panel.hidden).toBe(false);
  press("touch");
  expect(panel.hidden).toBe(true);
});
