/** Moves a label of the page over the canvas. */
import type { ScreenPoint } from "./screen-point";

const written = new WeakMap<HTMLElement, string>();

/** `point`: the middle of its lower edge. */
export function placeLabel(label: HTMLElement, { x, y }: Readonly<ScreenPoint>): void {
  const transform = `translate(${x.toFixed(1)}px, ${y.toFixed(1)}px)`;
  if (written.get(label) === transform) return;
  written.set(label, transform);
  label.style.transform = transform;
}
