/** What crypts, ice caves and dragon lairs are built of, and the cloth of the camps above them. */

import { mulberry32 } from "#shared/random/rng";
import { courses, looseCells, paintCells } from "../kit/paint/cells";
import { brushMarks, scatter, turf, wash, windblown } from "../kit/paint/coats";
import { type Ramp, ramp, ramped } from "../kit/paint/palette";
import { layStroke } from "../kit/paint/strokes";
import type { Tile } from "../kit/paint/tile";
import { tilingNoise } from "../kit/paint/tiling-noise";
import { between } from "../kit/random";
import { clamp, smoothstep } from "../kit/vector";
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
const ICE_ROCK = [ramp("24325c 4a648c 7e98b0 b8d0d8"), ramp("28345a 506a8e 869eb4 c0d4da")];
const FLOOR_ICE = ramp("28466e 4c7a9e 86b2c2 c2dcdc f4f8f2");
/** Hardly any blue: where torches outshine it, red stone would turn pink. */
const LAIR_ROCK = [ramp("1e0f08 482614 784424 a86c3c"), ramp("24140e 522c1a 804c2e b07648")];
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

/** The faces of broken rock, in metres: how far they lean and stand out, and how wide the cracks between them are. */
const FACES = [
  { count: 13, lean: 0.08, step: 0.04, crack: 0.02, dark: 0.22 },
  { count: 74, lean: 0.04, step: 0.012, crack: 0.008, dark: 0.09 },
] as const;

/** Rock that broke and was never worn: great faces that lean every way, each split into smaller ones. */
const cliff =
  (ramps: readonly Ramp[], light: readonly [number, number], seed: number) =>
  (tile: Tile): void => {
    const random = mulberry32(seed);
    const layers = FACES.map(({ count, lean, step, crack, dark }) => {
      const cells = looseCells(tile, count, seed + count, 2);
      const faces = Array.from({ length: count }, () => ({
        right: between(random, -lean, lean),
        down: between(random, -lean, lean),
        level: between(random, -step, step),
      }));
      return { cells, faces, crack, dark };
    });
    const broad = tilingNoise(tile.size, 4, seed + 1, 3);
    const grain = tilingNoise(tile.size, 26, seed + 2, 3);
    for (let i = 0; i < broad.length; i++) {
      let [height, lit, shade] = [(grain[i] as number) * 0.004, 0.5, 0];
      for (const { cells, faces, crack, dark } of layers) {
        const { right, down, level } = faces[cells.cell[i] as number] as (typeof faces)[number];
        height += level + right * (cells.right[i] as number) + down * (cells.down[i] as number);
        lit += down * 4 - right * 1.5;
        shade = Math.max(shade, dark * smoothstep(crack, 0, cells.inside[i] as number));
      }
      lit = clamp(lit + (broad[i] as number) * 0.2 + (grain[i] as number) * 0.16);
      const colours = ramps[(layers[0]?.cells.cell[i] as number) % ramps.length] as Ramp;
      ramped(colours, light[0] + (light[1] - light[0]) * lit - shade, tile.colour, i * 3);
      tile.height[i] = height - shade * 0.05;
      tile.roughness[i] = 0.95;
    }
    brushMarks(tile, ramps[0] as Ramp, 90, light, seed + 3);
    // Torches hang half a metre before it. Metal takes half of their light, except on low quality, which knows none.
    tile.metal = 0.5;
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

/** With folds as dark as those of masonry, the faces of the rock would look like cobbles. */
const CLIFF = { folds: 0.26, edges: 0.35 };

export const DUNGEON_SURFACES: readonly Surface[] = [
  wallSurface("rock_wall_08", 2.6, [0.92, 0.9, 0.88], cryptWall),
  wallSurface("rock_tile_floor", 3.2, [0.62, 0.6, 0.6], cryptFloor, CALM),
  wallSurface("mossy_stone_wall", 2.5, [1.2, 1.2, 1.2], mossyWall),
  wallSurface("rock_face_03", 3.2, [0.62, 0.74, 0.9], cliff(ICE_ROCK, [0.2, 0.9], 641), CLIFF),
  wallSurface("dark_rock_02", 3, [1.05, 0.92, 0.86], cliff(LAIR_ROCK, [0.08, 0.8], 671), CLIFF),
  wallSurface("snow_02", 3, [1.05, 1.05, 1.05], freshSnow, { folds: 0.35, edges: 0.2 }),
  { ...wallSurface("hessian_380", 1.6, [1.23, 1.48, 1.62], linen, { folds: 0.4, edges: 0.3 }), texels: 512 },
  { ...groundLayer("ambientcg-ground/Ice003", 4, [0.72, 0.78, 0.86], iceFloor, { folds: 0 }), maps: [] },
];
