/** The autumn wood: copper litter over dark earth. Leaves lie in drifts, so that calm ground stays between them. */
import { looseCells, paintCells } from "../kit/paint/cells";
import { brushMarks, fallenLeaves, pebbles, sunken, turf, wash } from "../kit/paint/coats";
import { ramp } from "../kit/paint/palette";
import type { Tile } from "../kit/paint/tile";
import { groundLayer, type Surface } from "./surface";

const LITTER = ramp("46302a 7a4f32 a8733e cc9a50 e6c07a");
const HUMUS = ramp("382a38 5a4648 816a5e a88e74 ccb492");
const DRY_BLADES = ramp("4f3a20 86622c b98d3c dcb75c");
const [MADDER, COPPER, GOLD, BROWN] = [
  ramp("521d1c 93351f c85a2f e48a50"),
  ramp("5c2d1a a0551f d48230 f0b05a"),
  ramp("6a4718 ae7c24 dcaa3e f2d478"),
  ramp("3a2522 5f3c2b 875a38 ac7c4c"),
] as const;
const EARTH = ramp("3f383a 5f544d 857865 aa997c ccbc98");
const MOSS = ramp("38402f 566045 788357 a3a870");
const STONES = [ramp("453a3f 6e5f5a 9b8a78 c4b397"), ramp("4e3833 7c5d4c a98669 cfae8a")];

function woodFloor(tile: Tile): void {
  wash(tile, LITTER, [0.3, 0.58], 0.01, 111);
  brushMarks(tile, LITTER, 420, [0.32, 0.66], 112);
  turf(tile, DRY_BLADES, 260, 0.1, 113);
  fallenLeaves(tile, BROWN, 150, 114, [0.09, 0.17]);
  fallenLeaves(tile, COPPER, 130, 115, [0.09, 0.18]);
  fallenLeaves(tile, MADDER, 50, 116, [0.09, 0.17]);
  fallenLeaves(tile, GOLD, 24, 117, [0.09, 0.15]);
}

function leafCarpet(tile: Tile): void {
  wash(tile, HUMUS, [0.2, 0.5], 0.008, 121);
  for (const [colours, count, seed] of [
    [BROWN, 700, 122],
    [COPPER, 460, 123],
    [MADDER, 240, 124],
    [COPPER, 300, 125],
    [GOLD, 90, 126],
  ] as const)
    fallenLeaves(tile, colours, count, seed, [0.12, 0.22]);
}

function oldLeaves(tile: Tile): void {
  wash(tile, HUMUS, [0.25, 0.55], 0.012, 131);
  brushMarks(tile, HUMUS, 300, [0.3, 0.65], 132);
  fallenLeaves(tile, BROWN, 700, 133, [0.09, 0.17]);
  fallenLeaves(tile, MADDER, 110, 134, [0.09, 0.16]);
  pebbles(tile, STONES, 60, [0.03, 0.09], 135);
}

/** Trodden earth: the plaza of the wood, and with a cold tint the whole valley of graves. Calm, so that figures show. */
function bareEarth(tile: Tile): void {
  wash(tile, EARTH, [0.5, 0.7], 0.012, 141, 4);
  brushMarks(tile, EARTH, 380, [0.5, 0.76], 142);
  brushMarks(tile, MOSS, 300, [0.54, 0.78], 149);
  const buried = {
    ramps: [EARTH],
    light: [0.56, 0.68],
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
  groundLayer(`${HAVEN}forest_floor`, 3.4, [0.86, 0.78, 0.7], woodFloor, { folds: 0.4, edges: 0.3 }),
  groundLayer(`${HAVEN}leaves_forest_ground`, 3.6, [0.82, 0.72, 0.64], leafCarpet, { folds: 0.45 }),
  groundLayer(`${HAVEN}dry_decay_leaves`, 3.2, [0.95, 0.85, 0.78], oldLeaves, { folds: 0.45 }),
  groundLayer(`${HAVEN}forest_ground_04`, 3.4, [0.84, 0.82, 0.82], bareEarth, { even: 0.6, folds: 0.35 }),
];
