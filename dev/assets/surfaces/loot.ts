/** What drops are made of: gold as it is struck, and the leather of pouches and straps. */
import { looseCells, paintCells } from "../kit/paint/cells";
import { brushMarks, wash } from "../kit/paint/coats";
import { ramp } from "../kit/paint/palette";
import type { Tile } from "../kit/paint/tile";
import { GROUND_MAPS, type Surface, WALL_MAPS } from "./surface";

const GOLD = ramp("8a4a14 c88a2c f0c050 ffe088 fff4c4");
const LEATHER = [ramp("3c1e18 6e3a26 a2613a cc8e58"), ramp("42221a 764028 a86840 d0945e")];

function gold(tile: Tile): void {
  wash(tile, GOLD, [0.46, 0.72], 0.004, 711, 4);
  brushMarks(tile, GOLD, 130, [0.5, 0.9], 712);
  tile.roughness.fill(0.34);
  tile.metal = 1;
}

function leather(tile: Tile): void {
  wash(tile, LEATHER[0] as (typeof LEATHER)[number], [0.34, 0.5], 0.001, 721);
  const pores = {
    ramps: LEATHER,
    light: [0.5, 0.6],
    joint: 0.0004,
    bevel: 0.008,
    rise: 0.002,
    tilt: 0.4,
    marks: 0.8,
    grain: 1,
    roughness: 0.62,
  } as const;
  paintCells(tile, looseCells(tile, 620, 722, 1.4), pores, 723);
}

const finish = { folds: 0.4, edges: 0.4, even: 0.6, drawnWith: [1, 1, 1] } as const;

export const LOOT_SURFACES: readonly Surface[] = [
  { path: "loot/gold", texels: 512, metres: 0.6, maps: [...GROUND_MAPS, "ORM"], finish, paint: gold },
  { path: "loot/leather", texels: 512, metres: 0.5, maps: WALL_MAPS, finish, paint: leather },
];
