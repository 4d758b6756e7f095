import type { Point, Rect } from "#shared/protocol/words";
import { normRect, rectCentre } from "./zones";

/** The eight stones around the place of a boss. */
export function bossRingPoints(boss: Rect): Point[] {
  const { x1, z1, x2, z2 } = normRect(boss);
  const centre = rectCentre(boss);
  const radius = Math.min(x2 - x1, z2 - z1) / 2 - 2;
  return Array.from({ length: 8 }, (_, i) => {
    const angle = (i / 8) * 2 * Math.PI + Math.PI / 8;
    return { x: centre.x + radius * Math.cos(angle), z: centre.z + radius * Math.sin(angle) };
  });
}
