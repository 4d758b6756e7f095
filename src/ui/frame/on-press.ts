/** The second half of a double click never counts: by then something else may lie under the pointer. */
export function onPress(el: HTMLElement, act: (event: MouseEvent) => void): void {
  el.onclick = (event) => {
    if (event.detail !== 2) act(event);
  };
}

/** A click that follows this soon on another one may not be meant. */
export const CALM_MS = 500;
/** Nobody reacts to a change sooner: an earlier click was aimed at what lay there before. */
export const REACTION_MS = 250;

/**
 * For what appears by itself: `buttons` ignore a series of fast clicks on `el`, which is meant for the fight below.
 * `buttons` may also be a single button.
 */
export function enableWhenClicksPause(el: HTMLElement, buttons: HTMLElement): void {
  let lastPress = performance.now();
  let isMeant = true;
  const onPointer = ({ timeStamp }: PointerEvent) => {
    isMeant = timeStamp - lastPress > CALM_MS;
    lastPress = timeStamp;
  };
  const onClick = (event: MouseEvent) => {
    if (!isMeant) event.stopImmediatePropagation();
  };
  el.addEventListener("pointerdown", onPointer, true);
  buttons.addEventListener("click", onClick, true);
  buttons.classList.add("ignores-clicks");
}

/** What was drawn last, the page time from which it takes clicks, and whether the last press began before. */
const drawn = new WeakMap<EventTarget, { about: unknown; places: string; clicksFrom: number; isEarly: boolean }>();

/**
 * Call it whenever buttons are drawn that change by themselves. When `places` (which button stands where) differs,
 * clicks are ignored for a moment: a second click would hit the button that has just moved under the pointer. When
 * `about` differs, the player has asked for other buttons and can press them at once.
 */
export function ignoreClicksWhenMoved(el: HTMLElement, places: string, about?: unknown): void {
  const last = drawn.get(el);
  const isSame = last !== undefined && last.about === about;
  if (isSame && last.places === places) return;
  const now = { about, places, clicksFrom: isSame ? Number.POSITIVE_INFINITY : 0, isEarly: false };
  drawn.set(el, now);
  for (const type of ["pointerdown", "click"] as const) el.addEventListener(type, ignoreEarlyPress, true);
  if (!isSame) return;
  // Counted from the end of the drawing: only then does the player see the change.
  setTimeout(() => {
    now.clicksFrom = performance.now() + REACTION_MS;
  });
}

/** The player aims before he presses, but the click comes only when he lets go. */
function ignoreEarlyPress(event: Event): void {
  const shown = drawn.get(event.currentTarget!)!;
  const isEarly = performance.now() < shown.clicksFrom;
  if (event.type === "click" && (isEarly || shown.isEarly)) event.stopPropagation();
  shown.isEarly = isEarly && event.type === "pointerdown";
}
