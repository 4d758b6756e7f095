/** The valley of graves: dusk lies in every hollow, bone and lichen hold the last light. */
import { looseCells, paintCells } from "../kit/paint/cells";
import { brushMarks, pebbles, sunken, wash } from "../kit/paint/coats";
import { ramp } from "../kit/paint/palette";
import type { Tile } from "../kit/paint/tile";
import { groundLayer, type Surface } from "./surface";

const DUST = ramp("43434e 616069 85827f a9a295 cac0a8");
const BONE_DUST = ramp("5e5a5a 858078 aaa292 cbc2ac");
const DEAD_GRASS = ramp("5c5558 7d736f a08f78 b9a888");
const GRAVE_STONE = [
  ramp("5a5658 7f7a74 a69d8f c9bda4"),
  ramp("5c565a 827b76 a99e8c ccbf9f"),
  ramp("575860 7a7979 a29b92 c5bba6"),
];

/** Worn flat and half buried: the dust between the slabs is hardly darker than they are. */
const SLAB = {
  ramps: GRAVE_STONE,
  light: [0.54, 0.68],
  joint: 0.012,
  bevel: 0.07,
  rise: 0.02,
  tilt: 0.4,
  marks: 0.6,
  grain: 1,
  roughness: 0.85,
} as const;

/** The palest ground of the valley: it shows the way from afar. */
function slabPath(tile: Tile): void {
  wash(tile, BONE_DUST, [0.52, 0.6], 0.008, 211);
  brushMarks(tile, BONE_DUST, 160, [0.5, 0.66], 212);
  paintCells(tile, sunken(looseCells(tile, 40, 213, 1.5), 0, 0.09, 215), SLAB, 214);
}

function scree(tile: Tile): void {
  wash(tile, DUST, [0.36, 0.52], 0.012, 221);
  brushMarks(tile, DUST, 260, [0.38, 0.58], 222);
  const rubble = { ...SLAB, ramps: [DUST], light: [0.42, 0.54], bevel: 0.1, tilt: 0.6 } as const;
  paintCells(tile, sunken(looseCells(tile, 90, 227, 0.6), 0.01, 0.08, 225), rubble, 224);
}

function dustyEarth(tile: Tile): void {
  wash(tile, DUST, [0.38, 0.58], 0.012, 231);
  brushMarks(tile, DUST, 420, [0.4, 0.66], 232);
  brushMarks(tile, DEAD_GRASS, 90, [0.4, 0.6], 233);
  pebbles(tile, GRAVE_STONE, 24, [0.03, 0.08], 234);
}

export const VALLEY_SURFACES: readonly Surface[] = [
  groundLayer("polyhaven-ground/grey_stone_path", 3.5, [0.8, 0.78, 0.83], slabPath, { folds: 0.15, edges: 0.3 }),
  groundLayer("polyhaven-ground/gray_rocks", 3, [0.74, 0.72, 0.78], scree, { folds: 0.3, edges: 0.3 }),
  { ...groundLayer("envpack-ground/env_ground_a", 3.6, [0.58, 0.57, 0.6], dustyEarth), format: "webp" },
];
