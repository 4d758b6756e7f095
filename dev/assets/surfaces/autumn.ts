/**
 * The autumn wood: gold and copper over cool moss. All that hunts here is red or brown, so the ground keeps to green, umber
 * and pale gold; the trees alone burn.
 */
import { looseCells, paintCells } from "../kit/paint/cells";
import { brushMarks, fallenLeaves, sunken, turf, wash } from "../kit/paint/coats";
import { ramp } from "../kit/paint/palette";
import type { Tile } from "../kit/paint/tile";
import { CALM, groundLayer, type Surface } from "./surface";

const MOSS = ramp("38402f 566045 788357 a3a870");
const WOOD_MOSS = ramp("3f4a3c 5a674c 7a835c 9d9f72 c4bd90");
const LITTER = ramp("54493a 776549 9a845c bda274 dcc596");
const COPPER = ramp("70492f 9c6a3e c28c50 dfb374");
const GOLD = ramp("806238 b08d48 d2b062 ecd490");
const STRAW = ramp("756548 9c8a60 bfae7e dccfa2");
const EARTH = ramp("3f383a 5f544d 857865 aa997c ccbc98");

function woodFloor(tile: Tile): void {
  wash(tile, WOOD_MOSS, [0.4, 0.58], 0.01, 111, 4);
  brushMarks(tile, WOOD_MOSS, 420, [0.4, 0.64], 112);
  turf(tile, WOOD_MOSS, 260, 0.1, 113);
  brushMarks(tile, LITTER, 150, [0.42, 0.62], 118);
  fallenLeaves(tile, LITTER, 110, 114, [0.09, 0.16]);
  fallenLeaves(tile, GOLD, 90, 117, [0.1, 0.17]);
}

/** Where one hunts: so many leaves that none stands out. */
function leafCarpet(tile: Tile): void {
  wash(tile, LITTER, [0.5, 0.62], 0.008, 121);
  for (const [colours, count, seed] of [
    [LITTER, 420, 122],
    [COPPER, 260, 123],
    [STRAW, 300, 124],
    [GOLD, 360, 125],
  ] as const)
    fallenLeaves(tile, colours, count, seed, [0.16, 0.28]);
  brushMarks(tile, GOLD, 300, [0.44, 0.64], 127);
}

function oldLeaves(tile: Tile): void {
  wash(tile, LITTER, [0.36, 0.54], 0.012, 131);
  brushMarks(tile, LITTER, 300, [0.38, 0.62], 132);
  fallenLeaves(tile, LITTER, 320, 133, [0.1, 0.18]);
  fallenLeaves(tile, GOLD, 240, 135, [0.11, 0.19]);
  brushMarks(tile, LITTER, 220, [0.4, 0.62], 134);
}

/** Trodden earth: the plaza of the wood, and with a cold tint the whole valley of graves. Calm, so that figures show. */
function bareEarth(tile: Tile): void {
  wash(tile, EARTH, [0.66, 0.84], 0.012, 141, 4);
  brushMarks(tile, EARTH, 380, [0.66, 0.92], 142);
  brushMarks(tile, MOSS, 300, [0.7, 0.94], 149);
  const buried = {
    ramps: [EARTH],
    light: [0.7, 0.82],
    joint: 0.03,
    bevel: 0.1,
    rise: 0.015,
    tilt: 0.5,
    marks: 0.6,
    grain: 1,
    roughness: 0.9,
  } as const;
  paintCells(tile, sunken(looseCells(tile, 110, 146, 0.6), 0.06, 0.2, 147), buried, 148);
}

const HAVEN = "polyhaven-ground/";

export const AUTUMN_SURFACES: readonly Surface[] = [
  groundLayer(`${HAVEN}forest_floor`, 3.4, [0.86, 0.78, 0.7], woodFloor, CALM),
  groundLayer(`${HAVEN}leaves_forest_ground`, 3.6, [0.82, 0.72, 0.64], leafCarpet, CALM),
  groundLayer(`${HAVEN}dry_decay_leaves`, 3.2, [0.95, 0.85, 0.78], oldLeaves, CALM),
  groundLayer(`${HAVEN}forest_ground_04`, 3.4, [0.84, 0.82, 0.82], bareEarth, { even: 0.6, folds: 0.35 }),
];
