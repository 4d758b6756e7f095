/** How the land of each biome rolls. Heights are shares of the map's `hill`. */

import type { BiomeId } from "#shared/protocol/words";

export interface TerrainStyle {
  swell: number;
  detail: number;
  /** How many there are on 100 m by 100 m. */
  mounds: number;
  gullies: number;
  craters: number;
  /** Height of the slopes on both sides of a valley along the z axis. */
  valley?: number;
  dunes?: boolean;
  /** Sharp crests instead of round hills. */
  ridged?: boolean;
  /** Height of a terrace, metres. */
  terraces?: number;
}

const TERRAIN_STYLES: Record<BiomeId, TerrainStyle> = {
  ova: { swell: 1, detail: 0.55, mounds: 0.5, gullies: 0.12, craters: 0 },
  sonbahar: { swell: 0.9, detail: 0.7, mounds: 0.35, gullies: 0.3, craters: 0 },
  vadi: { swell: 0.7, detail: 0.55, mounds: 0.3, gullies: 0.2, craters: 0, valley: 2.4 },
  col: { swell: 0.8, detail: 0.25, mounds: 0.15, gullies: 0, craters: 0, dunes: true },
  buz: { swell: 1, detail: 0.85, mounds: 0.3, gullies: 0.1, craters: 0, ridged: true },
  ates: { swell: 0.8, detail: 0.75, mounds: 0.1, gullies: 0.12, craters: 0.35, ridged: true },
  tapinak: { swell: 0.9, detail: 0.45, mounds: 0.25, gullies: 0, craters: 0, terraces: 1.3 },
};

/** The plain's for a biome that is not known. */
export function terrainStyle(biome: string): TerrainStyle {
  return Object.hasOwn(TERRAIN_STYLES, biome) ? TERRAIN_STYLES[biome as BiomeId] : TERRAIN_STYLES.ova;
}
