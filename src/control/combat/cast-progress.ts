/** 0 to 1; null when the cast is over or has no length. */
export function castProgress(now: number, start: number, lengthMs: number): number | null {
  if (lengthMs <= 0 || now - start >= lengthMs) return null;
  return Math.max(0, (now - start) / lengthMs);
}
