/** Where the small things of the ground lie: the same in every visit to a square of land. */
import type { Collider } from "#shared/collision/collider-grid";
import { rectDistance } from "#shared/layout/zones";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { Point } from "#shared/protocol/words";
import { mulberry32 } from "#shared/random/rng";
import { segmentDistance, townRoads } from "#shared/terrain/town-roads";
import { inBuiltZone } from "#world/ground/built-zones";
import { onFootpath } from "#world/ground/footpaths";
import { valueNoise } from "#world/ground/value-noise";
import type { CoverPiece, CoverSet } from "./ground-cover-sets";

/** Metres a side of a square that is filled at once. */
export const COVER_CELL = 32;
/** Share of the short things that stays where monsters live. */
const SPAWN_COVER_FACTOR = 0.35;

export interface CoverPlacement extends Point {
  /** Index in the set. */
  piece: number;
  size: number;
  yaw: number;
  /** Three more random numbers, 0 to 1: for variant and shade, for sprite and tilt, for sprite and height. */
  r1: number;
  r2: number;
  r3: number;
}

/** How much grows at a place: 0, a share where monsters live, or 1. */
export type CoverFactor = (x: number, z: number) => number;

export function coverFactor(map: MapInfo): CoverFactor {
  const roads = townRoads(map);
  const npcs = [
    map.npc,
    map.merchant,
    map.teleporter,
    map.questNpc,
    map.scholar,
    map.stable,
    map.market,
    map.crafter,
    map.dungeonGate,
    ...map.npcs,
  ].filter((spot) => spot !== undefined);
  const clear = [...map.points.map(({ x, z }) => ({ x, z, r: 3 })), ...npcs.map(({ x, z }) => ({ x, z, r: 2.5 }))];
  const within = (spots: readonly (Point & { r: number })[], x: number, z: number): boolean =>
    spots.some((spot) => (spot.x - x) ** 2 + (spot.z - z) ** 2 < spot.r ** 2);
  const camps = map.spawns.map(({ x, z, radius }) => ({ x, z, r: radius + 2 }));
  const half = map.size / 2 + 8;
  return (x, z) => {
    if (Math.max(Math.abs(x), Math.abs(z)) > half || inBuiltZone(map.zones, x, z, 2.5)) return 0;
    if (roads.some(({ ax, az, bx, bz }) => segmentDistance(x, z, ax, az, bx, bz) < 3.1)) return 0;
    if (within(clear, x, z) || onFootpath(map, x, z)) return 0;
    return within(camps, x, z) ? SPAWN_COVER_FACTOR : 1;
  };
}

/** `density`: factor on every number; `low`: of low quality. */
export function placeCoverCell(
  set: CoverSet,
  factor: CoverFactor,
  colliders: readonly Collider[],
  column: number,
  row: number,
  density: number,
  low: boolean,
): CoverPlacement[] {
  const near = colliders.filter((collider) => touchesCell(collider, column * COVER_CELL, row * COVER_CELL));
  return set.pieces.flatMap((piece, index) => {
    const d = density * (low ? (piece.low ?? 1) : 1);
    if (d <= 0) return [];
    const seed = Math.imul(column + 4096, 73856093) ^ Math.imul(row + 4096, 19349663) ^ Math.imul(index + 1, 83492791);
    const random = mulberry32(seed);
    const expected = (piece.per100 / 100) * COVER_CELL ** 2 * d * (1 + (piece.patchy ?? 0));
    const count = Math.floor(expected) + (random() < expected % 1 ? 1 : 0);
    return Array.from({ length: count }, () => scatter(piece, index, column, row, random))
      .filter(
        ({ placement, patch }) =>
          growsInPatch(piece, index, placement, patch) && hasRoom(piece, placement, factor, near),
      )
      .map(({ placement }) => placement);
  });
}

/**
 * Takes the same number of random values for every piece, also for those that are dropped: else the others would move.
 */
function scatter(
  { size: [min, max] }: CoverPiece,
  piece: number,
  column: number,
  row: number,
  random: () => number,
): { placement: CoverPlacement; patch: number } {
  const x = (column + random()) * COVER_CELL;
  const z = (row + random()) * COVER_CELL;
  const size = Math.min(max, min + random() * random() * (max - min) * 1.6);
  const yaw = random() * Math.PI * 2;
  const [r1, r2, r3] = [random(), random(), random()];
  return { placement: { piece, x, z, size, yaw, r1, r2, r3 }, patch: random() };
}

function growsInPatch({ patchy = 0 }: CoverPiece, index: number, { x, z }: Point, patch: number): boolean {
  if (patchy === 0) return true;
  const noise = valueNoise(x / 11, z / 11, 911 + 57 * index);
  return patch <= 1 - patchy + patchy * Math.min(Math.max((noise - 0.42) / 0.2, 0), 1);
}

function hasRoom(
  { shape, tall }: CoverPiece,
  { x, z, size, r3 }: CoverPlacement,
  factor: CoverFactor,
  near: readonly Collider[],
): boolean {
  const share = factor(x, z);
  if (share <= 0 || (share < 1 && (tall || r3 > share))) return false;
  const clearance = shape === "flat" ? 0.3 * size : 0.1;
  return !near.some((collider) => hitsCollider(collider, x, z, clearance));
}

function touchesCell(collider: Collider, x: number, z: number): boolean {
  const cell = { x1: x - 1, z1: z - 1, x2: x + COVER_CELL + 1, z2: z + COVER_CELL + 1 };
  if (collider.kind === "circle") return rectDistance(cell, collider.x, collider.z) < collider.r;
  return collider.x1 < cell.x2 && collider.x2 > cell.x1 && collider.z1 < cell.z2 && collider.z2 > cell.z1;
}

function hitsCollider(collider: Collider, x: number, z: number, margin: number): boolean {
  if (collider.kind === "circle") return Math.hypot(x - collider.x, z - collider.z) < collider.r + margin;
  return x > collider.x1 - margin && x < collider.x2 + margin && z > collider.z1 - margin && z < collider.z2 + margin;
}
