/** What fingers mean: a direction, a turn of the camera, a zoom, a tap. */

import { clamp } from "#shared/clamp";

const STICK_RADIUS = 52;
const STICK_DEAD_ZONE = 0.2;
const STICK_DIRECTIONS = 16;
const TAP = { ms: 300, px: 12 };

export interface StickPose {
  right: number;
  forward: number;
  /** Share of the way to the rim. */
  mag: number;
  /** Pixels from the middle. */
  knobX: number;
  knobY: number;
}

/** Any push beyond the dead zone, a share of the radius, is full speed, in one of some directions. Up is forward. */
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

/** Never -0: it would count as a change. */
function rounded(value: number): number {
  return Math.round(value * 1000) / 1000 || 0;
}

/** `divisor`: pixels a radian. */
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

/** Fingers that come together take the camera away. */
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
