import { onPress } from "./on-press";

/** For buttons that cost something: disabled from the click until the window is redrawn, so that nobody pays twice. */
export function payOnClick(
  button: HTMLButtonElement,
  /** May return a promise that settles once the player has answered the last question. */
  pay: () => unknown,
  /** Called after `pay`, to enable the button again when nothing was sent. */
  redraw?: () => void,
): void {
  onPress(button, async () => {
    button.disabled = true;
    await pay();
    redraw?.();
  });
}
