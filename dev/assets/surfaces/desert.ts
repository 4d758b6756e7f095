/**
 * The desert: cream in the light, rose in the shade of the dunes. The dunes themselves come from the land's large-scale
 * shading; here is what the wind draws on them, and the clay below.
 */
import { looseCells, paintCells } from "../kit/paint/cells";
import { brushMarks, pebbles, ripples, sunken, wash } from "../kit/paint/coats";
import { ramp } from "../kit/paint/palette";
import type { Tile } from "../kit/paint/tile";
import { CALM, groundLayer, type Surface } from "./surface";

const SAND = ramp("a67c6c c69c7e dfba90 f0d4a9 fbeac8");
const CLAY = ramp("8a5f4c aa7c5e c79b76 ddb892 eed2b0");
const SLAB = {
  ramps: [CLAY],
  light: [0.5, 0.62],
  joint: 0.014,
  bevel: 0.08,
  rise: 0.02,
  tilt: 0.5,
  marks: 0.6,
  grain: 0.7,
  roughness: 0.9,
} as const;

function dunes(tile: Tile): void {
  ripples(tile, SAND, 0.62, 0.2, 0.035, 311);
  brushMarks(tile, SAND, 90, [0.54, 0.74], 314);
}

/** Red clay that caravans have laid bare: it leads through the pale sand. */
function stonyTrack(tile: Tile): void {
  wash(tile, CLAY, [0.42, 0.6], 0.012, 321, 4);
  brushMarks(tile, CLAY, 420, [0.4, 0.68], 324);
  paintCells(tile, sunken(looseCells(tile, 70, 325, 0.9), 0.03, 0.2, 326), SLAB, 327);
  pebbles(tile, [CLAY], 70, [0.02, 0.06], 328);
}

/** The plaza: clay that a thousand feet have pressed hard, swept every morning. */
function sweptClay(tile: Tile): void {
  wash(tile, SAND, [0.42, 0.56], 0.01, 331, 4);
  paintCells(tile, sunken(looseCells(tile, 44, 332, 1.2), 0.02, 0.16, 333), { ...SLAB, ramps: [SAND] }, 337);
  brushMarks(tile, SAND, 620, [0.4, 0.64], 334);
}

function crackedMud(tile: Tile): void {
  wash(tile, CLAY, [0.4, 0.5], 0.004, 341);
  const scales = { ...SLAB, light: [0.54, 0.66], joint: 0.012, bevel: 0.05 } as const;
  paintCells(tile, looseCells(tile, 40, 344, 1.2), scales, 345);
  brushMarks(tile, SAND, 200, [0.46, 0.66], 346);
}

function softSand(tile: Tile): void {
  ripples(tile, SAND, 0.56, 0.24, 0.045, 351);
}

const HAVEN = "polyhaven-ground/";

export const DESERT_SURFACES: readonly Surface[] = [
  groundLayer(`${HAVEN}gravelly_sand`, 4, [1, 0.94, 0.86], dunes, { ...CALM, vivid: 1.25 }),
  groundLayer(`${HAVEN}dry_ground_rocks`, 4, [0.95, 0.9, 0.84], stonyTrack, CALM),
  groundLayer(`${HAVEN}dry_ground_01`, 3.2, [1, 0.88, 0.74], sweptClay, CALM),
  groundLayer(`${HAVEN}mud_cracked_dry_03`, 3.5, [0.95, 0.88, 0.78], crackedMud, CALM),
  { ...groundLayer("envpack-ground/env_sand", 5, [0.9, 0.84, 0.78], softSand, CALM), format: "webp" },
];
