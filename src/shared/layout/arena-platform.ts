/** The raised stone platform of an arena zone: what it looks like, what blocks and how high one stands on it. */

import type { MapZone } from "#shared/protocol/catalogue/map-info";
import type { Rect } from "#shared/protocol/words";
import { normRect, rectCentre, rectCorners } from "./zones";

/** Metres. */
export const ARENA_PLATFORM = {
  height: 1.2,
  /** Thickness; the parapet's middle stands on the zone's edge. */
  parapet: 0.6,
  parapetHeight: 0.5,
  stairWidth: 6,
  stairRun: 2.8,
  steps: 8,
  /** Thickness of the walls beside a stair. */
  cheek: 0.5,
  pier: 1.2,
  pierHeight: 1,
} as const;

export const WALL_TOP_HEIGHT = ARENA_PLATFORM.height + ARENA_PLATFORM.pierHeight;

/** Walking in the direction (dx, dz) goes up. */
export interface ArenaStair extends Rect {
  dx: -1 | 0 | 1;
  dz: -1 | 0 | 1;
}

export interface ArenaPlatform {
  body: Rect;
  height: number;
  stairs: ArenaStair[];
  parapets: Rect[];
  cheeks: Rect[];
  piers: Rect[];
}

export function layoutArenaPlatform(arena: Rect): ArenaPlatform {
  const zone = normRect(arena);
  const { x: cx, z: cz } = rectCentre(zone);
  const { stairRun: run, cheek } = ARENA_PLATFORM;
  const p = ARENA_PLATFORM.parapet / 2;
  const w = ARENA_PLATFORM.stairWidth / 2;
  const body: Rect = { x1: zone.x1 - p, z1: zone.z1 - p, x2: zone.x2 + p, z2: zone.z2 + p };

  const stairs: ArenaStair[] = [
    { x1: body.x1 - run, z1: cz - w, x2: body.x1, z2: cz + w, dx: 1, dz: 0 },
    { x1: body.x2, z1: cz - w, x2: body.x2 + run, z2: cz + w, dx: -1, dz: 0 },
    { x1: cx - w, z1: body.z1 - run, x2: cx + w, z2: body.z1, dx: 0, dz: 1 },
    { x1: cx - w, z1: body.z2, x2: cx + w, z2: body.z2 + run, dx: 0, dz: -1 },
  ];

  const parapets: Rect[] = [];
  for (const edge of [zone.x1, zone.x2]) {
    parapets.push({ x1: edge - p, z1: body.z1, x2: edge + p, z2: cz - w });
    parapets.push({ x1: edge - p, z1: cz + w, x2: edge + p, z2: body.z2 });
  }
  for (const edge of [zone.z1, zone.z2]) {
    parapets.push({ x1: body.x1, z1: edge - p, x2: cx - w, z2: edge + p });
    parapets.push({ x1: cx + w, z1: edge - p, x2: body.x2, z2: edge + p });
  }

  const cheeks = stairs.flatMap(({ x1, z1, x2, z2, dz }): Rect[] =>
    dz !== 0
      ? [
          { x1: x1 - cheek, z1, x2: x1, z2 },
          { x1: x2, z1, x2: x2 + cheek, z2 },
        ]
      : [
          { x1, z1: z1 - cheek, x2, z2: z1 },
          { x1, z1: z2, x2, z2: z2 + cheek },
        ],
  );

  const half = ARENA_PLATFORM.pier / 2;
  const piers = rectCorners(zone).map(({ x, z }) => ({ x1: x - half, z1: z - half, x2: x + half, z2: z + half }));

  return { body, height: ARENA_PLATFORM.height, stairs, parapets, cheeks, piers };
}

const NOWHERE: Rect = { x1: Infinity, z1: Infinity, x2: -Infinity, z2: -Infinity };

/** Beyond it `arenaGroundHeight` is 0. */
export function arenaReach(zones: readonly MapZone[]): Rect {
  const arena = zones.find((zone) => zone.kind === "arena");
  if (!arena) return NOWHERE;
  const { x1, z1, x2, z2 } = layoutArenaPlatform(arena).body;
  const margin = ARENA_PLATFORM.stairRun + ARENA_PLATFORM.cheek;
  return { x1: x1 - margin, z1: z1 - margin, x2: x2 + margin, z2: z2 + margin };
}

/** How high one stands on the map's arena; 0 beside it and on maps without one. */
export function arenaGroundHeight(zones: readonly MapZone[]): (x: number, z: number) => number {
  const arena = zones.find((zone) => zone.kind === "arena");
  if (!arena) return () => 0;
  const { body, height, stairs } = layoutArenaPlatform(arena);
  const { stairRun, cheek } = ARENA_PLATFORM;
  return (x, z) => {
    if (x >= body.x1 && x <= body.x2 && z >= body.z1 && z <= body.z2) return height;
    for (const stair of stairs) {
      const sideX = stair.dz !== 0 ? cheek : 0;
      const sideZ = stair.dx !== 0 ? cheek : 0;
      if (x < stair.x1 - sideX || x > stair.x2 + sideX || z < stair.z1 - sideZ || z > stair.z2 + sideZ) continue;
      let climbed: number;
      if (stair.dx > 0) climbed = x - stair.x1;
      else if (stair.dx < 0) climbed = stair.x2 - x;
      else if (stair.dz > 0) climbed = z - stair.z1;
      else climbed = stair.z2 - z;
      return height * Math.min(Math.max(climbed / stairRun, 0), 1);
    }
    return 0;
  };
}
