/** Towns, arenas and boss places keep wild ground out: no patches, paths or grass within `margin` metres of them. */

import { inRect } from "#shared/layout/zones";
import type { MapZone } from "#shared/protocol/catalogue/map-info";

export function inBuiltZone(zones: readonly MapZone[], x: number, z: number, margin: number): boolean {
  return zones.some((zone) => zone.kind !== "field" && inRect(zone, x, z, margin));
}
