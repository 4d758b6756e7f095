/** The roads of a map: from the town to its edges, to the arena and on to the boss. */

import { normRect, rectCentre } from "#shared/layout/zones";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";

export interface RoadSegment {
  ax: number;
  az: number;
  bx: number;
  bz: number;
}

/** Metres. */
export const ROAD_WIDTH = 5.2;

/** Metres between the end of a road and the edge of the map. */
const EDGE_GAP = 8;

export function townRoads(map: Pick<MapInfo, "size" | "zones">): RoadSegment[] {
  const [town, arena, boss] = (["town", "arena", "boss"] as const).map((kind) => {
    const zone = map.zones.find((candidate) => candidate.kind === kind);
    return zone && normRect(zone);
  });
  if (!town) return [];
  const end = map.size / 2 - EDGE_GAP;
  const { x: cx, z: cz } = rectCentre(town);
  const roads: RoadSegment[] = [
    { ax: cx, az: town.z2, bx: cx, bz: end },
    { ax: cx, az: town.z1, bx: cx, bz: -end },
    { ax: town.x1, az: cz, bx: -end, bz: cz },
  ];
  if (arena) roads.push({ ax: town.x2, az: cz, bx: arena.x1, bz: cz });
  if (boss) {
    const from = arena ? { ax: rectCentre(arena).x, az: arena.z1 } : { ax: town.x2, az: cz };
    roads.push({ ...from, bx: rectCentre(boss).x, bz: boss.z2 });
  }
  return roads;
}

/** Metres from a place to the nearest point of the line from a to b. */
export function segmentDistance(x: number, z: number, ax: number, az: number, bx: number, bz: number): number {
  const dx = bx - ax;
  const dz = bz - az;
  const squared = dx * dx + dz * dz;
  const t = squared > 0 ? Math.min(Math.max(((x - ax) * dx + (z - az) * dz) / squared, 0), 1) : 0;
  const offX = x - (ax + dx * t);
  const offZ = z - (az + dz * t);
  return Math.sqrt(offX * offX + offZ * offZ);
}
