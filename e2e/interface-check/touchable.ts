/**
 * Finds what can be pressed and scrolled, and what covers it. These functions run in the page, so each stands on its
 * own; `rememberTouches` runs first, before the page's scripts, and keeps what the others share.
 */

interface Place {
  button: Element;
  x: number;
  y: number;
  isMiddle: boolean;
  /** What the press has hit; undefined before it. */
  hit?: Element | null;
  isMissed?: boolean;
  /** A finger has pressed it, but no click has followed yet. */
  isUnheard?: boolean;
}

interface Memory {
  places: Place[];
  lists: HTMLElement[];
  sliders: { slider: HTMLInputElement; value: string }[];
  /**
   * Selector of what the player has opened and of questions that wait for an answer: they may cover everything else.
   */
  opened: string;
  /** While true, presses are recorded here and don't reach the page. */
  isFeeling: boolean;
  /** The first finger only rests, the others press. */
  hasRestingFinger: boolean;
  /** Decides at once whether the press has missed: a window may replace its rows at any time. */
  press(place: Place, hit: Element | null): void;
  /** Whether two windows may not overlap: those that are used together never may, others only on small screens. */
  standApart(a: Element | null, b: Element | null): boolean;
  /** The element's box without what its scrolling parents and the screen cut off. */
  shownBox(element: Element): Box;
  /** The same for a box inside `holder`, such as a line of text. */
  shownPart(box: Box, holder: Element | null): Box;
  /** By how many pixels two boxes overlap, in the direction in which it is less. */
  overlap(a: Box, b: Box): number;
}

type Box = Record<"left" | "top" | "right" | "bottom", number>;

declare global {
  interface Window {
    touches: Memory;
  }
}

export function rememberTouches(): void {
  const OPENED =
    ".game-window, .points-panel, .quest-dialog, .dialog-back, .menu-back, .death, .arena-result, .war-result, " +
    ".touch-menu, .onb-emote-menu, .autopot-panel, .bulk-box, .wh-overlay, .pt-menu, .undo-bar, .friend-prompt, .tc-chat-open .chat, .tc-menu-open .hud-buttons";
  const orders = new Map<Element, number>();
  let last = 0;
  const look = (): void => {
    const shown = new Set([...document.querySelectorAll(OPENED)].filter((part) => part.checkVisibility()));
    for (const part of orders.keys()) if (!shown.has(part)) orders.delete(part);
    for (const part of shown) if (!orders.has(part)) orders.set(part, ++last);
  };
  new MutationObserver(look).observe(document, {
    subtree: true,
    childList: true,
    attributeFilter: ["hidden", "class"],
  });

  window.touches = {
    places: [],
    lists: [],
    sliders: [],
    opened: OPENED,
    isFeeling: false,
    hasRestingFinger: false,
    press(place, hit) {
      const { button } = place;
      place.hit = hit;
      const isScrolledUnder = hit?.closest(".sz-labels") && (button.closest(".sz-track")?.scrollLeft ?? 0) > 0;
      const isUnderHint = hit?.closest("body:not(.touch-ui) .onb-hint"); // a hint has to stand beside what it explains
      place.isMissed = button.isConnected && !button.contains(hit) && !isScrolledUnder && !isUnderHint;
      if (!place.isMissed || !hit) return;
      look(); // a resize shows and hides parts without any mutation
      const [below, above] = [button.closest(OPENED), hit.closest(OPENED)];
      // A hint that appears while a window is open stays below it.
      const since = below && !below.matches(".onb-hint") ? orders.get(below) : undefined;
      const isLater = above !== null && above !== below && orders.get(above)! > (since ?? 0);
      // A menu inside a window may cover what it belongs to, but not the rest of the window.
      const home = above?.parentElement;
      const isAstray = below !== null && home?.closest(OPENED) === below && !home.contains(button);
      if (isLater && !isAstray && !touches.standApart(above, below)) place.isMissed = false;
    },
    standApart(a, b) {
      const isRoomy = innerWidth >= 1200 && innerHeight > 520;
      const kind = isRoomy
        ? ".game-window, .points-panel"
        : ".inventory, .smith, .merchant, .market, .storage-win, .trade, .pet-window";
      return a !== null && b !== null && a.matches(kind) && b.matches(kind);
    },
    shownBox: (element) => touches.shownPart(element.getBoundingClientRect(), element.parentElement),
    shownPart({ left, top, right, bottom }, inside) {
      const box = { left: Math.max(0, left), top: Math.max(0, top), right, bottom };
      box.right = Math.min(right, innerWidth);
      box.bottom = Math.min(bottom, innerHeight);
      for (let holder = inside; holder; holder = holder.parentElement) {
        const { overflowX, overflowY } = getComputedStyle(holder);
        if (overflowX === "visible" && overflowY === "visible") continue;
        const edge = holder.getBoundingClientRect();
        const zoom = holder.currentCSSZoom;
        const [left, top] = [edge.left + holder.clientLeft * zoom, edge.top + holder.clientTop * zoom];
        box.left = Math.max(box.left, left);
        box.right = Math.min(box.right, left + holder.clientWidth * zoom);
        if (overflowY === "visible") continue; // only its sides are cut
        box.top = Math.max(box.top, top);
        box.bottom = Math.min(box.bottom, top + holder.clientHeight * zoom);
      }
      return box;
    },
    overlap: (a, b) =>
      Math.min(
        Math.min(a.right, b.right) - Math.max(a.left, b.left),
        Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top),
      ),
  };
  const { touches } = window;
  const press = ({ target, pointerType, isPrimary }: PointerEvent): void => {
    const isFinger = pointerType === "touch";
    if (isFinger && isPrimary && touches.hasRestingFinger) return;
    const place = touches.places.find(({ hit }) => hit === undefined);
    if (!place) return;
    touches.press(place, target as Element);
    place.isUnheard = isFinger && place.button.contains(target as Element) && !place.button.matches("[type=range]");
  };
  /** Finds the place by its button: browsers may move the click of a finger away from the middle. */
  const hear = ({ target }: MouseEvent): void => {
    const place = touches.places.find(({ button, isUnheard }) => isUnheard && button.contains(target as Element));
    if (place) place.isUnheard = false;
  };
  // Touch events still reach the page: it only turns them into clicks, which don't get through.
  for (const type of [
    ...["pointerdown", "pointermove", "pointerup", "pointercancel", "mousedown", "mousemove", "mouseup"],
    ...["click", "dblclick", "contextmenu"],
  ]) {
    const feel = (event: Event): void => {
      if (!touches.isFeeling) return;
      event.stopImmediatePropagation();
      if (event.cancelable) event.preventDefault();
      if (type === "pointerdown") press(event as PointerEvent);
      if (type === "click") hear(event as MouseEvent);
    };
    addEventListener(type, feel, { capture: true, passive: false });
  }
  // Fields don't get the focus either: a phone's keyboard would open and move what is pressed next.
  const { focus } = HTMLElement.prototype;
  HTMLElement.prototype.focus = function (options) {
    if (!touches.isFeeling) focus.call(this, options);
  };
}

/**
 * Finds the middle of every visible button, and four places near its edges. Presses take long, so only the middles will
 * be pressed; for the others, `elementFromPoint` tells what a press would hit. Returns a key for each middle.
 */
export function findMiddles(hasRestingFinger: boolean): string[] {
  const { touches } = window;
  touches.hasRestingFinger = hasRestingFinger;
  const all = document.querySelectorAll<HTMLElement>("body *");
  const isButton = (element: Element | null): boolean =>
    element !== null &&
    (element.matches("button, input, select, textarea, a, .skill, .item-slot") ||
      getComputedStyle(element).cursor === "pointer");
  touches.places = [...all].flatMap((button) => {
    if (!isButton(button) || isButton(button.parentElement) || button.matches(":disabled, .ignores-clicks, .labels *"))
      return [];
    if (!button.checkVisibility({ opacityProperty: true, visibilityProperty: true })) return [];
    const { left, top, width, height } = button.getClientRects()[0]!; // the first line of a wrapped link
    const shown = touches.shownBox(button);
    const edge = getComputedStyle(button).display === "inline" ? 0.2 : 0.4; // lines of text touch each other
    return [
      [0, 0],
      [-0.4, 0],
      [0.4, 0],
      [0, -edge],
      [0, edge],
    ].flatMap(([across = 0, down = 0]): Place[] => {
      const x = left + width * (0.5 + across);
      const y = top + height * (0.5 + down);
      const isShown = x > shown.left + 1 && x < shown.right - 1 && y > shown.top + 1 && y < shown.bottom - 1;
      if (!isShown) return [];
      const place: Place = { button, x, y, isMiddle: across === 0 && down === 0 };
      touches.press(place, document.elementFromPoint(x, y));
      return [place];
    });
  });
  return touches.places.flatMap(({ button, x, y, isMiddle, isMissed }) =>
    isMiddle ? [`${button.className} ${Math.round(x)} ${Math.round(y)} ${isMissed ? "missed" : ""}`] : [],
  );
}

/**
 * `mayPress` tells for each middle whether it may be pressed. Returns the places that will be: not those of covered
 * buttons, because a press on the scroll bar above one would move the others.
 */
export function awaitPresses(mayPress: boolean[]): { x: number; y: number }[] {
  const { touches } = window;
  const middles = touches.places.filter(({ isMiddle }) => isMiddle);
  const pressed = middles.filter(({ button, hit = null }, index) => mayPress[index] && button.contains(hit));
  for (const place of pressed) delete place.hit;
  touches.isFeeling = pressed.length > 0;
  return pressed.map(({ x, y }) => ({ x, y }));
}

/**
 * Buttons whose press hit something else, or that got no click. What was opened later may cover them, unless two
 * windows overlap that have to stand apart.
 */
export async function findMissedButtons(): Promise<string[]> {
  const MOST = 5;
  const { touches } = window;
  // Some events of a touch reach the page late.
  const isLate = (): boolean => touches.places.some(({ hit, isUnheard }) => hit === undefined || isUnheard);
  const until = performance.now() + 1000;
  while (isLate() && performance.now() < until) await new Promise(requestAnimationFrame);
  touches.isFeeling = false;
  const name = (element: Element | null): string => {
    if (!element) return "nothing";
    const words = element.ariaLabel || element.textContent?.trim().replaceAll(/\s+/g, " ").slice(0, 24);
    return `.${[...element.classList].slice(0, 2).join(".") || element.tagName.toLowerCase()}${words ? ` "${words}"` : ""}`;
  };
  const missed = new Map<Element, { by: Element | null; times: number }>();
  for (const { button, hit: by = null, isMissed = true } of touches.places) {
    if (isMissed) missed.set(button, { by, times: (missed.get(button)?.times ?? 0) + 1 });
  }
  // Skips buttons that are partly covered by a window: the whole fingertip doesn't fit on the rest.
  const isInSight = (button: Element): boolean =>
    touches.places.every((place) => place.button !== button || button.contains(place.hit ?? null));
  const faults = [
    ...[...missed].map(
      ([button, { by, times }]) => `a press on ${name(button)} hits ${name(by)} at ${times} of 5 places`,
    ),
    ...touches.places
      .filter(({ button, isUnheard }) => isUnheard && button.isConnected && isInSight(button))
      .map(
        ({ button }) =>
          `${touches.hasRestingFinger ? "while one finger rests, another one" : "a finger"} presses ${name(button)} in vain`,
      ),
  ];
  return faults.length > MOST ? [...faults.slice(0, MOST), `and ${faults.length - MOST} more`] : faults;
}

/** All lists that can scroll. */
export function findLists(): { name: string; place: string }[] {
  const { touches } = window;
  touches.lists = [...document.querySelectorAll<HTMLElement>("body *")].filter((list) => {
    const { overflowY } = getComputedStyle(list);
    return (overflowY === "auto" || overflowY === "scroll") && list.checkVisibility() && list.lastElementChild;
  });
  return touches.lists.map((list) => {
    const name = `.${[...list.classList].slice(0, 2).join(".")}`;
    const { x, y, width, height } = list.getBoundingClientRect();
    return { name, place: [name, list.scrollHeight, ...[x, y, width, height].map(Math.round)].join(" ") };
  });
}

export interface Grip {
  /** Where to take hold of the list; null when its last row is in sight. */
  at: { x: number; y: number } | null;
  /** How far all lists have been scrolled, in sum: the finger may move one that lies inside this list. */
  scrolled: number;
  /** What is still hidden, in pixels. */
  hidden: number;
}

export function findGrip(index: number): Grip {
  const { touches } = window;
  const list = touches.lists[index]!;
  const scrolled = touches.lists.reduce((sum, { scrollTop }) => sum + scrollTop, 0);
  const rows = [...list.children].filter((row) => row.checkVisibility());
  const ends = rows.map((row) => row.getBoundingClientRect().bottom);
  const end = Math.max(...ends);
  const row = rows[ends.indexOf(end)];
  if (!row) return { at: null, scrolled, hidden: 0 };
  const hidden = Math.round(end - touches.shownBox(row).bottom);
  if (hidden <= 4) return { at: null, scrolled, hidden };

  const { left, top, right, bottom } = touches.shownBox(list);
  const places = [0.5, 0.7, 0.3, 0.85, 0.15].flatMap((down) =>
    [0.5, 0.3, 0.7, 0.1].map((across) => ({ x: left + (right - left) * across, y: top + (bottom - top) * down })),
  );
  const at = places.find(({ x, y }) => {
    const hit = document.elementFromPoint(x, y);
    return hit && list.contains(hit) && !hit.closest("input, select, textarea, canvas, .sz-track");
  });
  return { at: at ?? null, scrolled, hidden: at ? hidden : 0 };
}

/**
 * The left end of every visible slider in a scrolling list. The slider's thumb usually stands elsewhere, and would
 * jump.
 */
export function findSliders(): { x: number; y: number }[] {
  const { touches } = window;
  const sliders = [...document.querySelectorAll<HTMLInputElement>("body [type=range]")].filter((slider) =>
    touches.lists.some((list) => list.contains(slider) && list.scrollHeight > list.clientHeight),
  );
  const seen = sliders.flatMap((slider) => {
    const { left, top, right, bottom } = touches.shownBox(slider);
    const at = { x: left + 4, y: (top + bottom) / 2 };
    const isSeen = slider.checkVisibility() && right > left && document.elementFromPoint(at.x, at.y) === slider;
    return isSeen ? [{ slider, at, value: slider.value }] : [];
  });
  touches.sliders = seen;
  return seen.map(({ at }) => at);
}

/** Whether a swipe that began on a slider has moved it. A busy machine recognises the swipe late, and sets it back. */
export async function findMovedSlider(index: number): Promise<string[]> {
  const { slider, value } = window.touches.sliders[index]!;
  const until = performance.now() + 1500;
  for (let frame = 0; frame < 2 || (slider.value !== value && performance.now() < until); frame++) {
    await new Promise(requestAnimationFrame);
  }
  return slider.value === value ? [] : [`a swipe that begins on a slider sets it from ${value} to ${slider.value}`];
}

/** A busy machine scrolls late. */
export async function waitForMove(scrolled: number): Promise<void> {
  const until = performance.now() + 1500;
  while (performance.now() < until) {
    await new Promise(requestAnimationFrame);
    if (window.touches.lists.reduce((sum, { scrollTop }) => sum + scrollTop, 0) !== scrolled) return;
  }
}

/** Skips the middle of a long list once it has been seen to scroll. */
export function skipRows(): void {
  for (const list of window.touches.lists) {
    const rest = list.scrollHeight - list.clientHeight - list.scrollTop;
    if (list.scrollTop > 0 && rest > 200) list.scrollTop += rest - 60;
  }
}

/** Whether lists lose their place when windows are fitted into the screen again, which happens all the time. */
export async function isTakenBack(): Promise<boolean> {
  const { lists } = window.touches;
  const places = lists.map(({ scrollTop }) => scrollTop);
  dispatchEvent(new Event("resize"));
  for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
  return lists.some(({ scrollTop }, index) => scrollTop !== places[index]);
}

export function scrollBack(): void {
  for (const list of window.touches.lists) list.scrollTop = 0;
}
