// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test } from "vitest";
import { enableWindowDragging } from "./window-drag";
import { parseWindowPositions } from "./window-positions";

const STORAGE_KEY = "mmo.win.pos.v1";
const WIDTH = 300;
let dragging: ReturnType<typeof enableWindowDragging>;
let root: HTMLElement;
let el: HTMLElement;
let head: HTMLElement;
let close: HTMLElement;

/** happy-dom has no layout: this window's box follows its style. */
function makeWindow(): void {
  el = document.createElement("div");
  el.className = "game-window smith open";
  head = el.appendChild(document.createElement("div"));
  head.className = "gw-head";
  close = head.appendChild(document.createElement("button"));
  el.getBoundingClientRect = () =>
    new DOMRect(Number.parseFloat(el.style.left) || 20, Number.parseFloat(el.style.top) || 30, WIDTH, 200);
}

const pointer = (target: EventTarget, type: string, clientX: number, clientY: number) =>
  target.dispatchEvent(new PointerEvent(type, { clientX, clientY, pointerId: 1, button: 0, bubbles: true }));
const move = (from: EventTarget, dx: number, dy: number) => {
  pointer(from, "pointerdown", 100, 100);
  pointer(window, "pointermove", 100 + dx, 100 + dy);
  pointer(window, "pointerup", 100 + dx, 100 + dy);
};
const stored = () => JSON.parse(localStorage.getItem(STORAGE_KEY) ?? "{}");

beforeEach(() => {
  localStorage.clear();
  Object.assign(window, { innerWidth: 1200, innerHeight: 800 });
  root = document.body.appendChild(document.createElement("div"));
  makeWindow();
  root.append(el);
  dragging = enableWindowDragging(root);
});

afterEach(() => {
  dragging.stop();
  root.remove();
  document.body.className = "";
});

test("a window is moved by its head, remembered, and put back by a double click", () => {
  move(head, 50, 40);
  expect([el.style.left, el.style.top]).toEqual(["70px", "70px"]);
  expect(stored()).toEqual({ smith: { left: 70, top: 70 } });
  head.dispatchEvent(new MouseEvent("dblclick", { bubbles: true }));
  expect(el.style.left).toBe("");
  expect(stored()).toEqual({});
});

test("what another tab has moved meanwhile stays there", () => {
  localStorage.setItem(STORAGE_KEY, '{"inventory":{"left":5,"top":6}}');
  window.dispatchEvent(new StorageEvent("storage", { key: STORAGE_KEY }));
  move(head, 50, 40);
  expect(stored()).toEqual({ inventory: { left: 5, top: 6 }, smith: { left: 70, top: 70 } });
});

test("a click, a press on a button and a finger move nothing", () => {
  move(head, 3, 0);
  move(close, 50, 40);
  document.body.className = "touch-ui";
  move(head, 50, 40);
  expect(el.className).toBe("game-window smith open newest");
  expect(stored()).toEqual({});
});

test("windows lie in the order in which they were opened or pressed", async () => {
  const windows = [el];
  for (let count = 0; count < 2; count++) {
    makeWindow();
    root.append(el);
    windows.push(el);
    await Promise.resolve();
  }
  const fromBelow = () =>
    windows
      .map((each, index) => ({ index, place: Number(each.style.getPropertyValue("--window-order")) }))
      .toSorted((a, b) => a.place - b.place)
      .map(({ index }) => index);
  const press = (index: number) => {
    pointer(windows[index]!.querySelector(".gw-head")!, "pointerdown", 100, 100);
    pointer(window, "pointerup", 100, 100);
  };
  press(0);
  expect(fromBelow()).toEqual([1, 2, 0]);
  press(1);
  expect(fromBelow()).toEqual([2, 0, 1]);
});

test("a part of the window always stays in reach", () => {
  move(head, 5000, 5000);
  expect(stored()).toEqual({ smith: { left: 1140, top: 760 } });
  move(head, -9000, -9000);
  expect(stored()).toEqual({ smith: { left: 60 - WIDTH, top: 0 } });
});

test("a window opens where it was left", async () => {
  move(head, 50, 40);
  el.remove();
  makeWindow();
  el.hidden = true;
  root.append(el);
  el.hidden = false;
  await Promise.resolve();
  expect(el.style.left).toBe("70px");
  dragging.reset();
  expect([el.style.left, stored()]).toEqual(["", {}]);
});

test.each([
  { text: null, kept: {} },
  { text: "{broken", kept: {} },
  { text: "[1]", kept: {} },
  { text: '{"a":{"left":1.4,"top":2},"b":{"left":"3","top":4},"c":null}', kept: { a: { left: 1, top: 2 } } },
])("of the stored text $text only positions are kept", ({ text, kept }) => {
  expect(Object.fromEntries(parseWindowPositions(text))).toEqual(kept);
});
