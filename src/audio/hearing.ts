/** How loud something is at a distance, from 1 down to 0. */
import { clamp01 } from "#shared/clamp";

/** Sounds that are fainter than this are not played. */
export const FAINTEST_GAIN = 0.03;

/** 1 up to 4 m, 0 from 40 m on. */
export function distanceGain(metres: number): number {
  return clamp01(1 - (metres - 4) / 36);
}

/** For sounds that must carry far: 1 up to 10 m, 0.3 at 45 m, 0 beyond. */
export function nearGain(metres: number): number {
  if (metres > 45) return 0;
  return metres <= 10 ? 1 : 1 - (0.7 * (metres - 10)) / 35;
}
