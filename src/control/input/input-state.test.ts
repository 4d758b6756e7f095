// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { InputState } from "./input-state";
import { addWindowKeys, KeyBindings } from "./key-bindings";

addWindowKeys({ character: { name: "Karakter", key: "KeyC" } });

let input: InputState;
let canvas: HTMLCanvasElement;
let keys: KeyBindings;
const key = (type: "keydown" | "keyup", code: string, target: EventTarget = window, repeat = false) => {
  const event = new KeyboardEvent(type, { code, repeat, bubbles: true, cancelable: true });
  target.dispatchEvent(event);
  return event;
};
/** `buttons`: bit mask of the held buttons; 1 is the left one, 2 the right one. */
const pointer = (type: "pointerdown" | "pointermove" | "pointerup", buttons: number, x = 0, button = 0) =>
  canvas.dispatchEvent(new PointerEvent(type, { clientX: x, clientY: 0, button, buttons, bubbles: true }));

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "performance"] });
  canvas = document.createElement("canvas");
  document.body.replaceChildren(canvas);
  keys = new KeyBindings(null);
  input = new InputState(window, canvas, keys);
});
afterEach(() => void vi.useRealTimers());

test("opposite keys cancel out, and the stick beats them", () => {
  const changed = vi.fn();
  input.onChange = changed;
  key("keydown", "KeyW");
  key("keydown", "KeyW"); // the browser repeats the event while the key is held
  key("keydown", "KeyS");
  expect(input.axes).toEqual({ right: 0, forward: 0 });
  key("keyup", "KeyS");
  expect(input.axes.forward).toBe(1);
  input.setStick(0.5, -0.5);
  expect(input.axes).toEqual({ right: 0.5, forward: -0.5 });
  expect(changed).toHaveBeenCalledTimes(4);
});

test("keys typed into a field do nothing in the game", () => {
  const field = document.createElement("input");
  document.body.append(field);
  const action = vi.fn();
  input.onAction = action;
  expect(key("keydown", "Tab", field).defaultPrevented).toBe(false);
  key("keydown", "Space", field);
  key("keydown", "KeyI", field);
  expect(input.attackHeld).toBe(false);
  expect(action).not.toHaveBeenCalled();
  key("keydown", "Enter", field);
  key("keydown", "Enter", window, true); // a repeat: the key is still held after the field has closed
  expect(key("keydown", "Tab").defaultPrevented).toBe(true);
  key("keydown", "Escape", field); // Escape also works in fields: it closes the window around them
  expect(action.mock.calls).toEqual([["targetNext"], ["menu"]]);
});

test.each([
  { press: "short", ms: 100, travel: 3, clicks: 1, attacksAfter: false },
  { press: "long", ms: 200, travel: 0, clicks: 0, attacksAfter: true },
  { press: "short drag", ms: 100, travel: 20, clicks: 0, attacksAfter: false },
])("a $press press on open ground", ({ ms, travel, clicks, attacksAfter }) => {
  const groundClick = vi.fn();
  input.deferAttack = () => true;
  input.onGroundClick = groundClick;
  pointer("pointerdown", 1);
  expect(input.attackHeld).toBe(false);
  vi.advanceTimersByTime(ms);
  expect(input.attackHeld).toBe(attacksAfter);
  pointer("pointerup", 0, travel);
  expect(groundClick).toHaveBeenCalledTimes(clicks);
  vi.advanceTimersByTime(500);
  expect(input.attackHeld).toBe(false);
});

test("a short click is one even when a busy page hears of its end late", () => {
  const groundClick = vi.fn();
  input.deferAttack = () => true;
  input.onGroundClick = groundClick;
  pointer("pointerdown", 1);
  const end = new PointerEvent("pointerup", { buttons: 0, bubbles: true });
  vi.advanceTimersByTime(300);
  expect(input.attackHeld).toBe(true);
  canvas.dispatchEvent(end);
  expect(input.attackHeld).toBe(false);
  expect(groundClick).toHaveBeenCalledTimes(1);
});

test("the left button strikes while the right one turns the camera", () => {
  pointer("pointerdown", 2, 0, 2);
  pointer("pointermove", 3);
  expect(input.attackHeld).toBe(true);
  pointer("pointermove", 3, 40, -1);
  expect(input.attackHeld).toBe(true);
  pointer("pointermove", 2);
  expect(input.attackHeld).toBe(false);
});

test("losing the window lets go of everything", () => {
  const order: string[] = [];
  key("keydown", "KeyW");
  pointer("pointerdown", 1);
  input.setTouchHeld("interact", true);
  input.onChange = input.onAttackChange = () => void order.push("change");
  input.onBlur = () => void order.push(`attack ${input.attackHeld}, forward ${input.axes.forward}`);
  window.dispatchEvent(new Event("blur"));
  expect(order).toEqual(["attack false, forward 0"]);
  expect(input.actionHeld("interact")).toBe(false);
});

test.each([
  ["the command key of a Mac", new KeyboardEvent("keyup", { code: "MetaLeft", key: "Meta" })],
  ["the Escape that leaves full screen", new Event("fullscreenchange")],
])("no key stays down after %s, which hides their release", (_, event) => {
  key("keydown", "KeyW");
  window.dispatchEvent(new KeyboardEvent("keydown", { code: "KeyD", metaKey: true }));
  expect(input.axes).toEqual({ right: 0, forward: 1 });
  window.dispatchEvent(event);
  expect(input.axes).toEqual({ right: 0, forward: 0 });
});

test.each([
  { rule: "Ctrl+C copies from the chat, and opens no window", code: "KeyC", actions: [] },
  { rule: "Ctrl+5 goes to the fifth tab, and uses up nothing", code: "Digit5", actions: [] },
  { rule: "AltGr counts as Ctrl and Alt, but is no shortcut", code: "KeyC", altKey: true, actions: ["character"] },
  { rule: "whoever plays with Ctrl can open windows meanwhile", code: "KeyC", bound: true, actions: ["character"] },
  { rule: "whoever holds Ctrl goes on fighting", code: "KeyH", actions: ["autoHunt"] },
])("$rule", ({ code, bound = false, altKey = false, actions }) => {
  const done: string[] = [];
  input.onAction = (action) => done.push(action);
  if (bound) keys.set("mount", 1, "ControlLeft");
  window.dispatchEvent(new KeyboardEvent("keydown", { code, ctrlKey: true, altKey }));
  expect(done).toEqual(actions);
});

test.each<[rule: string, isGames: boolean, press: KeyboardEventInit]>([
  ["Firefox searches by /", true, { key: "/", code: "Digit7", shiftKey: true }],
  ["and asks about a text cursor", true, { key: "F7", code: "F7" }],
  ["lists scroll by arrows, which walk", true, { key: "ArrowDown", code: "ArrowDown" }],
  ["but also by keys without a use", false, { key: "PageDown", code: "PageDown" }],
  ["the page can be loaded anew", false, { key: "F5", code: "F5" }],
  ["and texts copied", false, { key: "c", code: "KeyC", ctrlKey: true }],
  ["a window can be closed", false, { key: "F4", code: "F4", altKey: true }],
])("the browser and the game share the keys: %s", (_, isGames, press) => {
  const event = new KeyboardEvent("keydown", { ...press, cancelable: true });
  window.dispatchEvent(event);
  expect(event.defaultPrevented).toBe(isGames);
});

test("a held key takes on its new meaning at once", () => {
  const attack = vi.fn();
  input.onAttackChange = attack;
  key("keydown", "KeyX");
  keys.set("attack", 1, "KeyX");
  expect(attack).toHaveBeenCalled();
  expect(input.attackHeld).toBe(true);
});

test("a pen strikes like a mouse, but not where the touch controls take it for a finger", () => {
  const pen = { pointerType: "pen", button: 0, buttons: 1, bubbles: true };
  document.body.className = "touch-ui";
  canvas.dispatchEvent(new PointerEvent("pointerdown", pen));
  expect(input.attackHeld).toBe(false);
  document.body.className = "";
  canvas.dispatchEvent(new PointerEvent("pointerdown", pen));
  expect(input.attackHeld).toBe(true);
});
