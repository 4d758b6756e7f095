/** The rectangles of a map: towns, arenas, boss places and hunting grounds. */

import { groundDistance } from "#shared/ground-distance";
import type { MapZone, ZoneKind } from "#shared/protocol/catalogue/map-info";
import type { Point, Rect } from "#shared/protocol/words";

export const ZONE_LABELS: Record<ZoneKind, string> = {
  town: "Şehir — Güvenli bölge",
  arena: "Arena — PvP açık",
  boss: "Boss Alanı",
  field: "Av Bölgesi — Tehlikeli",
};

/** Where zones overlap, the first kind holds. */
const ZONE_ORDER: readonly ZoneKind[] = ["town", "arena", "boss", "field"];

export function zoneAt(zones: readonly MapZone[], x: number, z: number): ZoneKind | null {
  for (const kind of ZONE_ORDER) {
    for (const zone of zones) if (zone.kind === kind && inRect(zone, x, z, 0)) return kind;
  }
  return null;
}

/** Whether a place lies in the rectangle grown by `margin`, edges included. */
export function inRect(rect: Rect, x: number, z: number, margin: number): boolean {
  return (
    x >= Math.min(rect.x1, rect.x2) - margin &&
    x <= Math.max(rect.x1, rect.x2) + margin &&
    z >= Math.min(rect.z1, rect.z2) - margin &&
    z <= Math.max(rect.z1, rect.z2) + margin
  );
}

/** The same rectangle with x1 <= x2 and z1 <= z2. */
export function normRect(rect: Rect): Rect {
  return {
    x1: Math.min(rect.x1, rect.x2),
    z1: Math.min(rect.z1, rect.z2),
    x2: Math.max(rect.x1, rect.x2),
    z2: Math.max(rect.z1, rect.z2),
  };
}

export function rectCentre(rect: Rect): Point {
  return { x: (rect.x1 + rect.x2) / 2, z: (rect.z1 + rect.z2) / 2 };
}

export function rectCorners(rect: Rect): Point[] {
  const { x1, z1, x2, z2 } = normRect(rect);
  return [
    { x: x1, z: z1 },
    { x: x1, z: z2 },
    { x: x2, z: z1 },
    { x: x2, z: z2 },
  ];
}

/** Metres from a place to the rectangle; 0 inside. */
export function rectDistance(rect: Rect, x: number, z: number): number {
  const dx = Math.max(Math.min(rect.x1, rect.x2) - x, 0, x - Math.max(rect.x1, rect.x2));
  const dz = Math.max(Math.min(rect.z1, rect.z2) - z, 0, z - Math.max(rect.z1, rect.z2));
  return groundDistance(dx, dz);
}
