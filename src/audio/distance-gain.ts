/** How loud something this far away is: 1 up to 4 m, 0 from 40 m on. */
export function distanceGain(metres: number): number {
  return Math.min(1, Math.max(0, 1 - (metres - 4) / 36));
}
