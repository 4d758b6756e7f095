import type { Plane } from "@babylonjs/core/Maths/math.plane";

/** Whether the bounding sphere lies wholly behind one of the planes. `first`: 2 skips the near and the far plane. */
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
