/** What crypts, ice caves and dragon lairs are built of, and the cloth of the camps above them. */

import { mulberry32 } from "#shared/random/rng";
import { courses, looseCells, paintCells } from "../kit/paint/cells";
import { brushMarks, scatter, turf, wash, windblown } from "../kit/paint/coats";
import { type Ramp, ramp, ramped } from "../kit/paint/palette";
import { layStroke } from "../kit/paint/strokes";
import type { Tile } from "../kit/paint/tile";
import { tilingNoise } from "../kit/paint/tiling-noise";
import { between } from "../kit/random";
import { smoothstep } from "../kit/vector";
import { freshSnow } from "./snow";
import { CALM, groundLayer, type Surface, wallSurface } from "./surface";

const CRYPT_MORTAR = ramp("2a2230 4a3e44 6e5f5a 988672");
const CRYPT_STONE = [
  ramp("352b3a 62535a 988673 d0bd96"),
  ramp("352b3a 62535a 988673 d0bd96"),
  ramp("322e42 5c5866 8e8680 c6bba2"),
  ramp("3a2a34 6c5250 a28468 d6ba8c"),
];
const MOSS = ramp("2c3a26 4c6134 7c8a44 b0b060");
const ICE = ramp("24407a 3f74a8 74b0cc b4dce0 eef8f2");
const ICE_ROCK = [ramp("2c3a66 4c6a92 7ea2b8 c0d8dc"), ramp("30406c 546e94 88a4b6 c8d8d8")];
const FLOOR_ICE = ramp("28466e 4c7a9e 86b2c2 c2dcdc f4f8f2");
const LAIR_ROCK = [ramp("22161e 462a2c 7a4a3e b07c5c"), ramp("241a24 48303a 765250 a88470")];
const LINEN = ramp("6a5040 9a7c5c c6a880 e4cca4 f4e4c4");

const BLOCK = {
  ramps: CRYPT_STONE,
  light: [0.44, 0.7],
  joint: 0.012,
  bevel: 0.05,
  rise: 0.05,
  tilt: 0.6,
  marks: 1,
  grain: 1,
  roughness: 0.85,
} as const;

function cryptWall(tile: Tile): void {
  wash(tile, CRYPT_MORTAR, [0.2, 0.6], 0.006, 611);
  const [tall, low] = [
    { height: 3, pieces: 3 },
    { height: 2, pieces: 5 },
  ];
  const layout = { rows: [tall, low, tall, low, low], uneven: 0.7, corner: 0.05, stray: 0.025 };
  paintCells(tile, courses(tile, layout, 612), { ...BLOCK, light: [0.56, 0.82] }, 613);
}

/** Great slabs over the dead, half under the dust that sifts down on them: what stands there shows, not the joints. */
function cryptFloor(tile: Tile): void {
  const pale = [CRYPT_STONE[0], CRYPT_STONE[3]] as Ramp[];
  wash(tile, pale[0] as Ramp, [0.56, 0.68], 0.004, 621);
  const rows = [
    { height: 4, pieces: 2 },
    { height: 3, pieces: 3 },
    { height: 4, pieces: 2 },
  ];
  const slabs = courses(tile, { rows, uneven: 0.5, corner: 0.05, stray: 0.02 }, 622);
  paintCells(tile, slabs, { ...BLOCK, ramps: pale, light: [0.74, 0.9], bevel: 0.05, rise: 0.012, tilt: 0.4 }, 623);
  windblown(tile, pale[0] as Ramp, [0.7, 0.84], 0.4, 625);
  brushMarks(tile, CRYPT_STONE[2] as Ramp, 160, [0.66, 0.9], 624);
}

function mossyWall(tile: Tile): void {
  wash(tile, MOSS, [0.1, 0.5], 0.01, 631);
  paintCells(tile, looseCells(tile, 34, 632, 1.5), { ...BLOCK, bevel: 0.07, joint: 0.016 }, 633);
  turf(tile, MOSS, 300, 0.05, 634);
}

/** Great planes, broken rather than worn: the cave's walls reach over several repeats. */
const cliff =
  (ramps: readonly Ramp[], joint: Ramp, seed: number) =>
  (tile: Tile): void => {
    wash(tile, joint, [0.2, 0.6], 0.01, seed);
    const faces = { ...BLOCK, ramps, light: [0.4, 0.72], joint: 0.003, bevel: 0.12, rise: 0.12, tilt: 1 } as const;
    paintCells(tile, looseCells(tile, 22, seed + 1, 1.7), faces, seed + 2);
    brushMarks(tile, ramps[0] as Ramp, 140, [0.45, 0.85], seed + 3);
  };

/**
 * Dark and clear, so that one looks into it. A crack is a plane that runs down into the ice: sharp where it meets the
 * surface, then lost. Where the wind reaches, frost lies over it.
 */
function iceFloor(tile: Tile): void {
  wash(tile, FLOOR_ICE, [0.2, 0.5], 0.002, 651, 2);
  brushMarks(tile, FLOOR_ICE, 60, [0.26, 0.48], 652);
  const random = mulberry32(653);
  scatter(tile, 15, random, (x, y, order) => {
    const length = between(random, 0.9, 2.4) * (1.2 - order);
    const stroke = { x, y, turn: random() * 6.28, length, width: length * between(random, 0.2, 0.45) };
    layStroke(tile, stroke, (along, across, ink) => {
      const depth = (across + 1) / 2;
      const ends = smoothstep(0, 0.2, along) * smoothstep(1, 0.6, along);
      ink.cover = ends * (smoothstep(0.03, 0.008, depth) * 0.5 + 0.34 * (1 - depth) ** 2.2);
      ramped(FLOOR_ICE, 0.86 - depth * 0.3, ink.colour);
      ink.height = undefined;
    });
  });
  windblown(tile, FLOOR_ICE, [0.62, 0.8], 0.26, 654);
}

/** Coarse linen: the game dyes it for tents, banners and sacks, and makes it a third brighter. */
function linen(tile: Tile): void {
  const threads = 64;
  const slub = tilingNoise(tile.size, 20, 661, 3, 0.2);
  const folds = tilingNoise(tile.size, 3, 662, 3);
  tile.each((i, x, y) => {
    const [u, v] = [(x / tile.metres) * threads, (y / tile.metres) * threads];
    const over = (Math.floor(u) + Math.floor(v)) % 2 === 0;
    const across = Math.sin(Math.PI * ((over ? v : u) % 1)) ** 0.7;
    const along = Math.sin(Math.PI * ((over ? u : v) % 1)) ** 0.4;
    const light = 0.36 + 0.24 * across * along + (slub[i] as number) * 0.12 + (folds[i] as number) * 0.12;
    ramped(LINEN, light + (over ? 0.04 : 0), tile.colour, i * 3);
    tile.height[i] = across * along * 0.003 + (folds[i] as number) * 0.004;
    tile.roughness[i] = 0.95;
  });
}

/** Folds as dark as those of masonry would make cobbles of its planes. */
const CLIFF = { folds: 0.26, edges: 0.35 };

export const DUNGEON_SURFACES: readonly Surface[] = [
  wallSurface("rock_wall_08", 2.6, [0.92, 0.9, 0.88], cryptWall),
  wallSurface("rock_tile_floor", 3.2, [0.62, 0.6, 0.6], cryptFloor, CALM),
  wallSurface("mossy_stone_wall", 2.5, [1.2, 1.2, 1.2], mossyWall),
  wallSurface("rock_face_03", 3.2, [0.62, 0.74, 0.9], cliff(ICE_ROCK, ICE, 641), CLIFF),
  wallSurface("dark_rock_02", 3, [1.05, 0.92, 0.86], cliff(LAIR_ROCK, LAIR_ROCK[0] as Ramp, 671), CLIFF),
  wallSurface("snow_02", 3, [1.05, 1.05, 1.05], freshSnow, { folds: 0.35, edges: 0.2 }),
  { ...wallSurface("hessian_380", 1.6, [1.23, 1.48, 1.62], linen, { folds: 0.4, edges: 0.3 }), texels: 512 },
  { ...groundLayer("ambientcg-ground/Ice003", 4, [0.72, 0.78, 0.86], iceFloor, { folds: 0 }), maps: [] },
];
