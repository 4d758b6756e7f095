/** The temple: pale flags under a violet sky, and between them what is left of the turquoise glaze. */

import { mulberry32 } from "#shared/random/rng";
import { type Cells, octagons, paintCells } from "../kit/paint/cells";
import { brushMarks, wash, windblown } from "../kit/paint/coats";
import { ramp } from "../kit/paint/palette";
import type { Tile } from "../kit/paint/tile";
import { tilingNoise } from "../kit/paint/tiling-noise";
import { CALM, groundLayer, type Surface, wallSurface } from "./surface";

const JOINT = ramp("2e2a42 4a4560 6f6880 958c98");
const MARBLE = [
  ramp("4c4458 7c7072 ae9e8a decca2"),
  ramp("4c4458 7c7072 ae9e8a decca2"),
  ramp("48465a 767274 a6a090 d6cca8"),
  ramp("504258 826c70 b49a86 e2c89e"),
];
const GLAZE = [ramp("0c4150 14707e 2ba6a8 86dcd0"), ramp("0c4150 14707e 2ba6a8 86dcd0"), ramp("1b2a60 2c4a98 5484cc")];
/** Warm, as the moon takes the yellow out of everything: dark monsters and blue ghosts both show on it. */
const DUST = ramp("4c4a60 7a7278 b09e86 d8c498 f0e2ba");
const PALE = [ramp("4c4a60 7e747c b4a284 dfcc9c"), ramp("4c4a62 7a727c ac9c86 d8c69c")];
const WORN_GLAZE = [ramp("3c5a6a 5a8088 80a69e b4cab2"), ramp("4a5676 6a7c98 8e9eaa b8c4b8")];

const FLAG = {
  ramps: MARBLE,
  light: [0.36, 0.54],
  joint: 0.012,
  bevel: 0.045,
  rise: 0.03,
  tilt: 0.5,
  marks: 0.9,
  grain: 1,
  roughness: 0.6,
} as const;

function templeFloor(tile: Tile): void {
  wash(tile, JOINT, [0.2, 0.5], 0.004, 511);
  const perSide = 4;
  const cells = octagons(tile, perSide, tile.metres * 0.062, 0.016, 512);
  const random = mulberry32(513);
  const glazed = Array.from({ length: cells.count }, (_, cell) => cell >= perSide * perSide && random() < 0.4);
  paintCells(tile, cells, { ...FLAG, where: (cell) => !glazed[cell] }, 514);
  const glaze = { ...FLAG, ramps: GLAZE, light: [0.6, 0.84], bevel: 0.03, marks: 0.5, roughness: 0.25 } as const;
  paintCells(tile, cells, { ...glaze, where: (cell) => glazed[cell] === true }, 515);
  brushMarks(tile, JOINT, 70, [0.4, 0.7], 516);
}

/** Some flags have burst: a crack runs right across them, never quite straight. */
function burst(cells: Cells, tile: Tile, share: number, seed: number): Cells {
  const random = mulberry32(seed);
  const half = tile.metres / 8;
  const cracks = Array.from({ length: cells.count }, (_, cell) => {
    const way = random() * Math.PI;
    const isOpen = random() < share && cell < cells.count / 2; // the second half are the small squares
    return { x: Math.cos(way), y: Math.sin(way), aside: random() * 0.5 - 0.25, isOpen };
  });
  const stray = tilingNoise(tile.size, 14, seed, 3);
  for (let i = 0; i < cells.cell.length; i++) {
    const { x, y, aside, isOpen } = cracks[cells.cell[i] as number] as (typeof cracks)[number];
    if (!isOpen) continue;
    const away = x * (cells.right[i] as number) + y * (cells.down[i] as number) + aside + (stray[i] as number) * 0.16;
    cells.inside[i] = Math.min(cells.inside[i] as number, Math.abs(away) * half);
  }
  return cells;
}

/** The pavement of the whole land: the same flags, worn, cracked or gone, and half of them under dust. */
function templeGround(tile: Tile): void {
  wash(tile, DUST, [0.36, 0.48], 0.004, 521);
  const cells = burst(octagons(tile, 4, tile.metres * 0.034, 0.05, 522), tile, 0.4, 528);
  const isGone = (cell: number) => cell === 2 || cell === 9 || cell === 15;
  // three of the sixteen small squares have kept their glaze, none beside another: they would draw lines over the land
  const isGlazed = (cell: number) => cell === 17 || cell === 23 || cell === 28;
  const worn = { ...FLAG, ramps: PALE, light: [0.3, 0.68], joint: 0.02, bevel: 0.1, rise: 0.025, marks: 0.4 } as const;
  paintCells(tile, cells, { ...worn, where: (cell) => !isGlazed(cell) && !isGone(cell) }, 524);
  paintCells(tile, cells, { ...worn, ramps: WORN_GLAZE, where: isGlazed }, 525);
  windblown(tile, DUST, [0.46, 0.56], 0.4, 534);
  brushMarks(tile, DUST, 200, [0.44, 0.62], 527);
}

export const TEMPLE_SURFACES: readonly Surface[] = [
  groundLayer("polyhaven-ground/monastery_stone_floor", 4, [0.8, 0.78, 0.87], templeGround, { ...CALM, even: 0.6 }),
  wallSurface("monastery_stone_floor", 3, [1, 1, 1], templeFloor),
];
