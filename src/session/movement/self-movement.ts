/**
 * The own character walks at once, without waiting for the server, and is pulled gently to where the
 * server has it.
 */
import type { ColliderGrid } from "../../shared/collision/collider-grid";
import { PLAYER_RADIUS, sweepMove } from "../../shared/collision/movement";
import type { Point } from "../../shared/protocol/words";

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
  const length = Math.hypot(x, z);
  out.x = length > 0 ? x / length : 0;
  out.z = length > 0 ? z / length : 0;
  return out;
}

/** Fills `out`, which may be `predicted`. Metres a second, seconds, half the map's side. */
export function predictSelfMove(
  predicted: Readonly<Point>,
  direction: Readonly<Point>,
  speed: number,
  dt: number,
  server: Readonly<Point>,
  bound: number,
  grid: ColliderGrid | null,
  out: Point,
): Point {
  if (Math.hypot(server.x - predicted.x, server.z - predicted.z) > SNAP_DISTANCE) {
    out.x = server.x;
    out.z = server.z;
    return out;
  }
  const moving = direction.x !== 0 || direction.z !== 0;
  const dx = direction.x * speed * dt;
  const dz = direction.z * speed * dt;
  if (grid && moving) {
    sweepMove(predicted, dx, dz, PLAYER_RADIUS, grid, out);
  } else {
    out.x = Math.min(bound, Math.max(-bound, predicted.x + dx));
    out.z = Math.min(bound, Math.max(-bound, predicted.z + dz));
  }
  const k = Math.min(1, (moving ? PULL.moving : PULL.standing) * dt);
  out.x += (server.x - out.x) * k;
  out.z += (server.z - out.z) * k;
  return out;
}
