/**
 * Client-side prediction: the own character walks at once, without waiting for the server, and is gently pulled to the
 * server's position.
 */

import type { ColliderGrid } from "#shared/collision/collider-grid";
import { PLAYER_RADIUS, sweepMove } from "#shared/collision/movement";
import { groundDistance } from "#shared/ground-distance";
import type { Point } from "#shared/protocol/words";
import type { WalkedPath } from "./walked-path";

/**
 * If the server's position is farther away than this, in metres, the character jumps there: the server has moved it.
 */
export const SNAP_DISTANCE = 3;

/** The share of the distance to the server's position that closes per second. */
const PULL = { moving: 2.5, standing: 8 };

/** Writes the direction into `out`: length 1, or 0 without input. `alpha`: the camera's. */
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

/** The own character's position, and the path that it has just walked. */
export interface SelfPlace {
  position: Point;
  path: WalkedPath;
  grid: ColliderGrid;
}

/**
 * Moves the position by one frame: by `step` (metres), and towards `server`, which is null if the last state update is
 * too old. `dt`: seconds.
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
