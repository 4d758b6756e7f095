import type { Plane } from "@babylonjs/core/Maths/math.plane";

/** The bounding sphere lies wholly behind one of the planes, counted from `first`: its sides come after near and far. */
export function outsideFrustum(
  planes: readonly Plane[],
  x: number,
  y: number,
  z: number,
  radius: number,
  first = 0,
): boolean {
  for (let i = first; i < planes.length; i++) {
    const { normal, d } = planes[i]!;
    if (normal.x * x + normal.y * y + normal.z * z + d < -radius) return true;
  }
  return false;
}
