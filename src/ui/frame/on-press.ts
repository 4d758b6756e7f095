/** The second half of a double click never counts: by then something else may lie under the pointer. */
export function onPress(el: HTMLElement, act: () => void): void {
  el.onclick = ({ detail }) => {
    if (detail !== 2) act();
  };
}

/** Half a second without a press: whoever goes on clicking is still fighting. */
export const CALM_MS = 500;

/** For what appears by itself: its `buttons` sleep while the player presses on and on where they have come up. */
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
 * Call it with each drawing of buttons that change by themselves. Answers come late, and whoever presses once more would
 * press what has moved up. `places`: which button stands where. `about`: the player has called for other buttons when
 * it changes, and can press them at once.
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
