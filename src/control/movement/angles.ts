/**
 * Two kinds of angles: a facing is atan2(dz, dx), as in the room's state and in every message; the
 * engine's `rotation.y` is atan2(dx, dz).
 */

const FULL_TURN = Math.PI * 2;

/** Returns the same angle in the range (-π, π]. */
export function wrapAngle(angle: number): number {
  const turned = angle - FULL_TURN * Math.round(angle / FULL_TURN);
  return turned <= -Math.PI ? turned + FULL_TURN : turned;
}

/** Interpolates along the shorter way round. */
export function lerpAngle(from: number, to: number, t: number): number {
  return wrapAngle(from + wrapAngle(to - from) * t);
}

/** Converts a facing into the engine's `rotation.y`. All conversions use this function. */
export function facingToYaw(facing: number): number {
  return wrapAngle(Math.PI / 2 - facing);
}

export function headingOf(x: number, z: number): number {
  return Math.atan2(z, x);
}

/** The facing that looks away from the camera. */
export function facingFromCamera(alpha: number): number {
  return wrapAngle(Math.atan2(-Math.sin(alpha), -Math.cos(alpha)));
}
