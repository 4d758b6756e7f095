/** The places that scenery keeps away from. */

import { groundDistance } from "#shared/ground-distance";
import type { MapGateInfo, MapInfo } from "#shared/protocol/catalogue/map-info";
import type { Point } from "#shared/protocol/words";
import { inRect } from "./zones";

/** How many times more scenery a large map gets. */
export function areaScale(size: number): number {
  return Math.max(1, (size / 200) ** 2);
}

/** Where NPCs stand in the way. */
export function npcSpots(map: Pick<MapInfo, "npc" | "npcs">): Point[] {
  return [map.npc, ...map.npcs];
}

export function gateLabel(gate: Pick<MapGateInfo, "targetName" | "minLevel">): string {
  return `→ ${gate.targetName} (Sv. ${gate.minLevel}+)`;
}

/** Whether a place lies in a town, arena or boss zone, or nearer to one than `margin` along an axis. */
export function isInSpecialZone(map: Pick<MapInfo, "zones">, x: number, z: number, margin: number): boolean {
  return map.zones.some((zone) => zone.kind !== "field" && inRect(zone, x, z, margin));
}

/** Whether a place leaves space for monster camps, the points of the map and its gates. */
export function isClear(map: Pick<MapInfo, "spawns" | "points" | "gates">, x: number, z: number): boolean {
  return (
    map.spawns.every((spawn) => distance(spawn, x, z) >= Math.max(spawn.radius, 6) + 3) &&
    map.points.every((point) => distance(point, x, z) >= 6) &&
    isClearOfGates(map, x, z)
  );
}

export function isClearOfGates(map: Pick<MapInfo, "gates">, x: number, z: number): boolean {
  return map.gates.every((gate) => distance(gate, x, z) >= 9);
}

export function distance(point: Point, x: number, z: number): number {
  return groundDistance(x - point.x, z - point.z);
}
