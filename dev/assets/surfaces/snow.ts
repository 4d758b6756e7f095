/**
 * The snow land. Its drifts are larger than any texture and come from the land's large-scale shading; here is only what
 * the wind and feet leave on them. All wind blows one way, so that ripples and drifts belong together.
 */

import { mulberry32 } from "#shared/random/rng";
import { looseCells, paintCells } from "../kit/paint/cells";
import { brushMarks, ripples, scatter, sunken, wash } from "../kit/paint/coats";
import { type Ramp, ramp, ramped } from "../kit/paint/palette";
import { layStroke } from "../kit/paint/strokes";
import type { Tile } from "../kit/paint/tile";
import { between } from "../kit/random";
import { clamp, smoothstep } from "../kit/vector";
import { groundLayer, type Surface } from "./surface";

const SNOW = ramp("6f8fc8 98b4de c6d7ee eaf0f5 fffdf6");
const PACKED = ramp("6e7393 9096af b0b4c6 cccfd7 e6e6e6");
const FROSTED_ROCK = [ramp("494d54 6b7075 919591 b3b5ad d6d7d0"), ramp("4f4e55 717273 97968f b9b5ab d8d5cc")];

export function freshSnow(tile: Tile): void {
  ripples(tile, SNOW, 0.78, 0.26, 0.035, 61);
  tile.roughness.fill(0.6);
  brushMarks(tile, SNOW, 70, [0.72, 0.9], 64);
}

/** Pressed hard by boots, wheels and wind: violet beside the blue of the drifts, so that it leads the eye. */
function packedSnow(tile: Tile): void {
  wash(tile, PACKED, [0.54, 0.74], 0.012, 65, 4);
  tile.roughness.fill(0.5);
  brushMarks(tile, PACKED, 240, [0.46, 0.8], 66);
  const random = mulberry32(67);
  scatter(tile, 90, random, (x, y) => {
    const length = between(random, 0.2, 0.42);
    const stroke = { x, y, turn: random() * 6.28, length, width: length * between(random, 0.5, 0.8) };
    const light = between(random, 0.4, 0.56);
    layStroke(tile, stroke, (along, across, ink) => {
      const distance = Math.hypot(along * 2 - 1, across);
      ink.cover = smoothstep(1, 0.5, distance) * 0.55;
      ramped(PACKED, light + clamp(distance) * 0.34, ink.colour);
      ink.height = -0.025 * (1 - distance);
    });
  });
}

/** Rock that the wind keeps bare, in the snow, between graves and round the temple: cool, but of no one land. */
function bareRock(tile: Tile): void {
  wash(tile, FROSTED_ROCK[0] as Ramp, [0.52, 0.66], 0.01, 75, 4);
  brushMarks(tile, FROSTED_ROCK[1] as Ramp, 300, [0.5, 0.7], 76);
  const slabs = {
    ramps: FROSTED_ROCK,
    light: [0.56, 0.66],
    joint: 0.012,
    bevel: 0.12,
    rise: 0.018,
    tilt: 0.5,
    marks: 0.6,
    grain: 1,
    roughness: 0.75,
  } as const;
  paintCells(tile, sunken(looseCells(tile, 110, 71, 0.5), 0.02, 0.12, 74), slabs, 72);
  brushMarks(tile, FROSTED_ROCK[0] as Ramp, 260, [0.52, 0.7], 77);
}

const HAVEN = "polyhaven-ground/";

export const SNOW_SURFACES: readonly Surface[] = [
  groundLayer(`${HAVEN}snow_02`, 4, [0.98, 1, 1.04], freshSnow, { folds: 0.4, edges: 0.15, vivid: 1.3 }),
  groundLayer(`${HAVEN}snow_03`, 3.5, [0.9, 0.92, 0.97], packedSnow, { folds: 0.3, edges: 0.3, vivid: 0.8 }),
  groundLayer(`${HAVEN}rock_ground`, 4, [0.78, 0.8, 0.86], bareRock, { folds: 0.3, edges: 0.3 }),
];
