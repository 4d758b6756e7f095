/** How effects grow and fade. `p`: progress of the effect, 0 to 1. */

import { clamp01 } from "#shared/clamp";

export function easeOutQuad(x: number): number {
  return 1 - (1 - x) ** 2;
}

/** Fades in until `a`, out after `b`. */
export function fadeWindow(p: number, a: number, b: number): number {
  if (p < a) return p / a;
  return p > b ? (1 - p) / (1 - b) : 1;
}

/** As `fadeWindow`, for the pooled effects, whose `rise` may be 0. Never 1: opaque meshes are drawn in another pass. */
export function fxEnvelope(p: number, rise: number, fallFrom: number): number {
  const risen = rise > 0 ? p / rise : 1;
  return Math.min(0.98, risen, p >= fallFrom ? (1 - p) / (1 - fallFrom) : 1);
}

/** Progress of a part of the effect. */
export function fxPhase(p: number, start: number, length: number): number {
  return clamp01((p - start) / length);
}
