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

/** What was drawn last, and the page time from which it takes clicks. */
const drawn = new WeakMap<EventTarget, { about: unknown; places: string; clicksFrom: number }>();

/**
 * Call it whenever buttons are drawn that change by themselves. When `places` (which button stands where) differs,
 * clicks are ignored for a moment: a second click would hit the button that has just moved under the pointer. When
 * `about` differs, the player has asked for other buttons and can press them at once.
 */
export function ignoreClicksWhenMoved(el: HTMLElement, places: string, about?: unknown): void {
  const last = drawn.get(el);
  const isSame = last !== undefined && last.about === about;
  if (isSame && last.places === places) return;
  const now = { about, places, clicksFrom: isSame ? Number.POSITIVE_INFINITY : 0 };
  drawn.set(el, now);
  el.addEventListener("click", ignoreEarlyClick, true);
  if (!isSame) return;
  // Counted from the end of the drawing: only then does the player see the change.
  setTimeout(() => {
    now.clicksFrom = performance.now() + REACTION_MS;
  });
}

function ignoreEarlyClick(event: MouseEvent): void {
  if (performance.now() < (drawn.get(event.currentTarget!)?.clicksFrom ?? 0)) event.stopPropagation();
}
