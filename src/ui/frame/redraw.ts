import { isTextField } from "#control/input/key-focus";
import { isUnderFinger } from "#control/input/touch-clicks";

/** Drawings of a window that wait until the player lets go of it. */
const waiting = new WeakMap<HTMLElement, (() => void)[]>();
const LOOK_MS = 30;

/**
 * Redraws a window that the player may be using. While a button is pressed, the redraw waits, since replacing the
 * button would lose the click. A text field keeps the focus.
 */
export function redrawFor(root: HTMLElement, draw: () => void): void {
  const queue = waiting.get(root);
  if (queue) queue.push(draw);
  else if (isPressed(root)) {
    waiting.set(root, [draw]);
    setTimeout(drawWaiting, LOOK_MS, root);
  } else drawAround(document.activeElement, draw);
}

function isPressed(root: HTMLElement): boolean {
  return isUnderFinger(root) || root.querySelector(":active, .pressed") !== null;
}

function drawWaiting(root: HTMLElement): void {
  if (isPressed(root)) {
    setTimeout(drawWaiting, LOOK_MS, root);
    return;
  }
  const queue = waiting.get(root) ?? [];
  waiting.delete(root);
  for (const draw of queue) drawAround(document.activeElement, draw);
}

/** A text field that is removed and inserted again loses the keyboard focus, but not its text. */
function drawAround(focused: Element | null, draw: () => void): void {
  draw();
  if (focused !== document.activeElement && isTextField(focused) && focused.isConnected) focused.focus();
}
