/**
 * How a character moves among obstacles. The server moves every character itself and the client predicts the own
 * one with these same steps, so each rounding and the order of the pushes count.
 */

import type { Point } from "#shared/protocol/words";
import type { Collider, ColliderGrid } from "./collider-grid";

export const PLAYER_RADIUS = 0.4;
/** Longest part of a move between two pushes, metres. */
const MOVE_STEP = 0.25;
const PUSH_OUT_PASSES = 3;
const SIGHT_STEP = 0.25;
/** Squared metres by which a touching circle may overlap. */
const TOUCH_TOLERANCE = 1e-9;

/** Touching is not blocking. */
export function isCircleBlocked(x: number, z: number, r: number, grid: ColliderGrid): boolean {
  const lastCol = grid.col(x + r);
  const firstRow = grid.row(z - r);
  const lastRow = grid.row(z + r);
  for (let col = grid.col(x - r); col <= lastCol; col++) {
    for (let row = firstRow; row <= lastRow; row++) {
      const held = grid.at(col, row);
      for (let i = 0; i < held.length; i++) {
        const collider = held[i]!;
        let dx: number;
        let dz: number;
        let reach = r;
        if (collider.kind === "circle") {
          dx = x - collider.x;
          dz = z - collider.z;
          reach = collider.r + r;
        } else {
          dx = x - Math.min(Math.max(x, collider.x1), collider.x2);
          dz = z - Math.min(Math.max(z, collider.z1), collider.z2);
        }
        if (dx * dx + dz * dz < reach * reach - TOUCH_TOLERANCE) return true;
      }
    }
  }
  return false;
}

/**
 * Moves a circle out of what it overlaps and writes the place into `out`, which may be `position` itself.
 * A circle that is wedged in still overlaps after the last pass and stays there.
 */
export function pushOut(position: Point, r: number, grid: ColliderGrid, out: Point): Point {
  let { x, z } = position;
  for (let pass = 0; pass < PUSH_OUT_PASSES; pass++) {
    let moved = false;
    const lastCol = grid.col(x + r);
    const firstRow = grid.row(z - r);
    const lastRow = grid.row(z + r);
    for (let col = grid.col(x - r); col <= lastCol; col++) {
      for (let row = firstRow; row <= lastRow; row++) {
        const held = grid.at(col, row);
        for (let i = 0; i < held.length; i++) {
          const collider = held[i]!;
          if (collider.kind === "circle") {
            const reach = collider.r + r;
            const dx = x - collider.x;
            const dz = z - collider.z;
            const squared = dx * dx + dz * dz;
            if (squared >= reach * reach) continue;
            const distance = Math.sqrt(squared);
            if (distance < 1e-9) {
              x = collider.x + reach;
              z = collider.z;
            } else {
              x = collider.x + (dx / distance) * reach;
              z = collider.z + (dz / distance) * reach;
            }
            moved = true;
            continue;
          }
          const edgeX = Math.min(Math.max(x, collider.x1), collider.x2);
          const edgeZ = Math.min(Math.max(z, collider.z1), collider.z2);
          const dx = x - edgeX;
          const dz = z - edgeZ;
          const squared = dx * dx + dz * dz;
          if (squared >= r * r) continue;
          moved = true;
          if (squared > 1e-18) {
            const distance = Math.sqrt(squared);
            x = edgeX + (dx / distance) * r;
            z = edgeZ + (dz / distance) * r;
            continue;
          }
          const toLeft = x - collider.x1;
          const toRight = collider.x2 - x;
          const toNear = z - collider.z1;
          const toFar = collider.z2 - z;
          const shortest = Math.min(toLeft, toRight, toNear, toFar);
          if (shortest === toLeft) x = collider.x1 - r;
          else if (shortest === toRight) x = collider.x2 + r;
          else if (shortest === toNear) z = collider.z1 - r;
          else z = collider.z2 + r;
        }
      }
    }
    if (!moved) break;
  }
  out.x = x;
  out.z = z;
  return out;
}

/** Moves a circle by (dx, dz) along the obstacles and within the map. Writes the place into `out`. */
export function sweepMove(position: Point, dx: number, dz: number, r: number, grid: ColliderGrid, out: Point): Point {
  const half = grid.mapHalf;
  const length = Math.sqrt(dx * dx + dz * dz);
  const steps = length > 0 ? Math.ceil(length / (r > 0 ? Math.min(MOVE_STEP, r) : MOVE_STEP)) : 0;
  out.x = position.x;
  out.z = position.z;
  for (let step = 0; step < steps; step++) {
    out.x = Math.min(Math.max(out.x + dx / steps, -half), half);
    out.z = Math.min(Math.max(out.z + dz / steps, -half), half);
    pushOut(out, r, grid, out);
    out.x = Math.min(Math.max(out.x, -half), half);
    out.z = Math.min(Math.max(out.z, -half), half);
  }
  return out;
}

/** Whether a circle fits all the way to `to`. The start isn't checked. */
export function hasLineOfSight(grid: ColliderGrid, from: Point, to: Point, r: number): boolean {
  const dx = to.x - from.x;
  const dz = to.z - from.z;
  const samples = Math.max(1, Math.ceil(Math.sqrt(dx * dx + dz * dz) / SIGHT_STEP));
  for (let i = 1; i <= samples; i++) {
    const part = i / samples;
    if (isCircleBlocked(from.x + dx * part, from.z + dz * part, r, grid)) return false;
  }
  return true;
}

/** Metres from a place to the collider's edge; negative inside a circle, 0 inside a box. */
export function colliderDistance(collider: Collider, x: number, z: number): number {
  if (collider.kind === "circle") {
    const dx = x - collider.x;
    const dz = z - collider.z;
    return Math.sqrt(dx * dx + dz * dz) - collider.r;
  }
  const dx = x - Math.min(Math.max(x, collider.x1), collider.x2);
  const dz = z - Math.min(Math.max(z, collider.z1), collider.z2);
  return Math.sqrt(dx * dx + dz * dz);
}
