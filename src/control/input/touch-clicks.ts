/**
 * Corrects the clicks that browsers make from touches. They click on what lies under the finger when it is lifted, even
 * if that is a window that has just opened. They click and scroll only for a single finger, so a player who steers with
 * one thumb couldn't press a button with the other. They move a slider before they know that the finger is scrolling.
 * Some mouse clicks also hit the wrong element, see `clickOnlyWhereBegun`.
 */
import { isFinger } from "./finger";
import { isSlider, isTextField } from "./key-focus";
import { pullLists } from "./pull-lists";
import { withinRadius } from "./touch-gestures";

/** Call it once at the start of the page. */
export function replaceTouchClicks(): void {
  holdWhatIsPressed();
  clickOnlyWhatWasPressed();
  clickOnlyWhereBegun();
  pressWithEveryFinger();
  keepScrolledSliders();
}

/** Call it if the touch was already handled: no click follows when the finger is lifted. */
export function endPress(): void {
  isOver = true;
}

let isOver = false;

/**
 * Whether the last press was one of several quick taps at the same place, and the first of them hit another part of the
 * page, such as a button that has vanished since. The player didn't mean what lies below it.
 */
export function isPressTooMany(): boolean {
  return isTooMany;
}

let isTooMany = false;

/** Whether a finger presses the element. `:active` doesn't tell: browsers set it late or never for touches. */
export function isUnderFinger(part: Element): boolean {
  return [...held.values()].some(({ target }) => part.contains(target));
}

/** The pressed elements by pointer id, from the press to the click. */
const held = new Map<number, { target: Element }>();
/** A press is forgotten after this time: no click follows if the finger slides off, or if the button is disabled. */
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

/**
 * The parts of the page: windows, and what covers the content of a window (`data-part`). A click counts only if press
 * and release hit the same part. Smaller elements can't be compared: a row may have been rebuilt while the finger was on
 * it.
 */
const PART = ".hud > *, #ui > *, body > *, [data-part]";
const partOf = (target: EventTarget | null) => (target instanceof Element ? target.closest(PART) : null);

function clickOnlyWhatWasPressed(): void {
  /** Null for a mouse: for it, browsers already click only on an element that contains both press and release. */
  let pressed: { part: Element | null; button: Element | null } | null = null;
  const placeOf = (target: EventTarget | null) => ({
    part: partOf(target),
    button: target instanceof Element ? target.closest("button") : null,
  });
  addEventListener(
    "pointerdown",
    ({ target, pointerType, isPrimary }) => {
      isOver = false;
      // Browsers click only for the primary finger.
      if (isPrimary) pressed = pointerType === "mouse" ? null : placeOf(target);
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
 * The second click of a double click must not hit a window that the first one has opened or uncovered. And Windows
 * fires `contextmenu` where the right button is released: after turning the camera, that may be over the bag, where it
 * would sell an item.
 */
function clickOnlyWhereBegun(): void {
  let pressed: Element | null = null;
  /** The part that the first click of a double click hit. */
  let begun: Element | null = null;
  /** Quick taps at one place. Counted here, because for phones each one is a first click. */
  let taps = 0;
  let last = { x: 0, y: 0, at: Number.NEGATIVE_INFINITY };
  addEventListener(
    "pointerdown",
    (event) => {
      const { target, clientX: x, clientY: y, timeStamp: at } = event;
      pressed = partOf(target);
      const isQuick = at - last.at < SECOND_TAP_MS && withinRadius(x, y, last.x, last.y, SLACK_PX);
      taps = isQuick && isFinger(event) ? taps + 1 : 1;
      // Set here as well, because a tap on the world fires no `click`.
      if (!isQuick && isFinger(event)) begun = pressed;
      isTooMany = isQuick && begun !== pressed;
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
    // What costs something ignores second clicks, so it has to know them.
    if (event.detail === 1 && taps > 1) Object.defineProperty(event, "detail", { value: taps });
    if (event.detail === 1) begun = pressed;
    else if (event.detail > 0) keepTo(begun, event);
  };
  for (const type of ["mousedown", "click", "dblclick"] as const) addEventListener(type, guard, true);
  const guardRightClick = (event: MouseEvent) => {
    // A turn of the camera may begin over a window or the skills.
    const hasTurned = event.button === 2 && !withinRadius(event.clientX, event.clientY, last.x, last.y, SLACK_PX);
    keepTo(hasTurned ? null : pressed, event);
  };
  addEventListener("contextmenu", guardRightClick, true);
}

/** A finger that moves less than this is pressing, not scrolling: fingers are never quite still. */
const SLACK_PX = 12;
const DOUBLE_CLICK_MS = 300;
/**
 * A tap this soon after another may be a slow double tap. It must not press a button of a dialog that the first tap has
 * opened.
 */
const SECOND_TAP_MS = 500;

interface Press {
  startX: number;
  startY: number;
  x: number;
  y: number;
  /** `set`: the finger moves a slider. */
  use: "press" | "scroll" | "set";
}

function pressWithEveryFinger(): void {
  const presses = new Map<number, Press>();
  let isAlone = true;
  let last = { x: 0, y: 0, at: Number.NEGATIVE_INFINITY, count: 0 };

  // Registered last, so that `defaultPrevented` tells whether another listener has handled the touch.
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
      // `touch-items.ts` scrolls the list of items itself.
      const isOnItem = (target as Element).closest("[data-touch-menu]") !== null;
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
      if (event.cancelable) event.preventDefault(); // else some browsers would click a second time
      if (press.use !== "press") continue;
      const isAgain = event.timeStamp - last.at < DOUBLE_CLICK_MS && withinRadius(x, y, last.x, last.y, SLACK_PX);
      last = { x, y, at: event.timeStamp, count: isAgain ? last.count + 1 : 1 };
      clickOn(sharedParent(target as Node, document.elementFromPoint(x, y)), x, y, last.count);
    }
  };
  addEventListener("touchend", release, { passive: false });
  addEventListener("pointercancel", () => presses.clear()); // the browser uses the touch as a gesture of its own
}

/** The innermost element that contains both press and release: a mouse clicks on that as well. */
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

/** The sliders' values before the touch, to restore them if it becomes a scroll. */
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
