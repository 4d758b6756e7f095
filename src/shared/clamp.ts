/** Where the bounds cross, the lower one holds: a window wider than the screen keeps its left edge in sight. */
export function clamp(value: number, min: number, max: number): number {
  return Math.max(min, Math.min(max, value));
}

export function clamp01(value: number): number {
  return Math.max(0, Math.min(1, value));
}
