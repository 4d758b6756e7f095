/**
 * Figures carved out of one block. A form says how far a place lies from its surface (below 0 inside); forms melt into
 * each other. The mesh is found by looking from all round at an upright axis, so overhangs and holes stay closed, as in
 * old stone. Details finer than the mesh still show: the paint follows the form itself.
 */

import type { Ramp } from "../paint/palette";
import { clamp, smoothstep, type Vec3 } from "../vector";
import { addRows, addVertex, chart, type Solid, sidesOf, unit } from "./solid";
import { patches, type Substance } from "./substances";

export type Form = (x: number, y: number, z: number) => number;

export const egg =
  ([cx, cy, cz]: Vec3, [rx, ry, rz]: Vec3): Form =>
  (x, y, z) => {
    const away = Math.hypot((x - cx) / rx, (y - cy) / ry, (z - cz) / rz);
    return (away - 1) * Math.min(rx, ry, rz);
  };

/** A stick with round ends that may grow thinner. */
export const limb =
  (from: Vec3, to: Vec3, radius: number, end = radius): Form =>
  (x, y, z) => {
    const way = [to[0] - from[0], to[1] - from[1], to[2] - from[2]] as const;
    const at = [x - from[0], y - from[1], z - from[2]] as const;
    const part = clamp((at[0] * way[0] + at[1] * way[1] + at[2] * way[2]) / (way[0] ** 2 + way[1] ** 2 + way[2] ** 2));
    return (
      Math.hypot(at[0] - way[0] * part, at[1] - way[1] * part, at[2] - way[2] * part) - radius - (end - radius) * part
    );
  };

export const block =
  ([cx, cy, cz]: Vec3, [hx, hy, hz]: Vec3, soft: number): Form =>
  (x, y, z) => {
    const [dx, dy, dz] = [Math.abs(x - cx) - hx + soft, Math.abs(y - cy) - hy + soft, Math.abs(z - cz) - hz + soft];
    return Math.hypot(Math.max(0, dx), Math.max(0, dy), Math.max(0, dz)) + Math.min(0, Math.max(dx, dy, dz)) - soft;
  };

/** Joins forms; `soft` is how far, in metres, they flow into each other. */
export const melt =
  (soft: number, ...forms: readonly Form[]): Form =>
  (x, y, z) => {
    let near = Number.POSITIVE_INFINITY;
    for (const form of forms) {
      const next = form(x, y, z);
      const share = clamp(0.5 + (near - next) / (2 * soft));
      near = near === Number.POSITIVE_INFINITY ? next : near + (next - near) * share - soft * share * (1 - share);
    }
    return near;
  };

/** The same on the other side of x = 0. */
export const twice =
  (form: Form): Form =>
  (x, y, z) =>
    form(Math.abs(x), y, z);

/** Grooves cut `deep` metres into a form where `lines` is near 1. */
export const cut =
  (form: Form, deep: number, lines: Form): Form =>
  (x, y, z) =>
    form(x, y, z) + deep * clamp(lines(x, y, z));

export interface CarvedSize {
  foot: number;
  top: number;
  /** Farther from the axis than any part of the form. */
  reach: number;
  rows: number;
  columns: number;
}

export function carved(form: Form, { foot, top, reach, ...size }: CarvedSize, substance: Substance): Solid {
  const [rows, columns] = [sidesOf(size.rows), sidesOf(size.columns)];
  const surface = (angle: number, y: number): Vec3 => {
    const [x, z] = [Math.sin(angle), Math.cos(angle)];
    let far = reach;
    for (let step = 0; step < 40 && far > 0; step++) {
      const gap = form(x * far, y, z * far);
      if (gap < 0.0008) break;
      far -= Math.max(0.0008, gap * 0.7);
    }
    return [x * Math.max(0, far), y, z * Math.max(0, far)];
  };
  const girth = reach * 0.7;
  const skin = chart(substance, (u, v) => {
    const [x, y, z] = surface(u / girth - Math.PI, v);
    const [nx, ny, nz] = facing(form, x, y, z);
    const depth = 0.025 * reach;
    // metres to the surface seen from a little below it: short under an edge, long under a fold
    return -form(x - nx * depth, y - ny * depth, z - nz * depth) / depth;
  });
  const lines = Array.from({ length: rows + 1 }, (_, r) => {
    const rise = (1 - Math.cos((r / rows) * Math.PI)) / 2;
    const y = foot + (top - foot) * (rise * 0.45 + (r / rows) * 0.55);
    return Array.from({ length: columns + 1 }, (_, c) => {
      const angle = (c / columns) * Math.PI * 2 - Math.PI;
      const point = surface(angle, y);
      return addVertex(skin, point, facing(form, ...point), (angle + Math.PI) * girth, y);
    });
  });
  addRows(skin, lines);
  return [skin];
}

function facing(form: Form, x: number, y: number, z: number): Vec3 {
  const e = 0.004;
  return unit([
    form(x + e, y, z) - form(x - e, y, z),
    form(x, y + e, z) - form(x, y - e, z),
    form(x, y, z + e) - form(x, y, z - e),
  ]);
}

/** Stone under the chisel: dark in the cuts, worn light where hands and rain have been. */
export const carvedStone =
  (colours: Ramp): Substance =>
  (spot, coat) => {
    const { x, y, z, inside } = spot;
    coat.ramp = colours;
    coat.light =
      0.47 +
      patches(x * 4 + z * 3, y * 4, 3) * 0.07 +
      patches(x * 17 + z * 13, y * 16, 5) * 0.05 +
      smoothstep(0.95, 0.6, inside) * 0.25 -
      smoothstep(1.02, 1.4, inside) * 0.42;
  };
