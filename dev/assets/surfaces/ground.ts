/**
 * The ground of the meadow. Seen from 10 m a ground must be calm: soft brush marks, few colours,
 * details no smaller than a thumb. What stands out (flowers, stones, leaves) belongs to the ground cover above it.
 */

import { looseCells, paintCells } from "../kit/paint/cells";
import { brushMarks, fallenLeaves, pebbles, sunken, turf, wash } from "../kit/paint/coats";
import { type Ramp, ramp } from "../kit/paint/palette";
import type { Tile } from "../kit/paint/tile";
import { groundLayer, type Surface } from "./surface";

const GRASS = ramp("39431f 556327 788533 9d9d41 c4b963");
const DRY_GRASS = ramp("4a4320 77692c a3903f c9b565");
const SOIL = ramp("3c2b20 5c4530 7f6344 a08560 bfa57c");
const TRAIL = ramp("5f4730 86694a a98a61 c6a880 dec6a0");
const PEBBLES = [
  ramp("4b4038 776a5b a3957e c9bb9f"),
  ramp("55392c 86604a b08a6b d0b08e"),
  ramp("43453f 6c6e64 96967f bdb99e"),
];
const COBBLES = [
  ramp("50443a 7f705c a99a7c ccbd9b"),
  ramp("50443a 7f705c a99a7c ccbd9b"),
  ramp("54433a 857060 b0997b d2bd9a"),
  ramp("49453f 767163 9f9a83 c3bd9f"),
];

function grass(tile: Tile): void {
  wash(tile, GRASS, [0.3, 0.58], 0.006, 11);
  brushMarks(tile, GRASS, 320, [0.34, 0.62], 12);
  turf(tile, GRASS, 1700, 0.13, 13);
}

function earth(tile: Tile): void {
  wash(tile, SOIL, [0.25, 0.62], 0.014, 21);
  brushMarks(tile, SOIL, 420, [0.3, 0.72], 22);
  pebbles(tile, PEBBLES, 150, [0.02, 0.07], 23);
  fallenLeaves(tile, DRY_GRASS, 90, 24);
  turf(tile, GRASS, 60, 0.1, 25);
}

function trail(tile: Tile): void {
  wash(tile, TRAIL, [0.3, 0.66], 0.012, 31);
  brushMarks(tile, TRAIL, 520, [0.36, 0.78], 32);
  const paint = {
    ramps: [TRAIL, TRAIL, TRAIL, PEBBLES[0] as Ramp],
    light: [0.52, 0.64],
    joint: 0.02,
    bevel: 0.05,
    rise: 0.025,
    tilt: 0.5,
    marks: 0.7,
    grain: 1,
    roughness: 0.85,
  } as const;
  paintCells(tile, sunken(looseCells(tile, 120, 33, 0.8), 0.07, 0.2, 34), paint, 35);
  pebbles(tile, PEBBLES, 240, [0.018, 0.075], 36);
}

function cobbles(tile: Tile): void {
  wash(tile, TRAIL, [0.12, 0.46], 0.006, 41);
  turf(tile, GRASS, 160, 0.05, 42);
  const paint = {
    ramps: COBBLES,
    light: [0.5, 0.68],
    joint: 0.01,
    bevel: 0.06,
    rise: 0.035,
    tilt: 0.4,
    marks: 0.7,
    grain: 1,
    roughness: 0.78,
  } as const;
  paintCells(tile, looseCells(tile, 88, 43, 1.5), paint, 44);
  pebbles(tile, PEBBLES, 40, [0.015, 0.035], 45);
}

function stonyGround(tile: Tile): void {
  wash(tile, SOIL, [0.3, 0.6], 0.012, 51);
  brushMarks(tile, SOIL, 260, [0.35, 0.7], 56);
  turf(tile, GRASS, 260, 0.12, 52);
  const paint = {
    ramps: PEBBLES,
    light: [0.42, 0.7],
    joint: 0.035,
    bevel: 0.09,
    rise: 0.08,
    tilt: 0.8,
    marks: 1,
    grain: 1,
    roughness: 0.85,
  } as const;
  paintCells(tile, sunken(looseCells(tile, 70, 53, 0.8), 0.06, 0.3, 57), paint, 54);
  pebbles(tile, PEBBLES, 420, [0.02, 0.11], 55);
}

const HAVEN = "polyhaven-ground/";

export const GROUND_SURFACES: readonly Surface[] = [
  groundLayer(`${HAVEN}leafy_grass`, 3.2, [0.72, 0.9, 0.52], grass, { folds: 0.26, edges: 0.3, even: 0.85 }),
  groundLayer(`${HAVEN}forrest_ground_01`, 4, [1, 1, 1], earth, { folds: 0.6, even: 0.7 }),
  groundLayer(`${HAVEN}rocky_trail_02`, 4, [0.84, 0.84, 0.86], trail, { folds: 0.6 }),
  groundLayer(`${HAVEN}cobblestone_floor_05`, 3.2, [1, 1, 1], cobbles, { folds: 0.42, even: 0.9 }),
  groundLayer(`${HAVEN}aerial_rocks_02`, 5, [0.95, 0.95, 0.92], stonyGround, { folds: 0.7, edges: 0.5, even: 0.7 }),
];
