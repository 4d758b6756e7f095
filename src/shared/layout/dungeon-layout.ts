/**
 * The one dungeon below the world: four rooms in a row, joined by three corridors with a door in each. The server
 * names its doors by their index here.
 */

import type { BoxCollider, Collider } from "#shared/collision/collider-grid";
import type { MapZone } from "#shared/protocol/catalogue/map-info";
import type { Point, Rect } from "#shared/protocol/words";
import type { GuardPost } from "./map-layout";
import { rectCentre } from "./zones";

export const DUNGEON_SIZE = 160;
const DUNGEON_DOOR_DEPTH = 1;
const DUNGEON_PROP_RADIUS = 0.7;
/** Half the width of a corridor. */
export const PASSAGE = 3;

export interface DungeonZone extends MapZone {
  id: string;
  map: "";
}

export interface DungeonProp extends GuardPost {
  /** Stands in the way. */
  big: boolean;
}

/** Created once and shared by all callers: read only. */
export interface DungeonGeometry {
  size: typeof DUNGEON_SIZE;
  rooms: Rect[];
  corridors: Rect[];
  doors: Rect[];
  entrances: Point[];
  centres: Point[];
  /** Walls and big props; the doors are added by `dungeonDoorBox`. */
  colliders: Collider[];
  zones: DungeonZone[];
  torches: GuardPost[];
  props: DungeonProp[];
}

const ROOMS: Rect[] = [
  { x1: -12, z1: -72, x2: 12, z2: -48 },
  { x1: -12, z1: -40, x2: 12, z2: -16 },
  { x1: -12, z1: -8, x2: 12, z2: 16 },
  { x1: -16, z1: 24, x2: 16, z2: 56 },
];

let geometry: DungeonGeometry | null = null;

export function dungeonLayout(): DungeonGeometry {
  geometry ??= buildDungeon();
  return geometry;
}

/** A new record for each call: keep it, because only the very record that went into a grid can be taken out. */
export function dungeonDoorBox(index: number): BoxCollider {
  return { kind: "box", ...dungeonLayout().doors[index]! };
}

function buildDungeon(): DungeonGeometry {
  const rooms = ROOMS;
  const corridors = rooms
    .slice(1)
    .map((next, i): Rect => ({ x1: -PASSAGE, z1: rooms[i]!.z2, x2: PASSAGE, z2: next.z1 }));
  const doors = corridors.map((corridor): Rect => {
    const middle = rectCentre(corridor).z;
    return { ...corridor, z1: middle - DUNGEON_DOOR_DEPTH / 2, z2: middle + DUNGEON_DOOR_DEPTH / 2 };
  });
  const props = rooms.flatMap(roomProps);
  const blocking = props.filter((prop) => prop.big);
  return {
    size: DUNGEON_SIZE,
    rooms,
    corridors,
    doors,
    entrances: rooms.map((room) => ({ x: 0, z: room.z1 + 3 })),
    centres: rooms.map((room, i) => ({ x: 0, z: rectCentre(room).z + (i === rooms.length - 1 ? 4 : 0) })),
    colliders: [
      ...rooms.flatMap(roomWalls),
      ...corridors.flatMap(({ z1, z2 }) => [wall(-PASSAGE - 1, z1, -PASSAGE, z2), wall(PASSAGE, z1, PASSAGE + 1, z2)]),
      ...blocking.map(({ x, z }): Collider => ({ kind: "circle", x, z, r: DUNGEON_PROP_RADIUS })),
    ],
    zones: [
      ...rooms.map((room, i) => dungeonZone(`oda_${i + 1}`, i === rooms.length - 1 ? "boss" : "field", room)),
      ...corridors.map((corridor, i) => dungeonZone(`gecit_${i + 1}`, "field", corridor)),
    ],
    torches: [...rooms.flatMap(roomTorches), ...corridors.flatMap(corridorTorches)],
    props,
  };
}

function wall(x1: number, z1: number, x2: number, z2: number): BoxCollider {
  return { kind: "box", x1, z1, x2, z2 };
}

function dungeonZone(id: string, kind: MapZone["kind"], rect: Rect): DungeonZone {
  return { id, kind, ...rect, map: "" };
}

/** Walls 1 m thick around a room, open where a corridor begins. */
function roomWalls({ x1, z1, x2, z2 }: Rect, index: number): BoxCollider[] {
  const endWall = (from: number, to: number, isOpen: boolean) =>
    isOpen ? [wall(x1 - 1, from, -PASSAGE, to), wall(PASSAGE, from, x2 + 1, to)] : [wall(x1 - 1, from, x2 + 1, to)];
  return [
    ...endWall(z1 - 1, z1, index > 0),
    ...endWall(z2, z2 + 1, index < ROOMS.length - 1),
    wall(x1 - 1, z1 - 1, x1, z2 + 1),
    wall(x2, z1 - 1, x2 + 1, z2 + 1),
  ];
}

function roomTorches({ x1, z1, x2, z2 }: Rect): GuardPost[] {
  const torches: GuardPost[] = [];
  for (let z = z1 + 4; z <= z2 - 3; z += 8) {
    torches.push({ x: x1 + 0.35, z, yaw: Math.PI / 2 }, { x: x2 - 0.35, z, yaw: -Math.PI / 2 });
  }
  return torches;
}

function corridorTorches({ z1 }: Rect): GuardPost[] {
  return [-4.4, 4.4].map((x) => ({ x, z: z1 - 0.35, yaw: Math.PI }));
}

/** Along the walls, every other one big; which one begins changes from room to room. */
function roomProps({ x1, z1, x2, z2 }: Rect, index: number): DungeonProp[] {
  const places: GuardPost[] = [];
  for (let x = x1 + 3; x <= x2 - 3; x += 4.5) {
    if (Math.abs(x) < 5.5) continue;
    places.push({ x, z: z1 + 1.7, yaw: 0 }, { x: x + 1.5, z: z2 - 1.7, yaw: Math.PI });
  }
  for (let z = z1 + 6; z <= z2 - 6; z += 8) {
    places.push({ x: x1 + 1.7, z: z + 1, yaw: Math.PI / 2 }, { x: x2 - 1.7, z: z - 1, yaw: -Math.PI / 2 });
  }
  return places.map((place, i) => ({ ...place, big: (index + i) % 2 === 0 }));
}
