import { onPress } from "./on-press";

/** For buttons that cost something: they rest from the press until the window is drawn anew. */
export function payOnClick(
  button: HTMLButtonElement,
  /** A promise ends with the player's last answer. */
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
