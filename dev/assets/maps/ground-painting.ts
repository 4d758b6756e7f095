/**
 * The land itself: hills in the morning sun, roads, paved and burned places. Painted at half the resolution of what
 * stands on it.
 */

import { type DungeonGeometry, dungeonLayout } from "#shared/layout/dungeon-layout";
import type { MapLayout } from "#shared/layout/map-layout";
import { rectDistance } from "#shared/layout/zones";
import type { MapInfo, MapZone, ZoneKind } from "#shared/protocol/catalogue/map-info";
import type { Rect } from "#shared/protocol/words";
import { buildTerrainGrid } from "#shared/terrain/terrain-grid";
import { buildTerrainInput } from "#shared/terrain/terrain-input";
import { sampleTerrainGrid, type TerrainGrid, terrainNormal } from "#shared/terrain/terrain-sample";
import { ROAD_WIDTH, segmentDistance, townRoads } from "#shared/terrain/town-roads";
import { type Ramp, ramp, ramped } from "../kit/paint/palette";
import { type Field, tilingNoise } from "../kit/paint/tiling-noise";
import { clamp, smoothstep } from "../kit/vector";
import { LANDS } from "./lands";

const SIZE = 1024;
const ROCK = ramp("0c090c 1e161a 382a2c 5a4640");
const SCORCHED = ramp("1e1214 43241e 744234 a8745a");
const SLABS = ramp("4e4640 857a6a b4a68c dccfae");

interface Wash {
  colours: Ramp;
  /** 0 to 1. */
  cover: number;
  light: number;
}

export function paintGround(map: MapInfo, layout: MapLayout): { size: number; pixels: Uint8Array } {
  const dab = tilingNoise(SIZE, 24, 5, 4);
  const cloud = tilingNoise(SIZE, 5, 9, 3);
  const strokes = tilingNoise(SIZE, 40, 21, 2, 0.35);
  const washes = map.dungeon ? dungeonWashes(dungeonLayout(), LANDS[map.theme.props].road) : landWashes(map, layout);
  const pixels = new Uint8Array(SIZE * SIZE * 3);
  const [ink, under] = [
    [0, 0, 0],
    [0, 0, 0],
  ];
  for (let row = 0, at = 0; row < SIZE; row++) {
    for (let column = 0; column < SIZE; column++, at++) {
      const x = ((column + 0.5) / SIZE - 0.5) * map.size;
      const z = (0.5 - (row + 0.5) / SIZE) * map.size;
      const brush = dab[at]! * 0.1 + strokes[at]! * 0.07;
      for (const { colours, cover, light } of washes(x, z, dab[at]!, cloud[at]!)) {
        if (cover <= 0) continue;
        ramped(colours, light + brush, ink);
        for (let k = 0; k < 3; k++) under[k] = under[k]! + (ink[k]! - under[k]!) * clamp(cover);
      }
      for (let k = 0; k < 3; k++) pixels[at * 3 + k] = Math.round(clamp(under[k]!) * 255);
    }
  }
  return { size: SIZE, pixels };
}

type Washes = (x: number, z: number, dab: Field[number], cloud: number) => Iterable<Wash>;

function landWashes(map: MapInfo, layout: MapLayout): Washes {
  const land = LANDS[map.theme.props];
  const input = buildTerrainInput(map, layout.props);
  const terrain = input && buildTerrainGrid(input);
  const roads = townRoads(map);
  const half = map.size / 2;
  const zones = map.zones.filter(({ kind }) => kind !== "field");
  return function* (x, z, dab, cloud) {
    const light = terrain ? sunOn(terrain, x, z) : 0.56;
    yield { colours: land.ground, cover: 1, light: light + cloud * 0.12 };
    yield { colours: land.patches, cover: smoothstep(0.12, 0.5, cloud + dab * 0.5) * 0.75, light };

    const toRoad = Math.min(Infinity, ...roads.map(({ ax, az, bx, bz }) => segmentDistance(x, z, ax, az, bx, bz)));
    const edge = toRoad - ROAD_WIDTH / 2 + dab * 1.1;
    yield {
      colours: land.road,
      cover: smoothstep(0.9, -0.5, edge),
      light: light + 0.05 - 0.16 * smoothstep(-1.2, 0, edge),
    };
    for (const zone of zones) yield zoneWash(zone, x, z, dab, light, land.road);
    yield {
      colours: land.ground,
      cover: smoothstep(half - 13, half, Math.max(Math.abs(x), Math.abs(z))) * 0.7,
      light: 0.08,
    };
  };
}

const ZONE_GROUND: Readonly<Record<Exclude<ZoneKind, "field">, Ramp | null>> = {
  town: null,
  arena: SLABS,
  boss: SCORCHED,
};

function zoneWash(zone: MapZone, x: number, z: number, dab: number, light: number, earth: Ramp): Wash {
  const colours = ZONE_GROUND[zone.kind as Exclude<ZoneKind, "field">] ?? earth;
  if (zone.kind === "arena") {
    const seam = Math.min(joint(x, 3), joint(z, 3));
    return {
      colours,
      cover: smoothstep(0.2, -0.2, outside(zone, x, z)),
      light: 0.62 - 0.2 * smoothstep(0.3, 0.1, seam),
    };
  }
  if (zone.kind === "boss") {
    const [cx, cz] = [(zone.x1 + zone.x2) / 2, (zone.z1 + zone.z2) / 2];
    const reach = Math.abs(zone.x2 - zone.x1) / 2;
    const away = Math.hypot(x - cx, z - cz) / reach + dab * 0.16;
    const cracks = Math.abs(Math.sin(Math.atan2(z - cz, x - cx) * 4.5 + away * 5 + dab * 3));
    return {
      colours,
      cover: smoothstep(1.04, 0.78, away) * 0.94,
      light: light * 0.5 + 0.42 * away ** 2 - 0.3 * smoothstep(0.16, 0.02, cracks) + dab * 0.2,
    };
  }
  return { colours, cover: smoothstep(1.6, -1.2, outside(zone, x, z) + dab * 2) * 0.88, light: light + 0.04 };
}

/** Metres outside a rectangle, below zero inside. */
function outside(rect: Rect, x: number, z: number): number {
  const inside = Math.min(x - rect.x1, rect.x2 - x, z - rect.z1, rect.z2 - z);
  return inside > 0 ? -inside : rectDistance(rect, x, z);
}

const joint = (at: number, spacing: number): number => {
  const part = ((at % spacing) + spacing) % spacing;
  return Math.min(part, spacing - part);
};

/** The sun of maps stands in the north-west. */
function sunOn(terrain: TerrainGrid, x: number, z: number): number {
  const normal = terrainNormal(terrain, x, z);
  return (
    0.5 + (-normal.x * 0.6 + normal.z * 0.6) * 0.95 + clamp(sampleTerrainGrid(terrain, x, z) / 14, -0.3, 0.4) * 0.4
  );
}

function dungeonWashes({ rooms, corridors }: DungeonGeometry, floor: Ramp): Washes {
  return function* (x, z, dab, cloud) {
    yield { colours: ROCK, cover: 1, light: 0.3 + cloud * 0.4 };
    const away = Math.min(...[...rooms, ...corridors].map((rect) => outside(rect, x, z)));
    yield { colours: ROCK, cover: smoothstep(3, 0.2, away + dab), light: 0.95 };
    const seam = Math.min(joint(x, 2), joint(z, 2));
    yield {
      colours: floor,
      cover: smoothstep(0.15, -0.15, away),
      light: 0.6 - 0.22 * smoothstep(0.22, 0.05, seam) + clamp(away / 20, -0.2, 0),
    };
  };
}
