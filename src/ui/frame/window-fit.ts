/**
 * Keeps every open window inside the part of the screen that is free of cut-outs: pushes it there, and gives it a
 * scroll bar when it is too tall. Touches only the maximum sizes and `translate`, so that a window keeps the place that
 * its style sheet or the player gave it.
 */

import { isTextField } from "#control/input/key-focus";
import { zoomOf } from "#platform/page/css-zoom";

export interface Insets {
  top: number;
  right: number;
  bottom: number;
  left: number;
}

export interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

const FIT_SELECTOR = ".game-window, .points-panel, .dialog, .bigmap, .menu-box, .quest-dialog, .hud .panel";
const MARGIN = 6;
const REFIT_MS = 1000;
/** If less than this share of the page is visible, a keyboard is open. The browser's own bars hide less. */
const ABOVE_KEYBOARD = 0.75;

/** `dx` and `dy`: the shift that brings the box inside. `maxW` and `maxH`: the space that it may take there. */
export function fitToViewport(
  box: Box,
  viewWidth: number,
  viewHeight: number,
  insets: Insets,
  margin = MARGIN,
): { dx: number; dy: number; maxW: number; maxH: number } {
  const maxW = Math.max(0, viewWidth - insets.left - insets.right - 2 * margin);
  const maxH = Math.max(0, viewHeight - insets.top - insets.bottom - 2 * margin);
  return {
    dx: shiftInside(box.left, Math.min(box.width, maxW), insets.left + margin, viewWidth - insets.right - margin),
    dy: shiftInside(box.top, Math.min(box.height, maxH), insets.top + margin, viewHeight - insets.bottom - margin),
    maxW,
    maxH,
  };
}

function shiftInside(start: number, size: number, from: number, to: number): number {
  if (start < from) return Math.round(from - start);
  return start + size > to ? Math.round(to - size - start) : 0;
}

function fitWindowToScreen(el: HTMLElement, insets: Insets, viewWidth: number, viewHeight: number): void {
  const { style } = el;
  const scrolled = style.maxHeight || style.maxWidth ? findScrolled(el) : [];
  style.translate = "";
  style.maxHeight = "";
  style.maxWidth = "";
  const natural = placeOf(el);
  if (natural.width === 0 && natural.height === 0) return;

  const { maxW, maxH } = fitToViewport(natural, viewWidth, viewHeight, insets);
  const isTooTall = natural.height > maxH;
  const isTooWide = natural.width > maxW;
  const zoom = zoomOf(el);
  if (isTooTall) style.maxHeight = `${Math.floor(maxH / zoom)}px`;
  if (isTooWide) style.maxWidth = `${Math.floor(maxW / zoom)}px`;
  // Some windows shrink by themselves above a keyboard, and then have to scroll.
  el.classList.toggle("fit-scroll", isTooTall || (isKeyboardOpen() && el.scrollHeight > el.clientHeight));

  const shown = isTooTall || isTooWide ? placeOf(el) : natural;
  const { dx, dy } = fitToViewport(shown, viewWidth, viewHeight, insets);
  if (dx !== 0 || dy !== 0) style.translate = `${Math.round(dx / zoom)}px ${Math.round(dy / zoom)}px`;
  for (const { part, ...place } of scrolled) Object.assign(part, place);
}

/** The box within the page: the Android app lifts the whole page above its keyboard, which must not count. */
function placeOf(el: HTMLElement): Box {
  const { left, top, width, height } = el.getBoundingClientRect();
  return { left, top: top - document.body.getBoundingClientRect().top, width, height };
}

/** Scroll positions in the window. The browser resets them while the maximum size is removed for measuring. */
function findScrolled(el: HTMLElement): { part: Element; scrollLeft: number; scrollTop: number }[] {
  return [el, ...el.querySelectorAll("*")].flatMap((part) => {
    const { scrollLeft, scrollTop } = part;
    return scrollLeft !== 0 || scrollTop !== 0 ? [{ part, scrollLeft, scrollTop }] : [];
  });
}

/** What notches, rounded corners and a phone's bars take from the screen. */
export function safeInsets(): Insets {
  const style = getComputedStyle(document.documentElement);
  const read = (side: string): number => Number.parseFloat(style.getPropertyValue(`--safe-${side}`)) || 0;
  return { top: read("top"), right: read("right"), bottom: read("bottom"), left: read("left") };
}

/** True for a changed window, and for a part of one that is shown or hidden. */
function changesSize({ target, attributeName }: MutationRecord): boolean {
  if (!(target instanceof Element)) return false;
  return attributeName === "hidden" ? target.closest(FIT_SELECTOR) !== null : target.matches(FIT_SELECTOR);
}

/** Once at the start of the page, on the element `ui`; the result removes it. */
export function installWindowFitting(root: HTMLElement): () => void {
  const stopping = new AbortController();
  let frame = 0;
  const refit = (): void => {
    frame = 0;
    let insets: Insets | null = null; // read only when a window is open, because this forces a layout
    for (const el of root.querySelectorAll<HTMLElement>(FIT_SELECTOR)) {
      // A nested panel moves with the window around it.
      const isOwn = !el.parentElement?.closest(FIT_SELECTOR);
      if (!isOwn || el.closest("[hidden]") || el.getClientRects().length === 0) continue;
      insets ??= safeInsets();
      fitWindowToScreen(el, insets, innerWidth, innerHeight);
    }
  };
  const schedule = (): void => {
    frame ||= requestAnimationFrame(refit);
  };

  const children = new MutationObserver(schedule);
  children.observe(root, { childList: true });
  const states = new MutationObserver((changes) => {
    if (changes.some(changesSize)) schedule();
  });
  states.observe(root, { subtree: true, attributeFilter: ["hidden", "class"] });
  for (const change of ["resize", "orientationchange"]) {
    addEventListener(change, schedule, { signal: stopping.signal });
  }
  // The keyboard has come or gone.
  window.visualViewport?.addEventListener(
    "resize",
    () => {
      schedule();
      requestAnimationFrame(showTypedField);
    },
    { signal: stopping.signal },
  );
  // While its opening animation runs, a window is measured too small.
  root.addEventListener("animationend", schedule, { signal: stopping.signal });
  const timer = setInterval(schedule, REFIT_MS);
  schedule();
  return () => {
    stopping.abort();
    children.disconnect();
    states.disconnect();
    clearInterval(timer);
    cancelAnimationFrame(frame);
  };
}

function isKeyboardOpen(): boolean {
  const { height: seen, scale } = window.visualViewport ?? { height: innerHeight, scale: 1 };
  return seen * scale < ABOVE_KEYBOARD * innerHeight;
}

/** Whether the keyboard has pushed this height of the page out of sight, which `elementFromPoint` doesn't tell. */
export function isBehindKeyboard(y: number): boolean {
  const { offsetTop, height } = window.visualViewport ?? { offsetTop: 0, height: innerHeight };
  return isKeyboardOpen() && (y < offsetTop || y > offsetTop + height);
}

/** Scrolls to the focused field, and to the button that sends it if there is room for both. */
function showTypedField(): void {
  const field = document.activeElement;
  if (!isTextField(field)) return;
  field.closest("form")?.querySelector("button")?.scrollIntoView({ block: "nearest" });
  field.scrollIntoView({ block: "nearest" });
}
