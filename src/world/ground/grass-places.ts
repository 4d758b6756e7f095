/** Where the tufts of grass of a land stand, in cells that are shown or hidden as a whole. */
import { rectCentre } from "#shared/layout/zones";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { Point, Quality } from "#shared/protocol/words";
import { mulberry32 } from "#shared/random/rng";
import type { Steps } from "#shared/steps";
import { segmentDistance, townRoads } from "#shared/terrain/town-roads";
import { inBuiltZone } from "./built-zones";
import { onFootpath } from "./footpaths";
import { valueNoise } from "./value-noise";

/** Metres; `height`: of a tuft, `radius`: as far as it is shown. */
export const GRASS_CARDS: Readonly<
  Record<Quality, { spacing: number; radius: number; height: readonly [min: number, max: number] }>
> = {
  low: { spacing: 1.8, radius: 30, height: [0.34, 0.58] },
  high: { spacing: 1, radius: 46, height: [0.3, 0.56] },
  ultra: { spacing: 0.85, radius: 60, height: [0.3, 0.56] },
};
export const GRASS_CELL = 40;
/** Metres that grass keeps from the town's axes, along which most roads run, and from the middle of the other roads. */
const ROAD_GAP = 3.2;

export interface GrassCell {
  name: string;
  /** Middle of the cell. */
  x: number;
  z: number;
  /** Place, height and yaw of each tuft: x, z, height, yaw, x, ... */
  tufts: Float64Array;
}

export function townCentre({ zones }: MapInfo): Point {
  const town = zones.find(({ kind }) => kind === "town");
  return town ? rectCentre(town) : { x: 0, z: 0 };
}

export function* grassCells(map: MapInfo, quality: Quality, density: number): Steps<GrassCell[]> {
  const [low, high] = GRASS_CARDS[quality].height;
  const spacing = GRASS_CARDS[quality].spacing / Math.sqrt(density);
  const random = mulberry32(4242);
  const half = map.size / 2 + 10;
  const centre = townCentre(map);
  const roads = townRoads(map);
  const cells = new Map<string, number[]>();
  for (let x0 = -half; x0 < half; x0 += spacing) {
    yield;
    for (let z0 = -half; z0 < half; z0 += spacing) {
      const x = x0 + (random() - 0.5) * spacing * 0.9;
      const z = z0 + (random() - 0.5) * spacing * 0.9;
      const height = low + random() * (high - low);
      const yaw = random() * Math.PI * 2;
      const keep = random();
      if (Math.min(Math.abs(x - centre.x), Math.abs(z - centre.z)) < ROAD_GAP) continue;
      const thick = valueNoise(x / 14, z / 14, 77);
      if (keep > 0.4 + 0.75 * thick || inBuiltZone(map.zones, x, z, 2.5) || onFootpath(map, x, z)) continue;
      if (roads.some(({ ax, az, bx, bz }) => segmentDistance(x, z, ax, az, bx, bz) < ROAD_GAP)) continue;
      const cell = `${Math.floor(x / GRASS_CELL)},${Math.floor(z / GRASS_CELL)}`;
      const tufts = cells.get(cell) ?? [];
      if (tufts.length === 0) cells.set(cell, tufts);
      tufts.push(x, z, height * (0.8 + 0.45 * thick), yaw);
    }
  }
  return Array.from(cells, ([cell, tufts]) => {
    const [column, row] = cell.split(",").map(Number) as [number, number];
    return {
      name: `grass_${cell}`,
      x: (column + 0.5) * GRASS_CELL,
      z: (row + 0.5) * GRASS_CELL,
      tufts: new Float64Array(tufts),
    };
  });
}
