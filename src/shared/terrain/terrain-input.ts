/** What the ground of a map must respect: roads, towns, people, buildings and camps. */

import { type Circle, footprintRadius, type PlacedKind, type PlacedModel } from "#shared/collision/model-shapes";
import type { MapInfo, MapZone, TerrainParams } from "#shared/protocol/catalogue/map-info";
import type { Point } from "#shared/protocol/words";
import { type RoadSegment, townRoads } from "./town-roads";

export interface TerrainInput {
  size: number;
  /** Biome id. */
  props: string;
  params: TerrainParams;
  zones: readonly MapZone[];
  roads: readonly RoadSegment[];
  /** Places to flatten: people stand there. */
  spots: readonly Point[];
  /** Ground to level at its own height. */
  pads: readonly Circle[];
  /** Monster camps: gentler ground. */
  camps: readonly Circle[];
}

const PAD_PROP_KINDS: ReadonlySet<PlacedKind> = new Set(["building", "tower", "deco", "fire"]);
/** Radius of the level ground around a point of the map. */
const POINT_PAD_RADIUS = 2.6;

/** Null for a map with flat ground. */
export function buildTerrainInput(map: MapInfo, props: readonly PlacedModel[]): TerrainInput | null {
  const params = map.theme.terrain;
  if (!params || map.dungeon || map.arena || map.guildWar) return null;
  const guests = [map.market, map.storage, map.mailbox, map.scholar, map.stable, map.questNpc, map.dungeonGate];
  return {
    size: map.size,
    props: map.theme.props,
    params,
    zones: map.zones,
    roads: townRoads(map),
    spots: [
      map.teleporter,
      map.npc,
      map.merchant,
      map.crafter,
      ...map.npcs,
      ...guests.filter((guest) => guest !== undefined),
    ],
    pads: levelledPads(map.points, props),
    camps: spawnCamps(map),
  };
}

/** Level ground under everything built and around the points of the map. */
export function levelledPads(points: readonly Point[], props: readonly PlacedModel[]): Circle[] {
  const built = props.filter((prop) => PAD_PROP_KINDS.has(prop.kind));
  return [
    ...built.map((prop) => ({ x: prop.x, z: prop.z, r: Math.max(1, footprintRadius(prop) * 1.15 + 0.6) })),
    ...points.map(({ x, z }) => ({ x, z, r: POINT_PAD_RADIUS })),
  ];
}

export function spawnCamps(map: Pick<MapInfo, "spawns">): Circle[] {
  return map.spawns.map(({ x, z, radius }) => ({ x, z, r: radius }));
}
