// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { offerDrag } from "#ui/items/item-drag";
import { installTouchItems, setTouchMenu } from "./touch-items";
import { menuPlace } from "./touch-phase";

/** happy-dom has no drag events. */
vi.stubGlobal(
  "DragEvent",
  class extends MouseEvent {
    readonly dataTransfer: DataTransfer | null;
    constructor(type: string, init: DragEventInit) {
      super(type, init);
      this.dataTransfer = init.dataTransfer ?? null;
    }
  },
);

const TYPE = "test/item";
let remove: () => void;
let source: HTMLElement;
let target: HTMLElement;
let events: string[];
let payload: string | null;

beforeEach(() => {
  vi.useFakeTimers();
  events = [];
  payload = "sword";
  source = document.body.appendChild(document.createElement("div"));
  target = document.body.appendChild(document.createElement("div"));
  offerDrag(
    source,
    TYPE,
    () => payload ?? undefined,
    (uid) => uid,
    () => {},
  );
  source.setAttribute("draggable", "true"); // happy-dom doesn't set the attribute with the property
  setTouchMenu(source, () => [{ label: "Kuşan", run: () => events.push("equip") }]);
  source.addEventListener("click", () => events.push("click"));
  source.addEventListener("dragend", () => events.push("dragend"));
  target.addEventListener("dragleave", () => events.push("dragleave"));
  target.addEventListener("drop", (event) => {
    events.push(`drop ${event.dataTransfer?.getData(TYPE)}${event.shiftKey ? " shift" : ""}`);
  });
  // The page has no layout here: everything right of 50 is the target.
  document.elementFromPoint = (x) => (x > 50 ? target : source);
  remove = installTouchItems(document, () => true);
});

afterEach(() => {
  remove();
  document.body.replaceChildren();
  vi.useRealTimers();
});

const touch = { pointerType: "touch" };
const mouse = { pointerType: "mouse", buttons: 1 };
function pointer(type: string, clientX: number, kind: PointerEventInit): void {
  source.dispatchEvent(new PointerEvent(type, { clientX, clientY: 10, isPrimary: true, bubbles: true, ...kind }));
}
const menu = () => document.querySelector(".touch-menu");

test("a long press opens the menu, and its end is no click", () => {
  pointer("pointerdown", 10, touch);
  vi.advanceTimersByTime(419);
  expect(menu()).toBeNull();
  vi.advanceTimersByTime(1);
  expect(source.classList.contains("touch-lifted")).toBe(true);
  pointer("pointerup", 10, touch);
  source.click();
  expect(events).toEqual([]);
  menu()!.querySelector("button")!.click();
  expect(events).toEqual(["equip"]);
  expect([menu(), source.classList.contains("touch-lifted")]).toEqual([null, false]);
});

test("on phones a pen opens the menu as a finger does: its right click would sell the item", () => {
  document.body.classList.add("touch-ui");
  const onMenu = vi.fn();
  source.addEventListener("contextmenu", onMenu);
  pointer("pointerdown", 10, { pointerType: "pen" });
  vi.advanceTimersByTime(500);
  source.dispatchEvent(new MouseEvent("contextmenu", { bubbles: true }));
  expect(menu()).not.toBeNull();
  expect(onMenu).not.toHaveBeenCalled();
  document.body.classList.remove("touch-ui");
});

test("a finger that moves early scrolls and opens nothing", () => {
  pointer("pointerdown", 10, touch);
  pointer("pointermove", 20, touch);
  vi.advanceTimersByTime(1000);
  pointer("pointermove", 90, touch);
  pointer("pointerup", 90, touch);
  expect([menu(), events]).toEqual([null, []]);
});

test.each([
  { hand: "finger", kind: touch, wait: 420 },
  { hand: "mouse", kind: mouse, wait: 0 },
])("a $hand drags an item onto another element, and the next press counts at once", ({ kind, wait }) => {
  pointer("pointerdown", 10, kind);
  vi.advanceTimersByTime(wait);
  pointer("pointermove", 90, { ...kind, shiftKey: true });
  expect(document.querySelector(".touch-ghost")).not.toBeNull();
  pointer("pointerup", 90, { ...kind, shiftKey: true });
  expect(events).toEqual(["drop sword shift", "dragend"]);
  expect([document.querySelector(".touch-ghost"), document.body.className]).toEqual([null, ""]);
  source.click(); // the browser's, for the release
  pointer("pointerdown", 10, kind);
  pointer("pointerup", 10, kind);
  source.click();
  expect(events.slice(2)).toEqual(["click"]);
});

test("Escape takes the item back, and no one else hears it", () => {
  const onEscape = vi.fn();
  document.addEventListener("keydown", onEscape);
  pointer("pointerdown", 10, mouse);
  pointer("pointermove", 90, mouse);
  source.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true }));
  pointer("pointerup", 90, mouse);
  expect(events).toEqual(["dragleave", "dragend"]);
  expect(onEscape).not.toHaveBeenCalled();
});

test("a short way of the mouse is a click, and an empty place cannot be dragged", () => {
  pointer("pointerdown", 10, mouse);
  pointer("pointermove", 13, mouse);
  pointer("pointerup", 13, mouse);
  source.click();
  expect(events).toEqual(["click"]);
  payload = null;
  pointer("pointerdown", 10, mouse);
  pointer("pointermove", 90, mouse);
  pointer("pointerup", 90, mouse);
  expect(events).toEqual(["click"]);
});

test("a click of a hasty hand counts, and moves nothing to the next place", () => {
  pointer("pointerdown", 45, mouse);
  pointer("pointermove", 52, mouse);
  pointer("pointerup", 52, mouse);
  source.click();
  expect(events).toEqual(["dragleave", "dragend", "click"]);
});

test.each([
  { where: "in the middle", at: [100, 100], place: [114, 50] },
  { where: "at the right edge", at: [790, 100], place: [626, 50] },
  { where: "at the bottom", at: [100, 590], place: [114, 492] },
])("the menu $where stays on the screen", ({ at: [x, y], place }) => {
  const { left, top } = menuPlace(x!, y!, 150, 100, 800, 600);
  expect([left, top]).toEqual(place);
});
