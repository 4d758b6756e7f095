/** The second half of a double click never counts: by then something else may lie under the pointer. */
export function onPress(el: HTMLElement, act: () => void): void {
  el.onclick = ({ detail }) => {
    if (detail !== 2) act();
  };
}

/** Clicks that follow each other faster than this still belong to the fight. */
export const CALM_MS = 500;

/** For what appears by itself: `buttons` ignore a series of fast clicks, which is meant for the fight below. */
export function enableWhenClicksPause(el: HTMLElement, buttons: HTMLElement): void {
  let lastPress = performance.now();
  let isMeant = true;
  const onPointer = ({ timeStamp }: PointerEvent) => {
    isMeant = timeStamp - lastPress > CALM_MS;
    lastPress = timeStamp;
  };
  const onClick = (event: MouseEvent) => {
    if (!isMeant) event.stopPropagation();
  };
  el.addEventListener("pointerdown", onPointer, true);
  buttons.addEventListener("click", onClick, true);
  buttons.classList.add("ignores-clicks");
}

/** For this long after buttons have changed places, a press may still be meant for what stood there before. */
const SETTLES_MS = 500;
const settling = new WeakMap<HTMLElement, { about: unknown; places: string; until: number }>();

/**
 * Call it whenever buttons are drawn that change by themselves. When `places` (which button stands where) differs,
 * clicks are ignored for a moment: a second click would hit the button that has just moved under the pointer. When
 * `about` differs, the player has asked for other buttons and can press them at once.
 */
export function settle(el: HTMLElement, about: unknown, places: string): void {
  const last = settling.get(el);
  const isSame = last !== undefined && last.about === about;
  if (isSame && last.places === places) return;
  settling.set(el, { about, places, until: isSame ? performance.now() + SETTLES_MS : 0 });
  if (last) return;
  const onClick = (event: MouseEvent) => {
    if (performance.now() < settling.get(el)!.until) event.stopPropagation();
  };
  el.addEventListener("click", onClick, true);
}
