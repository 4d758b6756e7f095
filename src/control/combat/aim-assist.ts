/** Turns the character towards the nearest enemy in reach, so that its attacks hit. */

import { wrapAngle } from "#control/movement/angles";
import { groundDistance } from "#shared/ground-distance";
import type { Point } from "#shared/protocol/words";

/** Half of a full circle: enemies in every direction count. */
const AIM_HALF_CONE = Math.PI;

export interface AimTarget extends Point {
  /** Radius of the body, metres. */
  r: number;
}

/** Returns the facing towards the best target, or `facing` if no enemy is in reach. `halfCone`: radians. */
export function aimAssist(
  position: Readonly<Point>,
  facing: number,
  targets: readonly Readonly<AimTarget>[],
  reach: number,
  halfCone = AIM_HALF_CONE,
): number {
  let best = Number.POSITIVE_INFINITY;
  let aim = facing;
  for (const { x, z, r } of targets) {
    const dx = x - position.x;
    const dz = z - position.z;
    const distance = groundDistance(dx, dz);
    const surface = Math.max(0, distance - r);
    if (surface > reach || surface >= best) continue;
    const direction = Math.atan2(dz, dx);
    const inCone = distance <= r || Math.abs(wrapAngle(direction - facing)) <= halfCone + Math.asin(r / distance);
    if (!inCone) continue;
    best = surface;
    aim = distance > 0 ? direction : facing;
  }
  return aim;
}
