/**
 * For buttons that cost something. They rest from the press until the window is drawn anew, and the second half of a
 * double click never counts: the answer to the first may have come by then, and the button may stand for the next deal.
 */
export function payOnClick(
  button: HTMLButtonElement,
  /** A promise ends with the player's last answer. */
  pay: () => unknown,
  /** Called then: the button lives again when nothing was sent. */
  redraw?: () => void,
): void {
  button.onclick = async ({ detail }) => {
    if (detail === 2) return;
    button.disabled = true;
    await pay();
    redraw?.();
  };
}
