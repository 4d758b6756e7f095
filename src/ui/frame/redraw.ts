import { isTextField } from "#control/input/key-focus";
import { isUnderFinger } from "#control/input/touch-clicks";

/** Drawings of a window that wait until the player lets go of it. */
const waiting = new WeakMap<HTMLElement, (() => void)[]>();
const LOOK_MS = 30;

/**
 * Changes a window under the player's hands. What is pressed stays until it is let go, since a new button under the
 * pointer would lose the click; and whoever writes goes on writing.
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

/** A field that is taken out and put in again loses the keys, but not what was typed. */
function drawAround(focused: Element | null, draw: () => void): void {
  draw();
  if (focused !== document.activeElement && isTextField(focused) && focused.isConnected) focused.focus();
}
