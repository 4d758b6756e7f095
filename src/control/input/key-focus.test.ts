// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { makeElement } from "#platform/page/elements";
import { keepKeysInGame, takesTyping } from "./key-focus";

let ended = false;
const game = makeElement("canvas", { id: "game", tabIndex: 0 });
const field = makeElement("input", {});
const list = makeElement("select", {}, makeElement("option", {}, "Hepsi"));
const box = makeElement("input", { type: "checkbox" });
const slider = makeElement("input", { type: "range" });
const button = makeElement("button", {}, makeElement("b", {}, "Satın Al"));
keepKeysInGame(() => ended);

beforeEach(() => {
  ended = false;
  document.body.replaceChildren(game, makeElement("div", {}, field, list, box, slider, button));
  field.parentElement!.hidden = false;
  game.focus();
});

const key = (target: Element, name = "w", modifiers: KeyboardEventInit = {}) => {
  const event = new KeyboardEvent("keydown", { key: name, ...modifiers, bubbles: true, cancelable: true });
  target.dispatchEvent(event);
  return event;
};

test("only what is written, chosen or pulled in takes the focus from the game", () => {
  for (const [control, holder] of [
    [button, game],
    [box, game],
    [field, field],
    [list, list],
    [slider, slider],
  ] as const) {
    control.focus();
    expect(document.activeElement).toBe(holder);
  }
});

test("a pressed button leaves the keys with whoever is writing, and looks pressed until it is let go", () => {
  const press = new MouseEvent("mousedown", { bubbles: true, cancelable: true });
  button.firstElementChild!.dispatchEvent(press);
  expect(press.defaultPrevented).toBe(true);
  expect(button.className).toBe("pressed");
  document.body.dispatchEvent(new MouseEvent("mouseup", { bubbles: true }));
  expect(button.className).toBe("");
});

test("whoever clicks on a window while writing goes on writing, but has finished an amount", () => {
  const item = field.parentElement!;
  const takesKeys = (el: Element, button = 0) =>
    el.dispatchEvent(new MouseEvent("mousedown", { button, bubbles: true, cancelable: true }));
  expect(takesKeys(item)).toBe(true);
  field.focus();
  expect([item, field, list, slider, game].map((el) => takesKeys(el))).toEqual([false, true, true, true, true]);
  expect(takesKeys(game, 2)).toBe(false); // turns the camera
  field.inputMode = "numeric";
  expect(takesKeys(item)).toBe(true);
  field.inputMode = "";
});

test.each([
  { rule: "a list that has closed", holder: list, prepare() {} },
  { rule: "a slider", holder: slider, prepare() {} },
  {
    rule: "a field whose window has closed",
    holder: field,
    prepare() {
      field.parentElement!.hidden = true;
    },
  },
])("$rule gives the next key to the game, and does nothing with it", ({ holder, prepare }) => {
  holder.focus();
  prepare();
  expect(key(holder).defaultPrevented).toBe(true);
  expect(document.activeElement).toBe(game);
});

test("Tab leads from a field through the lists behind it", () => {
  field.focus();
  key(field, "Tab");
  list.focus();
  expect([key(list, "Tab").defaultPrevented, document.activeElement]).toEqual([false, list]);
  key(list, "Escape");
  list.focus();
  expect([key(list, "Tab").defaultPrevented, document.activeElement]).toEqual([true, game]);
});

test("the browser's own keys work beside a closed list", () => {
  list.focus();
  expect([key(list, "F5"), key(list, "r", { ctrlKey: true })].map((event) => event.defaultPrevented)).toEqual([
    false,
    false,
  ]);
});

test.each([
  { focused: "the list", holder: list },
  { focused: "one of its entries", holder: list.firstElementChild! },
])("an open list keeps its keys: the browser has given the focus to $focused", ({ holder }) => {
  list.focus();
  vi.spyOn(list, "matches").mockReturnValue(true);
  holder.dispatchEvent(new FocusEvent("focusin", { bubbles: true }));
  expect([key(holder).defaultPrevented, takesTyping(holder)]).toEqual([false, true]);
  expect(document.activeElement).toBe(list);
});

test("the last screens have buttons that keys reach and press", () => {
  ended = true;
  button.focus();
  expect(document.activeElement).toBe(button);
  expect(takesTyping(document.body)).toBe(true);
});
