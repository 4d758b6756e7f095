/** Finds the NPC that is close enough to talk to. */
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { Point } from "#shared/protocol/words";

export type NpcSpotRole =
  "smith" | "teleporter" | "merchant" | "crafter" | "quest" | "market" | "stable" | "storage" | "scholar";

export interface NpcRoleSpot extends Point {
  role: NpcSpotRole;
}

/** At the same distance, the NPC that stands earlier in this list is chosen. */
export function npcList(map: MapInfo): NpcRoleSpot[] {
  const { npc, teleporter, merchant, crafter, questNpc, market, stable, storage, scholar } = map;
  const places: Record<NpcSpotRole, Point | undefined> = {
    smith: npc,
    teleporter,
    merchant,
    crafter,
    quest: questNpc,
    market,
    stable,
    storage,
    scholar,
  };
  return Object.entries(places).flatMap(([role, place]) =>
    place ? [{ role: role as NpcSpotRole, x: place.x, z: place.z }] : [],
  );
}

const distance = (from: Readonly<Point>, to: Readonly<Point>): number => Math.hypot(to.x - from.x, to.z - from.z);

export function nearestNpcRole(
  from: Readonly<Point>,
  spots: readonly NpcRoleSpot[],
  range: number,
): NpcSpotRole | null {
  let nearest: NpcSpotRole | null = null;
  let best = range;
  for (const spot of spots) {
    const away = distance(from, spot);
    if (away > best || (away === best && nearest !== null)) continue;
    nearest = spot.role;
    best = away;
  }
  return nearest;
}

/** Infinite if the map has no NPC with this role. */
export function npcRoleDistance(from: Readonly<Point>, spots: readonly NpcRoleSpot[], role: NpcSpotRole): number {
  for (const spot of spots) if (spot.role === role) return distance(from, spot);
  return Number.POSITIVE_INFINITY;
}
