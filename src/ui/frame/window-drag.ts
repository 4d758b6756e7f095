/** Moves windows by their head, puts them back where the player left them, and lays the newest on top. */

import { isTouchUi } from "#control/input/touch-ui";
import { zoomOf } from "#platform/page/css-zoom";
import { clamp } from "#shared/clamp";
import { loadWindowPositions, POSITIONS_KEY, saveWindowPositions, type WindowPosition } from "./window-positions";

const DRAGGABLE_SELECTOR = ".game-window, .points-panel";
/** What was opened or pressed last lies above the others. */
const RAISED_SELECTOR = `${DRAGGABLE_SELECTOR}, .quest-dialog, .onb-emote-menu, .autopot-panel`;
const DRAG_HANDLE_SELECTOR = ".gw-head, .pp-head";
const NO_DRAG_SELECTOR = "button, input, select, textarea, a, .gw-tab, [data-no-drag]";

/** Classes that do not tell one window from another. */
const STATE_CLASSES = new Set(
  "game-window points-panel newest fit-scroll has-points dragged dragging open active busy hidden".split(" "),
);

/** Smaller screens keep their windows in place. */
const MIN_WIDTH = 760;
const MIN_HEIGHT = 520;
/** Pixels. A press that moves less is a click. */
const DRAG_START = 4;
/** What always stays on the screen of a dropped window, in pixels. */
const VISIBLE_WIDTH = 60;
const VISIBLE_HEIGHT = 40;

interface Drag {
  el: HTMLElement;
  pointerId: number;
  x: number;
  y: number;
  zoom: number;
  start: WindowPosition;
  moved: boolean;
}

/** Once, on the root of the heads-up display. `reset` puts every moved window back and forgets its place. */
export function enableWindowDragging(root: HTMLElement): { reset(): void; stop(): void } {
  let positions = loadWindowPositions();
  const stopping = new AbortController();
  const { signal } = stopping;
  let drag: Drag | null = null;
  let raised: HTMLElement[] = [];

  const windows = (): HTMLElement[] => [...root.querySelectorAll<HTMLElement>(DRAGGABLE_SELECTOR)];
  const apply = (el: HTMLElement): void => {
    const position = positions.get(windowKey(el));
    if (position && canDragWindows()) place(el, position);
    else release(el);
  };
  const applyVisible = (): void => {
    for (const el of windows()) if (!el.hidden) apply(el);
  };

  const raise = (el: HTMLElement): void => {
    if (el.classList.contains("newest")) return;
    raised.at(-1)?.classList.remove("newest");
    raised = [...raised.filter((other) => other !== el && other.isConnected && !other.hidden), el];
    for (const [place, each] of raised.entries()) each.style.setProperty("--window-order", String(place));
    el.classList.add("newest");
  };

  /** The window whose head was pressed. */
  const grabbedWindow = (target: EventTarget | null): HTMLElement | null => {
    if (!(target instanceof Element) || target.closest(NO_DRAG_SELECTOR)) return null;
    const el = target.closest(DRAG_HANDLE_SELECTOR)?.closest<HTMLElement>(DRAGGABLE_SELECTOR);
    return el && root.contains(el) && windowKey(el) !== "" ? el : null;
  };

  root.addEventListener(
    "pointerdown",
    (event) => {
      const pressed = event.target instanceof Element && event.target.closest<HTMLElement>(RAISED_SELECTOR);
      if (pressed) raise(pressed);
      if (event.button !== 0 || event.pointerType === "touch" || drag || !canDragWindows()) return;
      const el = grabbedWindow(event.target);
      if (!el) return;
      const zoom = zoomOf(el);
      const { left, top } = el.getBoundingClientRect();
      const { clientX: x, clientY: y, pointerId } = event;
      drag = { el, pointerId, x, y, zoom, start: ownPosition(el, left, top, zoom), moved: false };
    },
    { signal },
  );

  addEventListener(
    "pointermove",
    (event) => {
      if (drag?.pointerId !== event.pointerId) return;
      const [dx, dy] = [event.clientX - drag.x, event.clientY - drag.y];
      if (!drag.moved && Math.hypot(dx, dy) < DRAG_START) return;
      drag.moved = true;
      drag.el.classList.add("dragging");
      event.preventDefault();
      place(drag.el, movedPosition(drag, dx, dy));
    },
    { signal },
  );

  const drop = (event: PointerEvent): void => {
    if (drag?.pointerId !== event.pointerId) return;
    const { el, zoom, moved } = drag;
    drag = null;
    el.classList.remove("dragging");
    if (!moved || el.hidden) return;
    const box = el.getBoundingClientRect();
    const left = clamp(box.left, VISIBLE_WIDTH - box.width, innerWidth - VISIBLE_WIDTH);
    const top = clamp(box.top, 0, innerHeight - VISIBLE_HEIGHT);
    const position = ownPosition(el, left, top, zoom);
    place(el, position);
    positions.set(windowKey(el), position);
    saveWindowPositions(positions);
  };
  addEventListener("pointerup", drop, { signal });
  addEventListener("pointercancel", drop, { signal });

  root.addEventListener(
    "dblclick",
    ({ target }) => {
      const el = grabbedWindow(target);
      if (!el) return;
      release(el);
      positions.delete(windowKey(el));
      saveWindowPositions(positions);
    },
    { signal },
  );

  addEventListener("resize", applyVisible, { signal });
  // Another tab has moved a window: with the old positions, the next save here would undo that.
  const reread = ({ key }: StorageEvent) => {
    if (key === POSITIONS_KEY) positions = loadWindowPositions();
  };
  addEventListener("storage", reread, { signal });
  const opening = new MutationObserver((changes) => {
    const opened = new Set<Node>(
      changes.flatMap(({ type, target, addedNodes }) => {
        return type === "attributes" ? [target] : [...addedNodes];
      }),
    );
    for (const el of opened) {
      if (!(el instanceof HTMLElement) || !el.matches(RAISED_SELECTOR) || el.hidden) continue;
      if (el.matches(DRAGGABLE_SELECTOR)) apply(el);
      raise(el);
    }
  });
  opening.observe(root, { subtree: true, childList: true, attributeFilter: ["hidden"] });
  applyVisible();

  return {
    reset() {
      positions.clear();
      saveWindowPositions(positions);
      for (const el of windows()) release(el);
    },
    stop() {
      stopping.abort();
      opening.disconnect();
    },
  };
}

/** Name under which the position is saved. Computed only once, since the window may get more classes later. */
function windowKey(el: HTMLElement): string {
  el.dataset.dragKey ??= [...el.classList]
    .filter((name) => !STATE_CLASSES.has(name))
    .sort()
    .join(".");
  return el.dataset.dragKey;
}

function canDragWindows(): boolean {
  return !isTouchUi() && innerWidth > MIN_WIDTH && innerHeight > MIN_HEIGHT;
}

function movedPosition({ start, zoom }: Drag, dx: number, dy: number): WindowPosition {
  return { left: Math.round(start.left + dx / zoom), top: Math.round(start.top + dy / zoom) };
}

/** A place on the screen, as the window's own `left` and `top` give it. */
function ownPosition(el: HTMLElement, left: number, top: number, zoom: number): WindowPosition {
  const parent = el.offsetParent?.getBoundingClientRect();
  return { left: Math.round((left - (parent?.left ?? 0)) / zoom), top: Math.round((top - (parent?.top ?? 0)) / zoom) };
}

function place(el: HTMLElement, { left, top }: WindowPosition): void {
  Object.assign(el.style, {
    left: `${left}px`,
    top: `${top}px`,
    right: "auto",
    bottom: "auto",
    transform: "none",
    margin: "0",
    translate: "none",
  });
  el.classList.add("dragged");
}

function release(el: HTMLElement): void {
  if (!el.classList.contains("dragged")) return;
  for (const property of ["left", "top", "right", "bottom", "transform", "margin", "translate"]) {
    el.style.removeProperty(property);
  }
  el.classList.remove("dragged");
}
