/** The valley of graves: dusk lies in every hollow, bone and lichen hold the last light. */
import { looseCells, paintCells } from "../kit/paint/cells";
import { brushMarks, pebbles, sunken, turf, wash } from "../kit/paint/coats";
import { ramp } from "../kit/paint/palette";
import type { Tile } from "../kit/paint/tile";
import { groundLayer, type Surface } from "./surface";

const DUST = ramp("3a3740 5c565e 84797a ac9e90 cec0a8");
const DEAD_GRASS = ramp("463c40 77665a a8926e cfb98c");
const GRAVE_STONE = [
  ramp("45404e 74696c a49585 d4c29c"),
  ramp("48404c 786a66 a8967e d8c496"),
  ramp("403e50 6a6670 988e88 c8bca2"),
];

const SLAB = {
  ramps: GRAVE_STONE,
  light: [0.48, 0.72],
  joint: 0.008,
  bevel: 0.05,
  rise: 0.035,
  tilt: 0.5,
  marks: 0.8,
  grain: 1,
  roughness: 0.85,
} as const;

function slabPath(tile: Tile): void {
  wash(tile, DUST, [0.36, 0.62], 0.008, 211);
  turf(tile, DEAD_GRASS, 120, 0.06, 212);
  paintCells(tile, sunken(looseCells(tile, 56, 213, 1.3), 0, 0.035, 215), SLAB, 214);
  pebbles(tile, GRAVE_STONE, 60, [0.02, 0.05], 216);
}

function scree(tile: Tile): void {
  wash(tile, DUST, [0.22, 0.52], 0.012, 221);
  brushMarks(tile, DUST, 260, [0.3, 0.6], 222);
  paintCells(
    tile,
    sunken(looseCells(tile, 90, 227, 1.1), 0, 0.12, 225),
    { ...SLAB, light: [0.4, 0.7], bevel: 0.07, rise: 0.06, tilt: 0.9 },
    224,
  );
  pebbles(tile, GRAVE_STONE, 240, [0.02, 0.08], 226);
}

function dustyEarth(tile: Tile): void {
  wash(tile, DUST, [0.3, 0.6], 0.012, 231);
  brushMarks(tile, DUST, 460, [0.34, 0.74], 232);
  turf(tile, DEAD_GRASS, 150, 0.1, 233);
  pebbles(tile, GRAVE_STONE, 90, [0.02, 0.08], 234);
}

export const VALLEY_SURFACES: readonly Surface[] = [
  groundLayer("polyhaven-ground/grey_stone_path", 3.5, [0.8, 0.78, 0.83], slabPath),
  groundLayer("polyhaven-ground/gray_rocks", 3, [0.74, 0.72, 0.78], scree, { folds: 0.65 }),
  { ...groundLayer("envpack-ground/env_ground_a", 3.6, [0.58, 0.57, 0.6], dustyEarth), format: "webp" },
];
