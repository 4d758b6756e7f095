/** How loud something this far away is: 1 up to 4 m, 0 from 40 m on. */
import { clamp01 } from "#shared/clamp";

export function distanceGain(metres: number): number {
  return clamp01(1 - (metres - 4) / 36);
}
