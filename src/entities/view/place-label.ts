/** Moves a tag over the canvas. Hundreds are placed in each frame, and writing a style is costly. */

import type { ScreenPoint } from "../../session/camera/screen-point";

const places = new WeakMap<HTMLElement, { x: number; y: number }>();

/** `point`: the middle of its lower edge. */
export function placeLabel(label: HTMLElement, { x, y }: Readonly<ScreenPoint>): void {
  moveLabel(label, Math.round(x * 10), Math.round(y * 10));
}

/** In whole tenths of a pixel, which cost no memory on their way here. Less than half a pixel is no move. */
export function moveLabel(label: HTMLElement, tenthX: number, tenthY: number): void {
  let place = places.get(label);
  if (!place) {
    place = { x: Number.MIN_SAFE_INTEGER, y: 0 };
    places.set(label, place);
  }
  if (Math.abs(place.x - tenthX) < 5 && Math.abs(place.y - tenthY) < 5) return;
  place.x = tenthX;
  place.y = tenthY;
  label.style.transform = `translate(${tenthX / 10}px, ${tenthY / 10}px)`;
}
