/** Guards on both sides of each town gate, with a lantern and a flag beside them. */

import type { Point, Rect } from "#shared/protocol/words";
import type { GuardPost, MapLayout } from "./map-layout";
import { normRect, rectCentre } from "./zones";

const GUARD_RADIUS = 0.45;
const LANTERN_AND_FLAG_RADIUS = 0.3;

export interface GateGuardPost extends GuardPost {
  side: -1 | 1;
  /** Unit vector out of the town. */
  out: Point;
}

export function gateGuardPosts(town: Rect, camp: boolean): GateGuardPost[] {
  const { x1, z1, x2, z2 } = normRect(town);
  const { x: cx, z: cz } = rectCentre(town);
  const spacing = camp ? 3.6 : 6;
  const outward = camp ? 1.2 : 1.8;
  const gates = [
    { x: cx, z: z2 + outward, out: { x: 0, z: 1 } },
    { x: cx, z: z1 - outward, out: { x: 0, z: -1 } },
    { x: x2 + outward, z: cz, out: { x: 1, z: 0 } },
    { x: x1 - outward, z: cz, out: { x: -1, z: 0 } },
  ];
  return gates.flatMap(({ x, z, out }) =>
    ([-1, 1] as const).map((side) => ({
      x: out.z !== 0 ? x + side * spacing : x,
      z: out.x !== 0 ? z + side * spacing : z,
      yaw: Math.atan2(out.x, out.z),
      side,
      out,
    })),
  );
}

export function postGateGuards(town: Rect, camp: boolean, { guards, props, colliders }: MapLayout): void {
  for (const { x, z, yaw, side, out } of gateGuardPosts(town, camp)) {
    guards.push({ x, z, yaw });
    colliders.push({ kind: "circle", x, z, r: GUARD_RADIUS });
    const sideX = out.z !== 0 ? side : 0;
    const sideZ = out.x !== 0 ? side : 0;
    for (const { model, height, aside, back } of [
      { model: "lantern_standing", height: 1.15, aside: 0.95, back: 0.2 },
      { model: "flag_red", height: 3.4, aside: 1.8, back: 0.6 },
    ]) {
      const place = { x: x + aside * sideX - back * out.x, z: z + aside * sideZ - back * out.z };
      props.push({ model, ...place, height, yaw, kind: "deco" });
      colliders.push({ kind: "circle", ...place, r: LANTERN_AND_FLAG_RADIUS });
    }
  }
}
