/** The temple: pale flags under a violet sky, and between them what is left of the turquoise glaze. */
import { octagons, paintCells } from "../kit/paint/cells";
import { brushMarks, wash } from "../kit/paint/coats";
import { ramp } from "../kit/paint/palette";
import type { Tile } from "../kit/paint/tile";
import { mulberry32 } from "../kit/random";
import { groundLayer, type Surface, wallSurface } from "./surface";

const JOINT = ramp("2e2a42 4a4560 6f6880 958c98");
const MARBLE = [
  ramp("4c4458 7c7072 ae9e8a decca2"),
  ramp("4c4458 7c7072 ae9e8a decca2"),
  ramp("48465a 767274 a6a090 d6cca8"),
  ramp("504258 826c70 b49a86 e2c89e"),
];
const GLAZE = [ramp("0c4150 14707e 2ba6a8 86dcd0"), ramp("0c4150 14707e 2ba6a8 86dcd0"), ramp("1b2a60 2c4a98 5484cc")];

function templeFloor(tile: Tile): void {
  wash(tile, JOINT, [0.2, 0.5], 0.004, 511);
  const perSide = 4;
  const cells = octagons(tile, perSide, tile.metres * 0.062, 0.016, 512);
  const random = mulberry32(513);
  const glazed = Array.from({ length: cells.count }, (_, cell) => cell >= perSide * perSide && random() < 0.4);
  const flag = {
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
  paintCells(tile, cells, { ...flag, where: (cell) => !glazed[cell] }, 514);
  const glaze = { ...flag, ramps: GLAZE, light: [0.6, 0.84], bevel: 0.03, marks: 0.5, roughness: 0.25 } as const;
  paintCells(tile, cells, { ...glaze, where: (cell) => glazed[cell] === true }, 515);
  brushMarks(tile, JOINT, 70, [0.4, 0.7], 516);
}

export const TEMPLE_SURFACES: readonly Surface[] = [
  groundLayer("polyhaven-ground/monastery_stone_floor", 4, [0.7, 0.68, 0.77], templeFloor),
  wallSurface("monastery_stone_floor", 3, [1, 1, 1], templeFloor),
];
