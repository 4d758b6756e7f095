import type { Point } from "#shared/protocol/words";

export function distance(a: Point, b: Point): number {
  return Math.hypot(a.x - b.x, a.z - b.z);
}

/** From -π to π. */
export function facingDifference(a: number, b: number): number {
  const turn = (a - b) % (2 * Math.PI);
  if (turn > Math.PI) return turn - 2 * Math.PI;
  return turn < -Math.PI ? turn + 2 * Math.PI : turn;
}
