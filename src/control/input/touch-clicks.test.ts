// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { makeElement } from "#platform/page/elements";
import { replaceTouchClicks } from "./touch-clicks";

const world = makeElement("canvas", {});
const button = makeElement("button", {});
const bag = makeElement("div", {}, button);
const fire = (target: Element, type: string, detail = 0) =>
  target.dispatchEvent(new MouseEvent(type, { detail, bubbles: true, cancelable: true }));
const press = (target: Element, pointerType = "mouse", timeStamp = 0) => {
  const event = new PointerEvent("pointerdown", { pointerType, isPrimary: true, bubbles: true });
  target.dispatchEvent(Object.defineProperty(event, "timeStamp", { value: timeStamp }));
};

beforeAll(replaceTouchClicks);
beforeEach(() => document.body.replaceChildren(world));

test("a double click presses nothing in the window that its first half has opened", () => {
  const click = (target: Element, detail: number) => {
    press(target);
    for (const type of ["mousedown", "click"]) fire(target, type, detail);
  };
  button.onclick = vi.fn();
  click(world, 1);
  document.body.append(bag);
  click(button, 2);
  expect(button.onclick).not.toHaveBeenCalled();
  click(button, 1);
  click(button, 2);
  expect(button.onclick).toHaveBeenCalledTimes(2);
});

test.each([
  ["touch", 1000],
  ["pen", 3000],
])("nor does a second tap of a %s, though phones count each one for itself", (kind, start) => {
  document.body.classList.add("touch-ui");
  button.onclick = vi.fn();
  const tap = (after: number) => {
    press(button, kind, start + after);
    fire(button, "click", 1);
  };
  press(world, kind, start);
  document.body.append(bag);
  tap(450);
  expect(button.onclick).not.toHaveBeenCalled();
  tap(1000);
  tap(1200);
  expect(button.onclick).toHaveBeenCalledTimes(2);
  document.body.classList.remove("touch-ui");
});

test("the second half of a double tap is known as such, though phones count each tap for itself", () => {
  const details: number[] = [];
  document.body.append(bag);
  button.onclick = ({ detail }) => details.push(detail);
  for (const at of [5000, 5200, 6000]) {
    press(button, "touch", at);
    fire(button, "click", 1);
  }
  expect(details).toEqual([1, 2, 1]);
});

test("a turn of the camera that ends over the bag is no right click on it", () => {
  document.body.append(bag);
  button.oncontextmenu = vi.fn();
  press(world);
  fire(button, "contextmenu");
  expect(button.oncontextmenu).not.toHaveBeenCalled();
  press(button);
  fire(button, "contextmenu");
  expect(button.oncontextmenu).toHaveBeenCalledOnce();
});

test("nor is one that begins there", () => {
  document.body.append(bag);
  button.oncontextmenu = vi.fn();
  const release = (clientX: number) =>
    button.dispatchEvent(new MouseEvent("contextmenu", { button: 2, clientX, bubbles: true }));
  press(button);
  release(90);
  expect(button.oncontextmenu).not.toHaveBeenCalled();
  release(3);
  expect(button.oncontextmenu).toHaveBeenCalledOnce();
});
