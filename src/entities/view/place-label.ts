/** Moves a tag over the canvas. Hundreds are placed in each frame, and writing a style is costly. */

import type { ScreenPoint } from "../../session/camera/screen-point";

const places = new WeakMap<HTMLElement, { x: number; y: number }>();

/** `point`: the middle of its lower edge. */
export function placeLabel(label: HTMLElement, { x, y }: Readonly<ScreenPoint>): void {
  let place = places.get(label);
  if (!place) {
    place = { x: Number.NaN, y: Number.NaN };
    places.set(label, place);
  }
  const tenthX = Math.round(x * 10);
  const tenthY = Math.round(y * 10);
  if (place.x === tenthX && place.y === tenthY) return;
  place.x = tenthX;
  place.y = tenthY;
  label.style.transform = `translate(${tenthX / 10}px, ${tenthY / 10}px)`;
}
