// @vitest-environment happy-dom
import type { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { InputState } from "./input-state";
import { KeyBindings } from "./key-bindings";
import { replaceTouchClicks } from "./touch-clicks";
import { TouchControls } from "./touch-controls";

let host: HTMLElement;
let canvas: HTMLCanvasElement;
let input: InputState;
let controls: TouchControls;
let camera: ArcRotateCamera;
/** A window's own chat button, for windows that cover the round one. */
let coveringChat: HTMLElement;
const onTap = vi.fn();
const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;
const touch = (el: Element, type: string, x: number, y = 0, pointerId = 1) =>
  el.dispatchEvent(
    new PointerEvent(type, {
      pointerId,
      pointerType: "touch",
      clientX: x,
      clientY: y,
      bubbles: true,
      cancelable: true,
    }),
  );

beforeEach(() => {
  onTap.mockClear();
  document.body.replaceChildren();
  document.body.className = "";
  host = document.body.appendChild(document.createElement("div"));
  canvas = document.createElement("canvas");
  coveringChat = host.appendChild(document.createElement("button"));
  const log = Object.assign(document.createElement("div"), { className: "chat-log" });
  document.body.append(canvas, log);
  HTMLElement.prototype.setPointerCapture = () => {};
  input = new InputState(window, canvas, new KeyBindings(null));
  camera = { alpha: 0, beta: 1, radius: 8, lowerRadiusLimit: 4, upperRadiusLimit: 15 } as ArcRotateCamera;
  controls = new TouchControls({
    host,
    canvas,
    camera,
    input,
    onTap,
    chatButtons: [coveringChat],
    canInteract: () => true,
    mounted: () => false,
    cls: () => "mage",
    camFeel: () => ({ sens: 1, invertY: false }),
  });
  const far = { left: 900, top: 500, width: 80, height: 80 } as DOMRect;
  vi.spyOn(find(".tc-attack"), "getBoundingClientRect").mockReturnValue(far);
  controls.setEnabled(true);
});
afterEach(() => controls.dispose());

test.each([
  { what: "a short touch", to: 208, taps: 1, turns: false },
  { what: "a drag", to: 260, taps: 0, turns: true },
  { what: "a touch beside the attack button", from: 850, to: 850, taps: 0, turns: false, y: 540 },
])("$what", ({ from = 200, to, taps, turns, y = 0 }) => {
  touch(canvas, "pointerdown", from, y);
  touch(canvas, "pointermove", to, y);
  touch(canvas, "pointerup", to, y);
  expect(onTap).toHaveBeenCalledTimes(taps);
  expect(camera.alpha !== 0).toBe(turns);
  for (const type of ["pointerdown", "pointerup"]) touch(canvas, type, 200);
  expect(onTap).toHaveBeenCalledTimes(taps + 1); // a tap works after any of them
});

test("a thumb set down beside the stick and lifted means no tap on the world", () => {
  touch(find(".tc-stick-zone"), "pointerdown", 90, 200);
  touch(find(".tc-stick-zone"), "pointerup", 90, 200);
  expect(onTap).not.toHaveBeenCalled();
});

test("two fingers zoom and never tap", () => {
  touch(canvas, "pointerdown", 100, 0, 1);
  touch(canvas, "pointerdown", 300, 0, 2);
  touch(canvas, "pointermove", 200, 0, 2);
  expect(camera.radius).toBe(15);
  touch(canvas, "pointerup", 200, 0, 2);
  touch(canvas, "pointerup", 100, 0, 1);
  expect(onTap).not.toHaveBeenCalled();
});

test("switching the controls off lets go of everything that is held", () => {
  touch(find(".tc-stick-zone"), "pointerdown", 50, 50, 3);
  touch(find(".tc-stick-zone"), "pointermove", 50, 0, 3);
  touch(find(".tc-attack"), "pointerdown", 900, 500, 4);
  touch(find(".tc-interact"), "pointerdown", 900, 400, 5);
  expect([input.axes.forward, input.attackHeld, input.actionHeld("interact")]).toEqual([1, true, true]);
  controls.setEnabled(false);
  expect([input.axes.forward, input.attackHeld, input.actionHeld("interact")]).toEqual([0, false, false]);
  expect(document.body.className).toBe("");
});

test("an open menu takes the first touch, and the chat counts what was missed", async () => {
  find(".tc-menu").click();
  touch(canvas, "pointerdown", 200);
  touch(canvas, "pointerup", 200);
  expect(onTap).not.toHaveBeenCalled();
  expect(document.body.classList.contains("tc-menu-open")).toBe(false);
  for (let i = 0; i < 11; i++) find(".chat-log").append(document.createElement("p"));
  await vi.waitFor(() => expect(find(".tc-chat").dataset.count).toBe("9+"));
  find(".tc-chat").click();
  expect(find(".tc-chat").dataset.count).toBe("");
});

test("a trade, which covers the chat's button, opens and closes the chat as well", async () => {
  const isOpen = () => document.body.classList.contains("tc-chat-open");
  find(".chat-log").append(document.createElement("p"));
  await vi.waitFor(() => expect(coveringChat.dataset.count).toBe("1"));
  coveringChat.click();
  expect([isOpen(), coveringChat.dataset.count]).toEqual([true, ""]);
  coveringChat.click();
  expect(isOpen()).toBe(false);
});

test("whoever talks with the menu open sees the window that it would hide", () => {
  find(".tc-menu").click();
  touch(find(".tc-interact"), "pointerdown", 900, 400, 5);
  expect(document.body.classList.contains("tc-menu-open")).toBe(false);
});

test("the phone's back button closes the menu or the chat before anything below", () => {
  expect(controls.escape()).toBe(false);
  find(".tc-menu").click();
  expect(controls.escape()).toBe(true);
  controls.showChat();
  expect(document.body.classList.contains("tc-chat-open")).toBe(true);
  expect([controls.escape(), controls.escape()]).toEqual([true, false]);
});

test("a skill answers a finger at once; a potion when it leaves, unless it was lifted or the finger slid off", () => {
  const bar = host.appendChild(Object.assign(document.createElement("div"), { className: "skillbar" }));
  const used: string[] = [];
  const slot = (name: string) => {
    const el = bar.appendChild(Object.assign(document.createElement("div"), { className: "skill" }));
    el.onmousedown = () => used.push(name);
    return el;
  };
  const skill = slot("skill");
  const potion = slot("potion");
  potion.dataset.touchMenu = "1";
  for (const el of [skill, potion]) touch(el, "pointerdown", 0);
  expect(used).toEqual(["skill"]);
  touch(potion, "pointerup", 0);
  expect(used).toEqual(["skill", "potion"]);
  touch(potion, "pointerdown", 0);
  potion.classList.add("touch-lifted");
  touch(potion, "pointerup", 0);
  potion.classList.remove("touch-lifted");
  touch(potion, "pointerdown", 0);
  touch(potion, "pointerup", 90);
  expect(used).toHaveLength(2);
});

test("a press too many on a button that has vanished is no tap on the world", () => {
  replaceTouchClicks();
  const tap = (el: Element, x: number) => {
    touch(el, "pointerdown", x);
    touch(el, "pointerup", x);
  };
  tap(find(".tc-interact"), 5);
  tap(canvas, 8);
  tap(canvas, 3);
  expect(onTap).not.toHaveBeenCalled();
  tap(canvas, 100);
  expect(onTap).toHaveBeenCalledTimes(1);
});

test("the zoom doesn't jump when one of three fingers leaves", () => {
  for (const [id, x] of [200, 240, 600].entries()) touch(canvas, "pointerdown", x, 0, id);
  touch(canvas, "pointerup", 200, 0, 0);
  touch(canvas, "pointermove", 240, 0, 1);
  expect(camera.radius).toBe(8);
});
