// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { makeElement } from "#platform/page/elements";
import { holdPress } from "#testing/hold-press";
import { redrawFor, steerByKeys } from "./window-keys";

test("Tab goes round the controls; other keys reach the game until a control needs them", () => {
  const [first, locked, last] = [{}, { disabled: true }, {}].map((more) => makeElement("button", more));
  const root = makeElement("div", {}, first!, locked!, last!);
  document.body.replaceChildren(root);
  steerByKeys(root);
  const game = vi.fn();
  document.body.addEventListener("keydown", ({ code }) => game(code));
  const press = (code: string, shiftKey = false) => {
    const event = new KeyboardEvent("keydown", { code, shiftKey, bubbles: true, cancelable: true });
    document.activeElement?.dispatchEvent(event);
    return document.activeElement;
  };
  root.focus();
  press("Space");
  expect([press("Tab"), press("Tab"), press("Tab"), press("Tab", true)]).toEqual([first, last, first, last]);
  press("Space");
  press("KeyW");
  expect(game.mock.calls).toEqual([["Space"], ["KeyW"]]);
});

test("the keys stay on a control that rests while the server answers", () => {
  const root = makeElement("div", {});
  document.body.replaceChildren(root);
  steerByKeys(root);
  const draw = (disabled: boolean) =>
    redrawFor(root, () => root.replaceChildren(makeElement("button", {}), makeElement("button", { disabled })));
  draw(false);
  expect(document.activeElement).toBe(document.body);
  (root.lastChild as HTMLElement).focus();
  draw(true);
  expect(document.activeElement).toBe(root);
  draw(false);
  expect(document.activeElement).toBe(root.lastChild);
});

test("whoever writes goes on writing when the field is put in again", () => {
  const field = makeElement("input", {});
  const root = makeElement("div", {}, field);
  document.body.replaceChildren(root);
  field.focus();
  redrawFor(root, () => {
    root.replaceChildren();
    field.blur(); // as browsers do
    root.append(makeElement("button", {}), field);
  });
  expect(document.activeElement).toBe(field);
});

test("a pressed button stays until it is let go, then all that came meanwhile is drawn in its order", () => {
  vi.useFakeTimers();
  const root = makeElement("div", {});
  const drawn: number[] = [];
  const letGo = holdPress(root);
  redrawFor(root, () => drawn.push(1));
  vi.advanceTimersByTime(1000);
  expect(drawn).toEqual([]);
  letGo();
  redrawFor(root, () => drawn.push(2));
  vi.advanceTimersByTime(100);
  expect(drawn).toEqual([1, 2]);
  vi.useRealTimers();
});

test("Enter that is held presses a button once", () => {
  const button = makeElement("button", {});
  const root = makeElement("div", {}, button);
  document.body.replaceChildren(root);
  steerByKeys(root);
  const press = (repeat: boolean) =>
    button.dispatchEvent(new KeyboardEvent("keydown", { code: "Enter", repeat, bubbles: true, cancelable: true }));
  expect([press(false), press(true)]).toEqual([true, false]);
});
