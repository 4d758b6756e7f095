/**
 * Hands on items. A long press lifts an item and shows what can be done with it, a lifted item can be dragged; a mouse
 * drags at once. A finger that moves earlier scrolls the list.
 */

import "./touch-items.css";
import { isFinger } from "#control/input/finger";
import { pullLists } from "#control/input/pull-lists";
import { canEmulateDrags, type DragPointer, EmulatedDrag } from "./emulated-drag";
import { LiftedItem } from "./lifted-item";
import { type DragPhase, LONG_PRESS_MS, mousePhase, touchPhase } from "./touch-phase";

export interface TouchMenuEntry {
  label: string;
  run(): void;
  danger?: boolean;
}

const menus = new WeakMap<Element, () => TouchMenuEntry[] | null>();

/** Actions of a long press; null for none. */
export function setTouchMenu(el: HTMLElement, entries: () => TouchMenuEntry[] | null): void {
  menus.set(el, entries);
  el.dataset.touchMenu = "1";
}

/** Once at the start of the page: long press, touch menus, dragging by touch and mouse. */
export function installTouchItems(doc: Document, enabled: () => boolean): () => void {
  const gestures = new ItemGestures(doc, enabled);
  return () => gestures.remove();
}

const DRAGGABLE = '[draggable="true"]';
const TARGETS = `${DRAGGABLE}, [data-touch-menu]`;
const FIELDS = "input, textarea, select, [contenteditable]";

const VIBRATION_MS = 12;
/** After a long press or a drag, the browser sends a click for the release: ignored for this long. */
const CLICK_AFTER_MOUSE_MS = 80;
const CLICK_AFTER_TOUCH_MS = 450;
/** Hasty hands and touchpads move this many pixels during a click. */
const HASTY_CLICK_PX = 10;
/** The browser may open its own menu or begin its own drag this long after a touch. */
const PLATFORM_TOUCH_MS = 1500;

interface Gesture {
  id: number;
  source: HTMLElement;
  startX: number;
  startY: number;
  startedAt: number;
  /** How far away it has been, in pixels. */
  reach: number;
  phase: DragPhase;
  pointer: DragPointer;
  longPress?: ReturnType<typeof setTimeout>;
  drag: EmulatedDrag | null;
}

class ItemGestures {
  private gesture: Gesture | null = null;
  private lifted: LiftedItem | null = null;
  private lastTouch = Number.NEGATIVE_INFINITY;
  private ignoreClicksUntil = 0;
  private readonly listening = new AbortController();

  constructor(
    doc: Document,
    private readonly enabled: () => boolean,
  ) {
    const { signal } = this.listening;
    const early = { signal, capture: true };
    doc.addEventListener("pointerdown", (event) => this.press(event), early);
    doc.addEventListener("pointermove", (event) => this.move(event), early);
    doc.addEventListener("pointerup", (event) => this.release(event, true), early);
    doc.addEventListener("pointercancel", (event) => this.release(event, false), early);
    for (const name of ["click", "dblclick", "contextmenu"] as const) {
      doc.addEventListener(name, (event) => this.guardClick(event), early);
    }
    doc.addEventListener("dragstart", (event) => this.guardPlatformDrag(event), early);
    for (const name of ["keydown", "keyup"] as const) addEventListener(name, (event) => this.key(event), early);
    addEventListener("resize", () => this.letGo(), { signal });
    addEventListener(
      "blur",
      () => {
        if (this.gesture?.pointer.isMouse) this.end(false);
      },
      { signal },
    );
  }

  remove(): void {
    this.end(false);
    this.letGo();
    this.listening.abort();
  }

  private press(event: PointerEvent): void {
    this.ignoreClicksUntil = 0; // the next click belongs to this press
    const isMouse = !isFinger(event);
    if (!isMouse) this.lastTouch = performance.now();
    if (this.lifted?.menuContains(event.target)) return;
    this.letGo();
    if (this.gesture && !event.isPrimary) return; // a second finger lifts no second item
    this.end(false);
    if (!this.enabled() || !(event.target instanceof Element)) return;

    const source = event.target.closest<HTMLElement>(isMouse ? DRAGGABLE : TARGETS);
    if (!source) return;
    if (isMouse && (event.button !== 0 || event.target.closest(FIELDS) || !canEmulateDrags())) return;
    const { clientX: x, clientY: y, shiftKey, ctrlKey, altKey } = event;
    const gesture: Gesture = {
      id: event.pointerId,
      source,
      startX: x,
      startY: y,
      startedAt: performance.now(),
      reach: 0,
      phase: "press",
      pointer: { x, y, isMouse, shiftKey, ctrlKey, altKey },
      drag: null,
    };
    if (!isMouse) gesture.longPress = setTimeout(() => this.longPress(gesture), LONG_PRESS_MS);
    this.gesture = gesture;
  }

  private longPress(gesture: Gesture): void {
    if (this.gesture !== gesture || gesture.phase !== "press") return;
    gesture.phase = "lift";
    try {
      navigator.vibrate?.(VIBRATION_MS);
    } catch {
      // Not every device can vibrate.
    }
    this.letGo();
    const entries = menus.get(gesture.source)?.() ?? [];
    const { source, startX, startY } = gesture;
    this.lifted = new LiftedItem(source, entries, startX, startY, () => this.letGo());
  }

  private move(event: PointerEvent): void {
    const { gesture } = this;
    if (gesture?.id !== event.pointerId) return;
    const { pointer } = gesture;
    const [dx, dy] = [event.clientX - pointer.x, event.clientY - pointer.y];
    pointer.x = event.clientX;
    pointer.y = event.clientY;
    pointer.shiftKey = event.shiftKey;
    pointer.ctrlKey = event.ctrlKey;
    pointer.altKey = event.altKey;

    const distance = Math.hypot(pointer.x - gesture.startX, pointer.y - gesture.startY);
    gesture.reach = Math.max(gesture.reach, distance);
    gesture.phase = pointer.isMouse
      ? mousePhase(gesture.phase, distance, event.buttons)
      : touchPhase(gesture.phase, 0, distance, gesture.source.draggable); // 0 ms: only the timer lifts an item
    if (gesture.phase === "drag") {
      event.preventDefault();
      this.drag(gesture);
    } else if (gesture.phase === "scroll") {
      if (pointer.isMouse) this.end(false);
      else this.scroll(gesture, dx, dy);
    }
  }

  private scroll({ longPress, source }: Gesture, dx: number, dy: number): void {
    clearTimeout(longPress);
    pullLists(source.parentElement, dx, dy);
  }

  private drag(gesture: Gesture): void {
    if (!gesture.drag) {
      this.letGo();
      gesture.drag = EmulatedDrag.start(gesture.source, gesture.pointer);
    }
    if (gesture.drag) gesture.drag.move();
    else if (gesture.pointer.isMouse) this.end(false);
    else gesture.phase = "lift";
  }

  private release(event: PointerEvent, drop: boolean): void {
    if (this.gesture?.id !== event.pointerId) return;
    this.gesture.pointer.x = event.clientX;
    this.gesture.pointer.y = event.clientY;
    this.end(drop);
  }

  private end(drop: boolean): void {
    const { gesture } = this;
    if (!gesture) return;
    this.gesture = null;
    clearTimeout(gesture.longPress);
    const isClick = drop && gesture.pointer.isMouse && gesture.reach <= HASTY_CLICK_PX;
    gesture.drag?.end(drop && !isClick);
    if (isClick || (gesture.phase !== "lift" && gesture.phase !== "drag")) return;
    const wait = gesture.pointer.isMouse ? CLICK_AFTER_MOUSE_MS : CLICK_AFTER_TOUCH_MS;
    this.ignoreClicksUntil = performance.now() + wait;
  }

  private letGo(): void {
    this.lifted?.letGo();
    this.lifted = null;
  }

  /** A touch is going on, or was until a moment ago. */
  private isTouching(): boolean {
    return this.gesture !== null || performance.now() - this.lastTouch < PLATFORM_TOUCH_MS;
  }

  private guardClick(event: MouseEvent): void {
    if (this.lifted?.menuContains(event.target)) return;
    const isPlatformMenu =
      event.type === "contextmenu" &&
      event.target instanceof Element &&
      event.target.closest(TARGETS) !== null &&
      this.isTouching();
    if (!isPlatformMenu && performance.now() >= this.ignoreClicksUntil) return;
    event.preventDefault();
    event.stopPropagation();
  }

  private guardPlatformDrag(event: DragEvent): void {
    if (event.isTrusted && this.isTouching()) event.preventDefault();
  }

  private key(event: KeyboardEvent): void {
    const { gesture } = this;
    if ((gesture?.drag || this.lifted) && event.type === "keydown" && event.key === "Escape") {
      event.preventDefault();
      event.stopImmediatePropagation();
      this.end(false);
      this.letGo();
      return;
    }
    if (!gesture?.drag) return;
    const { shiftKey, ctrlKey, altKey } = event;
    Object.assign(gesture.pointer, { shiftKey, ctrlKey, altKey });
  }
}
