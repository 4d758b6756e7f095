/**
 * Replaces what browsers make of touches. They click on whatever lies under the finger when it leaves, even a window
 * that has just opened. They click and scroll for a single finger only, so a player who steers with one thumb could
 * press nothing with the other. And they move a slider before they know that the finger is scrolling. Some clicks of a
 * mouse go astray as well.
 */
import { isSlider, isTextField } from "./key-focus";
import { pullLists } from "./pull-lists";
import { withinRadius } from "./touch-gestures";

/** Once at the start of the page. */
export function replaceTouchClicks(): void {
  holdWhatIsPressed();
  clickOnlyWhatWasPressed();
  clickOnlyWhereBegun();
  pressWithEveryFinger();
  keepScrolledSliders();
}

/** For whoever has answered the press itself: nothing is clicked when the finger leaves. */
export function endPress(): void {
  isOver = true;
}

let isOver = false;

/** Browsers show a finger's press late or never: `:active` does not tell of it. */
export function isUnderFinger(part: Element): boolean {
  return [...held.values()].some(({ target }) => part.contains(target));
}

/** By pointer, from the press to the click. */
const held = new Map<number, { target: Element }>();
/** Whoever has slipped off or pressed a sleeping button gets none. */
const CLICK_WITHIN_MS = 300;

function holdWhatIsPressed(): void {
  addEventListener(
    "pointerdown",
    ({ target, pointerType, pointerId }) => {
      if (pointerType !== "mouse" && target instanceof Element) held.set(pointerId, { target });
    },
    true,
  );
  const letGo = ({ pointerId }: PointerEvent) => {
    const press = held.get(pointerId);
    setTimeout(() => {
      if (held.get(pointerId) === press) held.delete(pointerId); // pointer ids are reused
    }, CLICK_WITHIN_MS);
  };
  addEventListener("pointerup", letGo, true);
  addEventListener("pointercancel", ({ pointerId }) => held.delete(pointerId), true);
  addEventListener("click", () => held.clear(), true);
}

/** What comes and goes as a whole, such as a window; inside, a row may be drawn anew below the finger. */
const PART = ".hud > *, #ui > *, body > *";
const partOf = (target: EventTarget | null) => (target instanceof Element ? target.closest(PART) : null);

function clickOnlyWhatWasPressed(): void {
  /** Null for a mouse: there browsers click only on what holds both the press and the release. */
  let pressed: { part: Element | null; button: Element | null } | null = null;
  const placeOf = (target: EventTarget | null) => ({
    part: partOf(target),
    button: target instanceof Element ? target.closest("button") : null,
  });
  addEventListener(
    "pointerdown",
    ({ target, pointerType, isPrimary }) => {
      isOver = false;
      if (isPrimary) pressed = pointerType === "mouse" ? null : placeOf(target); // they click for no other finger
    },
    true,
  );
  const isElsewhere = (target: EventTarget | null) => {
    if (!pressed?.part) return false;
    const { part, button } = placeOf(target);
    return part !== pressed.part || (pressed.button?.isConnected === true && button !== pressed.button);
  };
  const guard = (event: MouseEvent) => {
    const isByPointer = event.isTrusted && event.detail > 0;
    if (!isByPointer || !(isOver || isElsewhere(event.target))) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  for (const type of ["mousedown", "click"] as const) addEventListener(type, guard, true);
}

/**
 * The second half of a double click presses no window that its first half has opened. And Windows tells of a right click
 * when the button is let go, and where: after a turn of the camera that may be over the bag, where it sells things.
 */
function clickOnlyWhereBegun(): void {
  let pressed: Element | null = null;
  /** Where the first half of a double click was. */
  let begun: Element | null = null;
  /** Phones don't count clicks. */
  let isSecondTap = false;
  let last = { x: 0, y: 0, at: Number.NEGATIVE_INFINITY };
  addEventListener(
    "pointerdown",
    ({ target, pointerType, clientX: x, clientY: y, timeStamp: at }) => {
      pressed = partOf(target);
      const isQuick = at - last.at < SECOND_TAP_MS && withinRadius(x, y, last.x, last.y, SLACK_PX);
      isSecondTap = isQuick && pointerType === "touch";
      if (!isQuick && pointerType === "touch") begun = pressed; // the world's taps become no clicks
      last = { x, y, at };
    },
    true,
  );
  const keepTo = (part: Element | null, event: MouseEvent) => {
    if (partOf(event.target) === part) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  const guard = (event: MouseEvent) => {
    if (event.detail === 1 && !isSecondTap) begun = pressed;
    else if (event.detail > 0) keepTo(begun, event);
  };
  for (const type of ["mousedown", "click", "dblclick"] as const) addEventListener(type, guard, true);
  addEventListener("contextmenu", (event) => keepTo(pressed, event), true);
}

/** Fingers are never quite still. */
const SLACK_PX = 12;
const DOUBLE_CLICK_MS = 300;
/** As long as mice wait for the second click: slow hands would answer the question that their first tap has asked. */
const SECOND_TAP_MS = 500;

interface Press {
  startX: number;
  startY: number;
  x: number;
  y: number;
  /** `set`: the finger pulls a slider. */
  use: "press" | "scroll" | "set";
}

function pressWithEveryFinger(): void {
  const presses = new Map<number, Press>();
  let isAlone = true;
  let last = { x: 0, y: 0, at: Number.NEGATIVE_INFINITY, count: 0 };

  // After all others: what has taken the touch for itself gets no click.
  addEventListener("touchstart", ({ touches, changedTouches, defaultPrevented }) => {
    isAlone = touches.length === 1;
    if (isAlone) presses.clear();
    if (defaultPrevented || isOver) return;
    for (const { identifier, clientX: x, clientY: y } of changedTouches) {
      presses.set(identifier, { startX: x, startY: y, x, y, use: "press" });
    }
  });

  addEventListener("touchmove", ({ changedTouches, defaultPrevented }) => {
    if (isAlone || defaultPrevented) return;
    for (const { identifier, target, clientX: x, clientY: y } of changedTouches) {
      const press = presses.get(identifier);
      if (!press) continue;
      if (press.use === "press" && !withinRadius(x, y, press.startX, press.startY, SLACK_PX)) {
        const isAcross = Math.abs(x - press.startX) > Math.abs(y - press.startY);
        press.use = isAcross && isSlider(target) ? "set" : "scroll";
      }
      const isOnItem = (target as Element).closest("[data-touch-menu]") !== null; // which pulls its list itself
      if (press.use === "scroll" && !isOnItem) pullLists(target as Element, x - press.x, y - press.y);
      press.x = x;
      press.y = y;
    }
  });

  const release = (event: TouchEvent) => {
    for (const { identifier, target, clientX: x, clientY: y } of event.changedTouches) {
      const press = presses.get(identifier);
      presses.delete(identifier);
      if (isAlone || !press) continue;
      if (isSlider(target)) {
        if (press.use === "scroll") takeBack(target);
        continue;
      }
      if (event.cancelable) event.preventDefault(); // a browser that would click as well does not
      if (press.use !== "press") continue;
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
  if (isTextField(target)) target.focus();
  const isMeant = target.dispatchEvent(new MouseEvent("click", mouse));
  if (isMeant && target instanceof HTMLSelectElement) target.showPicker?.();
  if (detail === 2) target.dispatchEvent(new MouseEvent("dblclick", mouse));
}

/** What sliders stood at when the finger came. */
const values = new WeakMap<EventTarget, string>();

function keepScrolledSliders(): void {
  addEventListener("pointerdown", ({ target }) => isSlider(target) && values.set(target, target.value), true);
  addEventListener("pointercancel", ({ target }) => isSlider(target) && takeBack(target));
}

function takeBack(slider: HTMLInputElement): void {
  const value = values.get(slider);
  if (value === undefined || slider.value === value) return;
  slider.value = value;
  slider.dispatchEvent(new Event("input", { bubbles: true }));
}
