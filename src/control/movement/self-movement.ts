/**
 * Client-side prediction: the own character walks at once, without waiting for the server, and is pulled gently to
 * where the server has it.
 */

import type { ColliderGrid } from "#shared/collision/collider-grid";
import { PLAYER_RADIUS, sweepMove } from "#shared/collision/movement";
import { groundDistance } from "#shared/ground-distance";
import type { Point } from "#shared/protocol/words";
import type { WalkedPath } from "./walked-path";

/** Farther off than this, the server has moved the character. */
export const SNAP_DISTANCE = 3;

/** Shares of the gap that close in a second. */
const PULL = { moving: 2.5, standing: 8 };

/** Fills `out`: length 1, or 0 without input. `alpha` is the camera's. */
export function moveDirection(alpha: number, right: number, forward: number, out: Point): Point {
  const ahead = -Math.cos(alpha);
  const aside = -Math.sin(alpha);
  const x = forward * ahead + right * aside;
  const z = forward * aside - right * ahead;
  const length = groundDistance(x, z);
  out.x = length > 0 ? x / length : 0;
  out.z = length > 0 ? z / length : 0;
  return out;
}

/** Where the own character is now, and what is known of how it came there. */
export interface SelfPlace {
  position: Point;
  path: WalkedPath;
  grid: ColliderGrid;
}

/**
 * One frame: changes the position by `step`, in metres, and towards the server's place, unless the last news of it are
 * old. `dt` in seconds.
 */
export function predictSelfMove(
  { position, path, grid }: SelfPlace,
  step: Readonly<Point>,
  server: Readonly<Point> | null,
  now: number,
  dt: number,
): void {
  const moving = step.x !== 0 || step.z !== 0;
  path.push(now, position);
  if (server) {
    const gap = path.difference(now, server);
    if (groundDistance(gap.x, gap.z) > SNAP_DISTANCE) {
      path.clear();
      position.x = server.x;
      position.z = server.z;
      return;
    }
    path.close(position, Math.min(1, (moving ? PULL.moving : PULL.standing) * dt));
  }
  if (moving) sweepMove(position, step.x, step.z, PLAYER_RADIUS, grid, position);
}
