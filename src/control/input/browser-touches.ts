/**
 * What browsers leave out when the game is played by two thumbs. They click for a finger only while it is the only one,
 * so whoever steers could press nothing with the other thumb; and they set a slider before they know that the finger
 * scrolls.
 */
import { isSlider, isTextField } from "./key-focus";
import { withinRadius } from "./touch-gestures";

/** Once at the start of the page. */
export function mendBrowserTouches(): void {
  clickWithEveryFinger();
  keepScrolledSliders();
}

/** Fingers are never quite still. */
const SLACK_PX = 12;
const DOUBLE_CLICK_MS = 300;

interface Press {
  x: number;
  y: number;
}

function clickWithEveryFinger(): void {
  const presses = new Map<number, Press>();
  let isAlone = true;
  let last = { x: 0, y: 0, at: Number.NEGATIVE_INFINITY, count: 0 };

  // After all others: what has taken the touch for itself gets no click.
  addEventListener("touchstart", ({ touches, changedTouches, defaultPrevented }) => {
    isAlone = touches.length === 1;
    if (isAlone) presses.clear();
    if (defaultPrevented) return;
    for (const { identifier, clientX: x, clientY: y } of changedTouches) presses.set(identifier, { x, y });
  });

  const release = (event: TouchEvent) => {
    for (const { identifier, target, clientX: x, clientY: y } of event.changedTouches) {
      const press = presses.get(identifier);
      presses.delete(identifier);
      if (isAlone || !press || isSlider(target)) continue;
      if (event.cancelable) event.preventDefault(); // a browser that would click as well does not
      if (!withinRadius(x, y, press.x, press.y, SLACK_PX)) continue;
      const isAgain = event.timeStamp - last.at < DOUBLE_CLICK_MS && withinRadius(x, y, last.x, last.y, SLACK_PX);
      last = { x, y, at: event.timeStamp, count: isAgain ? last.count + 1 : 1 };
      clickOn(sharedParent(target as Node, document.elementFromPoint(x, y)), x, y, last.count);
    }
  };
  addEventListener("touchend", release, { passive: false });
  addEventListener("pointercancel", () => presses.clear()); // the browser has made a swipe of it
}

/** As with a mouse: the click belongs to what holds both the press and the release. */
function sharedParent(pressed: Node, released: Element | null): Element | null {
  let parent = released;
  while (parent && !parent.contains(pressed)) parent = parent.parentElement;
  return parent;
}

function clickOn(target: Element | null, clientX: number, clientY: number, detail: number): void {
  if (!target || target.closest(":disabled")) return;
  const mouse = { bubbles: true, cancelable: true, composed: true, view: window, clientX, clientY, detail };
  if (target.dispatchEvent(new MouseEvent("click", mouse))) {
    if (isTextField(target)) target.focus();
    if (target instanceof HTMLSelectElement) target.showPicker?.();
  }
  if (detail === 2) target.dispatchEvent(new MouseEvent("dblclick", mouse));
}

function keepScrolledSliders(): void {
  const values = new WeakMap<EventTarget, string>();
  addEventListener("pointerdown", ({ target }) => isSlider(target) && values.set(target, target.value), true);
  addEventListener("pointercancel", ({ target }) => {
    const value = target && values.get(target);
    if (value === undefined || value === null || !isSlider(target) || target.value === value) return;
    target.value = value;
    target.dispatchEvent(new Event("input", { bubbles: true }));
  });
}
