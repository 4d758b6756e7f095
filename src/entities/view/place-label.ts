/**
 * Moves a tag over the canvas. Hundreds are placed in each frame, and a new text for each would cost more than all else
 * that is done for it: so both directions have a style of their own, with one text for each half pixel.
 */

import type { ScreenPoint } from "#control/camera/screen-point";
import { clamp } from "#shared/clamp";

interface LabelPlace {
  style: CSSStyleDeclaration;
  x: number;
  y: number;
}

/** Half pixels: beyond any screen. */
const FAR = 20_000;

const places = new WeakMap<HTMLElement, LabelPlace>();
const textsAcross = new Map<number, string>();
const textsDown = new Map<number, string>();

/** `point`: the middle of its lower edge. */
export function placeLabel(label: HTMLElement, { x, y }: Readonly<ScreenPoint>): void {
  moveLabel(label, Math.round(x * 2), Math.round(y * 2));
}

/** In half pixels: whole numbers cost no memory on their way here. */
export function moveLabel(label: HTMLElement, halfX: number, halfY: number): void {
  let place = places.get(label);
  if (!place) {
    place = { style: label.style, x: Number.MIN_SAFE_INTEGER, y: Number.MIN_SAFE_INTEGER };
    places.set(label, place);
  }
  if (place.x !== halfX) {
    place.x = halfX;
    place.style.translate = textFor(textsAcross, halfX, acrossText);
  }
  if (place.y !== halfY) {
    place.y = halfY;
    place.style.transform = textFor(textsDown, halfY, downText);
  }
}

function textFor(texts: Map<number, string>, half: number, write: (pixels: number) => string): string {
  const near = clamp(half, -FAR, FAR);
  let text = texts.get(near);
  if (text === undefined) {
    text = write(near / 2);
    texts.set(near, text);
  }
  return text;
}

function acrossText(pixels: number): string {
  return `${pixels}px`;
}

function downText(pixels: number): string {
  return `translate(-50%, -100%) translateY(${pixels}px)`;
}
