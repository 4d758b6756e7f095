import type { KitPoint } from "./kit-pose";

export function subtract(a: KitPoint, b: KitPoint): KitPoint {
  return [a[0] - b[0], a[1] - b[1], a[2] - b[2]];
}

export function dot(a: KitPoint, b: KitPoint): number {
  return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}

export function cross(a: KitPoint, b: KitPoint): KitPoint {
  return [a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]];
}

/** A vector without length stays one. */
export function normalize(v: KitPoint): KitPoint {
  const length = Math.hypot(...v) || 1;
  return [v[0] / length, v[1] / length, v[2] / length];
}
