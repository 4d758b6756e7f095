/** What a finger or a mouse on an item is up to, told by time and distance. */

/** `lift`: held long enough to be dragged. `scroll`: a finger that moves before that scrolls the list. */
export type DragPhase = "press" | "lift" | "drag" | "scroll";

export const LONG_PRESS_MS = 420;
/** Pixels that a press may move and still count as held: fingers are never quite still. */
const TOUCH_SLACK = 9;
const MOUSE_SLACK = 4;
const PRIMARY_BUTTON = 1;

export function touchPhase(phase: DragPhase, elapsedMs: number, distance: number, draggable: boolean): DragPhase {
  const hasMoved = distance > TOUCH_SLACK;
  if (phase === "press") {
    if (hasMoved) return "scroll";
    return elapsedMs >= LONG_PRESS_MS ? "lift" : "press";
  }
  return phase === "lift" && hasMoved && draggable ? "drag" : phase;
}

/** `buttons` as a mouse event tells them. */
export function mousePhase(phase: DragPhase, distance: number, buttons: number): DragPhase {
  if ((buttons & PRIMARY_BUTTON) === 0) return "scroll";
  if (phase === "drag" || phase === "scroll") return phase;
  return distance > MOUSE_SLACK ? "drag" : "press";
}

const BESIDE = 14;
const EDGE = 8;

/** Beside the finger, and inside the screen. */
export function menuPlace(
  x: number,
  y: number,
  width: number,
  height: number,
  viewWidth: number,
  viewHeight: number,
): { left: number; top: number } {
  const right = x + BESIDE;
  const left = right + width > viewWidth - EDGE ? x - width - BESIDE : right;
  const top = Math.min(y - height / 2, viewHeight - height - EDGE);
  return { left: Math.max(EDGE, left), top: Math.max(EDGE, top) };
}
