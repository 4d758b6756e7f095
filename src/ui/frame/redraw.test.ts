// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { replaceTouchClicks } from "#control/input/touch-clicks";
import { makeElement } from "#platform/page/elements";
import { holdPress } from "#testing/hold-press";
import { redrawFor } from "./redraw";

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

test.each(["click", "slip"])("what a finger presses stays until it has left, be it with a %s", (end) => {
  vi.useFakeTimers();
  replaceTouchClicks();
  const button = makeElement("button", {});
  const root = makeElement("div", {}, button);
  document.body.replaceChildren(root);
  const finger = { pointerType: "touch", pointerId: 5, bubbles: true };
  const draw = vi.fn();
  button.dispatchEvent(new PointerEvent("pointerdown", finger));
  redrawFor(root, draw);
  vi.advanceTimersByTime(1000);
  button.dispatchEvent(new PointerEvent("pointerup", finger));
  vi.advanceTimersByTime(50); // the click follows
  expect(draw).not.toHaveBeenCalled();
  if (end === "click") button.click();
  vi.advanceTimersByTime(end === "click" ? 50 : 400);
  expect(draw).toHaveBeenCalledOnce();
  vi.useRealTimers();
});

test("a quick second press counts for itself, also where each finger has the same number", () => {
  vi.useFakeTimers();
  const button = makeElement("button", {});
  document.body.replaceChildren(button);
  const press = (type: string) =>
    button.dispatchEvent(new PointerEvent(type, { pointerType: "touch", pointerId: 5, bubbles: true }));
  for (const type of ["pointerdown", "pointerup", "pointerdown"]) press(type);
  const draw = vi.fn();
  redrawFor(button, draw);
  vi.advanceTimersByTime(1000);
  expect(draw).not.toHaveBeenCalled();
  press("pointerup");
  vi.advanceTimersByTime(400);
  expect(draw).toHaveBeenCalledOnce();
  vi.useRealTimers();
});
