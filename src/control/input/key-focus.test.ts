// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { makeElement } from "#platform/page/elements";
import { keepKeysInGame } from "./key-focus";

let ended = false;
const game = makeElement("canvas", { id: "game", tabIndex: 0 });
const field = makeElement("input", {});
const list = makeElement("select", {}, makeElement("option", {}, "Hepsi"));
const box = makeElement("input", { type: "checkbox" });
const button = makeElement("button", {}, makeElement("b", {}, "Satın Al"));
keepKeysInGame(() => ended);

beforeEach(() => {
  ended = false;
  document.body.replaceChildren(game, makeElement("div", {}, field, list, box, button));
  field.parentElement!.hidden = false;
  game.focus();
});

const key = (target: Element) => {
  const event = new KeyboardEvent("keydown", { code: "KeyW", bubbles: true, cancelable: true });
  target.dispatchEvent(event);
  return event;
};

test("only what is written or chosen in takes the keys from the game", () => {
  for (const [control, holder] of [
    [button, game],
    [box, game],
    [field, field],
    [list, list],
  ] as const) {
    control.focus();
    expect(document.activeElement).toBe(holder);
  }
});

test("a pressed button leaves the keys with whoever is writing", () => {
  const press = new MouseEvent("mousedown", { bubbles: true, cancelable: true });
  button.firstElementChild!.dispatchEvent(press);
  expect(press.defaultPrevented).toBe(true);
});

test.each([
  { rule: "a list that has closed", holder: list, prepare() {} },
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

test("an open list keeps its keys", () => {
  list.focus();
  vi.spyOn(list, "matches").mockReturnValue(true);
  expect(key(list).defaultPrevented).toBe(false);
  expect(document.activeElement).toBe(list);
});

test("the last screens have buttons that keys press", () => {
  ended = true;
  button.focus();
  expect(document.activeElement).toBe(button);
});
