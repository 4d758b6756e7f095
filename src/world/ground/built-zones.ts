/** Towns, arenas and boss places keep wild ground out: no patches, paths or grass nearer than `margin` metres. */

import type { MapZone } from "#shared/protocol/catalogue/map-info";

export function inBuiltZone(zones: readonly MapZone[], x: number, z: number, margin: number): boolean {
  return zones.some(
    ({ kind, x1, x2, z1, z2 }) =>
      kind !== "field" &&
      x > Math.min(x1, x2) - margin &&
      x < Math.max(x1, x2) + margin &&
      z > Math.min(z1, z2) - margin &&
      z < Math.max(z1, z2) + margin,
  );
}
