/** Computes what touches mean: a walking direction, a turn of the camera, a zoom, a tap. */

import { clamp } from "#shared/clamp";

const STICK_RADIUS = 52;
const STICK_DEAD_ZONE = 0.2;
const STICK_DIRECTIONS = 16;
const TAP = { ms: 300, px: 12 };

export interface StickPose {
  right: number;
  forward: number;
  /** How far the stick is pushed: 0 in the middle, 1 at the rim. */
  mag: number;
  /** Offset of the knob from the middle, pixels. */
  knobX: number;
  knobY: number;
}

/**
 * Any push beyond the dead zone (a share of the radius) means full speed. The direction snaps to one of a fixed number;
 * up is forward.
 */
export function quantizeStick(
  dx: number,
  dy: number,
  radius = STICK_RADIUS,
  deadZone = STICK_DEAD_ZONE,
  directions = STICK_DIRECTIONS,
): StickPose {
  const length = Math.hypot(dx, dy);
  const shorten = length > radius ? radius / length : 1;
  const mag = Math.min(1, length / radius);
  const pose = { right: 0, forward: 0, mag, knobX: dx * shorten, knobY: dy * shorten };
  if (mag < deadZone || length === 0) return pose;
  const step = (2 * Math.PI) / directions;
  const angle = Math.round(Math.atan2(-dy, dx) / step) * step;
  pose.right = rounded(Math.cos(angle));
  pose.forward = rounded(Math.sin(angle));
  return pose;
}

/** Rounds, and turns -0 into 0, because comparisons would see a change between them. */
function rounded(value: number): number {
  return Math.round(value * 1000) / 1000 || 0;
}

/** `divisor`: pixels per radian. */
export function orbitByDrag(
  { alpha, beta }: { alpha: number; beta: number },
  dx: number,
  dy: number,
  divisor: number,
  lowest: number,
  highest: number,
): { alpha: number; beta: number } {
  return { alpha: alpha - dx / divisor, beta: clamp(beta - dy / divisor, lowest, highest) };
}

/** Pinch zoom: when the fingers come together, the camera moves away. */
export function pinchRadius(
  startRadius: number,
  startSpread: number,
  spread: number,
  lowest: number,
  highest: number,
): number {
  const scale = startSpread > 0 && spread > 0 ? startSpread / spread : 1;
  return clamp(startRadius * scale, lowest, highest);
}

export function isTouchTap(ms: number, px: number): boolean {
  return ms <= TAP.ms && px <= TAP.px;
}

export function withinRadius(x: number, y: number, cx: number, cy: number, r: number): boolean {
  return Math.hypot(x - cx, y - cy) <= r;
}
