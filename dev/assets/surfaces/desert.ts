/** The desert: honey in the light, rose in the shade. The wind has drawn all of it out one way. */
import { looseCells, paintCells } from "../kit/paint/cells";
import { brushMarks, drifts, pebbles, sunken, turf } from "../kit/paint/coats";
import { ramp } from "../kit/paint/palette";
import type { Tile } from "../kit/paint/tile";
import { tilingNoise } from "../kit/paint/tiling-noise";
import { smoothstep } from "../kit/vector";
import { groundLayer, type Surface } from "./surface";

const SAND = ramp("8e5a54 b98160 d9a770 ebc68a f9e2b0");
const CLAY = ramp("74443a a06a48 c49060 dcb07c eecc9c");
const STRAW = ramp("7c5a30 b08c48 d8b868 f0da98");
const SANDSTONE = [
  ramp("76483e a67252 cc9e70 e8c898"),
  ramp("6e4440 9a6852 c4926c e2bc90"),
  ramp("7a5240 ac8054 d2ac74 ecd2a0"),
];

const SLAB = {
  ramps: SANDSTONE,
  light: [0.46, 0.7],
  joint: 0.02,
  bevel: 0.07,
  rise: 0.04,
  tilt: 0.6,
  marks: 0.9,
  grain: 0.5,
  roughness: 0.9,
} as const;

/** Ripples a hand apart that run together and part again; the light comes in low over their crests. */
function ripples(tile: Tile, count: number, strength: number, seed: number): void {
  const bend = tilingNoise(tile.size, 3, seed, 3);
  const calm = tilingNoise(tile.size, 2, seed + 1, 2);
  tile.each((i, _x, y) => {
    const phase = (y / tile.metres) * count + (bend[i] as number) * 1.7;
    const along = phase - Math.floor(phase);
    const wave = along < 0.7 ? along / 0.7 : (1 - along) / 0.3;
    const here = strength * (0.5 + 0.5 * smoothstep(-0.4, 0.4, calm[i] as number));
    for (let c = 0; c < 3; c++) (tile.colour[i * 3 + c] as number) *= 1 + (wave - 0.55) * here * (1 + c * 0.35);
    (tile.height[i] as number) += wave * here * 0.08;
  });
}

function dunes(tile: Tile): void {
  drifts(tile, SAND, 0.6, 0.3, 0.06, 311);
  brushMarks(tile, SAND, 150, [0.48, 0.8], 314);
  ripples(tile, 14, 0.24, 316);
  pebbles(tile, SANDSTONE, 34, [0.02, 0.05], 315);
}

function stonyTrack(tile: Tile): void {
  drifts(tile, CLAY, 0.56, 0.16, 0.025, 321);
  brushMarks(tile, CLAY, 420, [0.42, 0.76], 324);
  paintCells(tile, sunken(looseCells(tile, 90, 325, 0.9), 0.05, 0.2, 326), SLAB, 327);
  pebbles(tile, SANDSTONE, 260, [0.02, 0.08], 328);
}

/** The plaza: clay that a thousand feet have pressed hard, swept every morning. */
function sweptClay(tile: Tile): void {
  drifts(tile, CLAY, 0.64, 0.18, 0.012, 331);
  paintCells(tile, sunken(looseCells(tile, 60, 332, 1.2), 0.02, 0.12, 333), { ...SLAB, light: [0.54, 0.72] }, 337);
  brushMarks(tile, CLAY, 760, [0.5, 0.88], 334);
  pebbles(tile, SANDSTONE, 70, [0.015, 0.045], 335);
  turf(tile, STRAW, 70, 0.08, 336);
}

function crackedMud(tile: Tile): void {
  drifts(tile, CLAY, 0.2, 0.1, 0.004, 341);
  paintCells(
    tile,
    looseCells(tile, 64, 344, 1.2),
    { ...SLAB, ramps: [CLAY], light: [0.56, 0.72], joint: 0.013, bevel: 0.045, rise: 0.025 },
    345,
  );
  brushMarks(tile, SAND, 120, [0.55, 0.8], 346);
}

function softSand(tile: Tile): void {
  drifts(tile, SAND, 0.56, 0.3, 0.07, 351);
  ripples(tile, 14, 0.4, 355);
}

const HAVEN = "polyhaven-ground/";

export const DESERT_SURFACES: readonly Surface[] = [
  groundLayer(`${HAVEN}gravelly_sand`, 4, [1, 0.94, 0.86], dunes, { folds: 0.3, edges: 0.25 }),
  groundLayer(`${HAVEN}dry_ground_rocks`, 4, [0.95, 0.9, 0.84], stonyTrack),
  groundLayer(`${HAVEN}dry_ground_01`, 3.2, [1, 0.88, 0.74], sweptClay, { folds: 0.4 }),
  groundLayer(`${HAVEN}mud_cracked_dry_03`, 3.5, [0.95, 0.88, 0.78], crackedMud),
  { ...groundLayer("envpack-ground/env_sand", 5, [0.9, 0.84, 0.78], softSand, { folds: 0.3 }), format: "webp" },
];
