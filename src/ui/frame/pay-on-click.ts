import { onPress } from "./on-press";

/** For buttons that cost something: they rest from the press until the window is drawn anew. */
export function payOnClick(
  button: HTMLButtonElement,
  /** May return a promise that settles once the player has answered the last question. */
  pay: () => unknown,
  /** Called then: the button lives again when nothing was sent. */
  redraw?: () => void,
): void {
  onPress(button, async () => {
    button.disabled = true;
    await pay();
    redraw?.();
  });
}
