/** The second half of a double click never counts: by then something else may lie under the pointer. */
export function onPress(el: HTMLElement, act: () => void): void {
  el.onclick = ({ detail }) => {
    if (detail !== 2) act();
  };
}

/** Half a second without a press: whoever goes on clicking is still fighting. */
const CALM_MS = 500;

/** For what appears by itself: its `buttons` sleep while the player presses on and on where they have come up. */
export function wakeWhenCalm(el: HTMLElement, buttons: HTMLElement): void {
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
  buttons.classList.add("waking");
}
