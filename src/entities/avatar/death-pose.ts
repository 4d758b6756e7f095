/** How a dead monster falls and dissolves. `u`: progress, 0 to 1. */
import { clamp01 } from "#shared/clamp";
import { smoothstep } from "#shared/random/noise";

/** Times since the death, ms. */
export interface DeathPlan {
  dissolveAt: number;
  goneAt: number;
}

/** Easing for the death clips of creatures: a slow start, a fast fall, a small overshoot at the end. */
export function deathClipWarp(u: number): number {
  const t = clamp01(u);
  if (t < 0.18) return 0.06 * smoothstep(0, 0.18, t);
  if (t < 0.8) return 0.06 + 0.94 * ((t - 0.18) / 0.62) ** 2;
  return 1 - 0.07 * Math.sin(((t - 0.8) / 0.2) * Math.PI);
}

/** `sink`: share of the body's height. `tilt`: radians. `squash`: vertical scale. */
export interface FallPose {
  sink: number;
  tilt: number;
  squash: number;
}

export interface DissolvePose {
  sink: number;
  squash: number;
  spread: number;
  glow: number;
}

/** The falling pose of bodies without a death clip. */
export function deathFallPose(u: number, out: FallPose): FallPose {
  const t = clamp01(u);
  const knees = smoothstep(0, 0.3, t);
  const fall = t < 0.78 ? (t / 0.78) ** 2 : 1;
  const bounce = t < 0.78 ? 0 : 0.1 * Math.sin(((t - 0.78) / 0.22) * Math.PI);
  out.sink = 0.12 * knees + 0.18 * fall - 0.16 * bounce;
  out.tilt = 1.35 * (fall - bounce);
  out.squash = 1 - 0.22 * knees;
  return out;
}

export function deathDissolvePose(u: number, out: DissolvePose): DissolvePose {
  const t = clamp01(u);
  const glow = smoothstep(0, 0.3, t) * (t > 0.85 ? 1 - ((t - 0.85) / 0.15) * 0.4 : 1);
  const gone = smoothstep(0.15, 1, t);
  out.glow = 0.5 * glow;
  out.squash = 1 - 0.92 * gone;
  out.spread = 1 + 0.15 * smoothstep(0, 0.6, t) - 0.35 * gone * gone;
  out.sink = 0.08 * gone;
  return out;
}
