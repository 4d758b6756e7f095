/**
 * Lays a map out: everything that stands on it and everything that blocks. The server builds the same colliders
 * from the same map, so the order of the steps, and of every random draw inside them, is fixed.
 */

import { ColliderGap } from "#shared/collision/collider-gap";
import type { Collider } from "#shared/collision/collider-grid";
import type { PlacedModel } from "#shared/collision/model-shapes";
import type { MapInfo, MapZone, TerrainParams, ZoneKind } from "#shared/protocol/catalogue/map-info";
import type { Point } from "#shared/protocol/words";
import { mulberry32, namedRng } from "#shared/random/rng";
import { finish, type Steps } from "#shared/steps";
import { levelledPads } from "#shared/terrain/terrain-input";
import type { RoadSegment } from "#shared/terrain/town-roads";
import { layoutArenaPlatform } from "./arena-platform";
import { knownBiome, themeForBiome } from "./biome-themes";
import { bossRingPoints } from "./boss-ring";
import { scatterEnvironment } from "./env-scatter";
import { postGateGuards } from "./gate-guards";
import {
  growBorder,
  scatterBackdrop,
  scatterDressing,
  scatterExtraTrees,
  scatterTreesAndRocks,
} from "./layout-scatter";
import { npcSpots } from "./map-places";
import { layoutPaddock } from "./paddock";
import { scatterTownExtras } from "./town-extras";
import { layoutTown } from "./town-layout";
import { rectCentre, rectCorners } from "./zones";

export interface LayoutInput extends MapInfo {
  /** Biome id. */
  props: string;
  /** Absent on flat maps. */
  terrain?: TerrainParams;
}

export interface MapLayout {
  props: PlacedModel[];
  walls: TownWall[];
  gatePosts: GatePost[];
  /** In the order in which they were made. */
  colliders: Collider[];
  guards: GuardPost[];
}

/** The segment is the wall's middle line. */
export interface TownWall extends RoadSegment {
  thickness: number;
}

export interface GatePost extends Point {
  /** Side of the square post, metres. */
  size: number;
}

export interface GuardPost extends Point {
  yaw: number;
}

const LAYOUT_SEED = 20261121;
const ARENA_FLAG_RADIUS = 0.6;
const ARENA_FLAG_LIFT = 3.2;
const BOSS_RING_RADIUS = 0.7;
const NPC_RADIUS = 0.45;
const FENCE_THICKNESS = 0.3;
const GATE_RADIUS = 2.8;
/** Level ground that the scatter leaves around gates and guards. */
const GATE_PAD = 9;
const GUARD_PAD = 2.5;

export function layoutMap(map: LayoutInput): MapLayout {
  return finish(mapLayoutSteps(map));
}

export function* mapLayoutSteps(map: LayoutInput): Steps<MapLayout> {
  const layout: MapLayout = { props: [], walls: [], gatePosts: [], colliders: [], guards: [] };
  const { props, colliders } = layout;
  const biome = knownBiome(map.props);
  const theme = themeForBiome(biome);
  const town = firstZone(map, "town");
  const arena = firstZone(map, "arena");
  const boss = firstZone(map, "boss");
  const townCentre = town ? rectCentre(town) : { x: 0, z: 0 };
  const gap = new ColliderGap(colliders, map.size / 2);

  if (town) layoutTown(town, theme.town, map.npc, layout);
  if (arena) {
    for (const { x, z } of rectCorners(arena)) {
      props.push({ model: "flag_red", x, z, height: 2.2, yaw: 0, kind: "deco", y: ARENA_FLAG_LIFT });
      colliders.push({ kind: "circle", x, z, r: ARENA_FLAG_RADIUS });
    }
  }
  if (boss) {
    for (const { x, z } of bossRingPoints(boss)) colliders.push({ kind: "circle", x, z, r: BOSS_RING_RADIUS });
  }

  yield;
  const wild = mulberry32(LAYOUT_SEED);
  scatterTreesAndRocks(map, theme, townCentre, wild, layout);
  growBorder(map.size, theme.border, wild, props);
  yield;
  const land = namedRng(LAYOUT_SEED, biome);
  scatterExtraTrees({ map, theme, town, townCentre, gap }, land, layout);
  yield;
  scatterDressing(map, theme, townCentre, land, props);
  yield;
  if (town)
    scatterTownExtras({ map, town, models: theme.townExtras, gap }, namedRng(LAYOUT_SEED, `town:${biome}`), layout);
  scatterBackdrop(map.size, theme.backdrop, land, props);

  if (town) postGateGuards(town, theme.town === "camp", layout);
  for (const { x, z } of map.gates) colliders.push({ kind: "circle", x, z, r: GATE_RADIUS });
  if (arena) {
    const { parapets, cheeks, piers } = layoutArenaPlatform(arena);
    for (const rect of [...parapets, ...cheeks, ...piers]) colliders.push({ kind: "box", ...rect });
  }
  if (map.stable) {
    const grow = FENCE_THICKNESS / 2;
    for (const { ax, az, bx, bz } of layoutPaddock(map.stable, townCentre).fences) {
      colliders.push({
        kind: "box",
        x1: Math.min(ax, bx) - grow,
        z1: Math.min(az, bz) - grow,
        x2: Math.max(ax, bx) + grow,
        z2: Math.max(az, bz) + grow,
      });
    }
  }

  if (map.terrain) {
    const pads = [
      ...levelledPads(map.points, props),
      ...map.gates.map(({ x, z }) => ({ x, z, r: GATE_PAD })),
      ...layout.guards.map(({ x, z }) => ({ x, z, r: GUARD_PAD })),
    ];
    const scatter = { info: map, terrain: map.terrain, set: theme.env, setId: biome, colliders, pads, gap };
    yield* scatterEnvironment(scatter, props);
  }
  for (const { x, z } of npcSpots(map)) colliders.push({ kind: "circle", x, z, r: NPC_RADIUS });
  return layout;
}

function firstZone(map: MapInfo, kind: ZoneKind): MapZone | undefined {
  return map.zones.find((zone) => zone.kind === kind);
}
