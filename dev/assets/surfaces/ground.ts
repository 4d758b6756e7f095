/**
 * The ground of the meadow. Seen from 10 m a ground must be calm: soft brush marks, few colours, and nothing so
 * striking that it is noticed again in the next tile. Sunny and hollow places come from the land's large-scale shading,
 * flowers and stones from the ground cover.
 */

import { looseCells, paintCells } from "../kit/paint/cells";
import { brushMarks, pebbles, sunken, turf, wash, windblown } from "../kit/paint/coats";
import { ramp } from "../kit/paint/palette";
import type { Tile } from "../kit/paint/tile";
import { CALM, groundLayer, type Surface } from "./surface";

const GRASS = ramp("35491e 486128 5e7832 798d3c 96a34f");
const HAY = ramp("5d5a36 7c7747 9c9359 bbae70 d8ca92");
const TRAIL = ramp("7d6448 9c8160 b99d78 d1b892 e4d0ae");
const FIELDSTONE = [
  ramp("6b6354 8f8570 b0a489 cdc2a6"),
  ramp("70624f 967f67 b79e80 d3be9d"),
  ramp("636458 84877a a3a591 c3c3ac"),
];
const STREET = ramp("6a5f50 8d8069 ada08a c9bda6 ded3be");
const PAVING = [
  ramp("7a7264 a89d87 ccc0a4 e8dcc0"),
  ramp("7e7060 aa967c cfb898 e8d4b4"),
  ramp("76726a 9e988c c2bbaa dfd8c8"),
];

const STONE = {
  ramps: FIELDSTONE,
  light: [0.52, 0.68],
  joint: 0.014,
  bevel: 0.08,
  rise: 0.022,
  tilt: 0.5,
  marks: 0.6,
  grain: 1,
  roughness: 0.85,
} as const;

function grass(tile: Tile): void {
  wash(tile, GRASS, [0.38, 0.56], 0.006, 11, 4);
  brushMarks(tile, GRASS, 420, [0.4, 0.6], 12);
  turf(tile, GRASS, 1100, 0.12, 13);
  brushMarks(tile, GRASS, 260, [0.42, 0.62], 14);
}

/** Where the turf is thin and the sun has dried it; with a dark tint the trampled ground of the boss. */
function dryTurf(tile: Tile): void {
  wash(tile, HAY, [0.34, 0.54], 0.012, 21, 4);
  brushMarks(tile, HAY, 380, [0.36, 0.6], 22);
  turf(tile, HAY, 420, 0.11, 23);
  brushMarks(tile, GRASS, 130, [0.44, 0.6], 24);
}

function trail(tile: Tile): void {
  wash(tile, TRAIL, [0.42, 0.62], 0.01, 31, 4);
  brushMarks(tile, TRAIL, 520, [0.42, 0.7], 32);
  const worn = { ...STONE, ramps: [TRAIL], light: [0.54, 0.64], rise: 0.015 } as const;
  paintCells(tile, sunken(looseCells(tile, 70, 33, 0.8), 0.04, 0.2, 34), worn, 35);
  pebbles(tile, [TRAIL], 90, [0.02, 0.05], 36);
}

/** Broad stones that carts have sunk into the earth, with dust blown over some of them. */
function cobbles(tile: Tile): void {
  wash(tile, STREET, [0.3, 0.42], 0.006, 41);
  turf(tile, GRASS, 70, 0.05, 42);
  paintCells(tile, sunken(looseCells(tile, 46, 43, 1.4), 0, 0.05, 46), { ...STONE, ramps: PAVING }, 44);
  windblown(tile, STREET, [0.5, 0.6], 0.24, 45);
  brushMarks(tile, STREET, 160, [0.46, 0.66], 47);
}

function stonyGround(tile: Tile): void {
  wash(tile, HAY, [0.36, 0.54], 0.012, 51);
  turf(tile, GRASS, 260, 0.12, 52);
  paintCells(tile, sunken(looseCells(tile, 34, 53, 1), 0, 0.3, 57), { ...STONE, rise: 0.05, bevel: 0.14 }, 54);
  brushMarks(tile, HAY, 160, [0.42, 0.6], 56);
}

const HAVEN = "polyhaven-ground/";

export const GROUND_SURFACES: readonly Surface[] = [
  groundLayer(`${HAVEN}leafy_grass`, 3.2, [0.72, 0.9, 0.52], grass, { folds: 0.18, edges: 0.2, even: 0.9, vivid: 1 }),
  groundLayer(`${HAVEN}forrest_ground_01`, 4, [1, 1, 1], dryTurf, CALM),
  groundLayer(`${HAVEN}rocky_trail_02`, 4, [0.84, 0.84, 0.86], trail, CALM),
  groundLayer(`${HAVEN}cobblestone_floor_05`, 3.2, [1, 1, 1], cobbles, CALM),
  groundLayer(`${HAVEN}aerial_rocks_02`, 5, [0.95, 0.95, 0.92], stonyGround, CALM),
];
