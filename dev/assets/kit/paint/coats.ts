/**
 * Coats are laid over a whole tile, one after the other: first a wash, then brush marks, then what grows or lies there.
 * Each takes its colours and a seed, so that one recipe serves meadow, wood and desert.
 */

import { mulberry32, type Rng } from "#shared/random/rng";
import { between, pick } from "../random";
import { smoothstep } from "../vector";
import type { Cells } from "./cells";
import { type Ramp, ramped } from "./palette";
import { type Brush, blade, dab, layStroke, leaf, pebble } from "./strokes";
import type { Tile } from "./tile";
import { tilingNoise } from "./tiling-noise";

/** The first coat of every picture: soft light and dark patches, of which `cells` fit along a side. */
export function wash(
  tile: Tile,
  colours: Ramp,
  light: readonly [number, number],
  rise: number,
  seed: number,
  cells = 5,
): void {
  const broad = tilingNoise(tile.size, cells, seed, 4);
  const fine = tilingNoise(tile.size, cells * 5, seed + 9, 3);
  for (let i = 0; i < broad.length; i++) {
    const wave = 0.5 + 0.5 * ((broad[i] as number) * 0.8 + (fine[i] as number) * 0.45);
    ramped(colours, light[0] + (light[1] - light[0]) * wave, tile.colour, i * 3);
    tile.height[i] = rise * ((broad[i] as number) * 0.6 + (fine[i] as number) * 0.5);
  }
}

/** Broad, dry strokes without a direction: what makes a surface look painted instead of filtered. */
export function brushMarks(
  tile: Tile,
  colours: Ramp,
  count: number,
  light: readonly [number, number],
  seed: number,
): void {
  const random = mulberry32(seed);
  scatter(tile, count, random, (x, y) => {
    const length = between(random, 0.2, 0.6);
    const stroke = {
      x,
      y,
      turn: random() * 6.28,
      length,
      width: length * between(random, 0.3, 0.5),
      bend: (random() - 0.5) * 0.7,
    };
    layStroke(tile, stroke, dab(colours, between(random, ...light), 0.34, random() * 20));
  });
}

/** Tufts from dark to light: the last ones lie on top and catch the sun. */
export function turf(tile: Tile, colours: Ramp, tufts: number, size: number, seed: number): void {
  const random = mulberry32(seed);
  const thick = tilingNoise(tile.size, 4, seed + 1, 2);
  scatter(tile, tufts, random, (x, y, order) => {
    const here = sampleAt(tile, thick, x, y);
    if (order > 0.25 && random() > 0.72 + here * 0.9) return;
    const lean = random() * Math.PI * 2;
    const light = 0.38 + order * 0.22 + here * 0.12 + (random() - 0.5) * 0.14;
    const blades = 5 + Math.floor(random() * 5);
    for (let k = 0; k < blades; k++) {
      const turn = lean + (k / (blades - 1) - 0.5) * 2.5 + (random() - 0.5) * 0.4;
      const length = size * between(random, 0.6, 1.25) * (1 - Math.abs(k / (blades - 1) - 0.5) * 0.5);
      const stroke = { x, y, turn, length, width: size * between(random, 0.13, 0.2), bend: (random() - 0.5) * 0.5 };
      layStroke(tile, stroke, blade(colours, light + (random() - 0.5) * 0.1, 0.006 + order * 0.016));
    }
  });
}

export function pebbles(
  tile: Tile,
  ramps: readonly Ramp[],
  count: number,
  size: readonly [number, number],
  seed: number,
): void {
  const random = mulberry32(seed);
  scatter(tile, count, random, (x, y) => {
    const length = between(random, size[0], size[0] + (size[1] - size[0]) * random());
    const stroke = { x, y, turn: random() * 6.28, length, width: length * between(random, 0.65, 0.95) };
    layStroke(tile, { ...stroke, x: x + 0.006, y: y + 0.006, length: length * 1.12 }, shadow);
    layStroke(tile, stroke, pebble(pick(random, ramps), between(random, 0.45, 0.72), length * 0.22, random() * 6));
  });
}

export function fallenLeaves(
  tile: Tile,
  colours: Ramp,
  count: number,
  seed: number,
  size: readonly [number, number] = [0.05, 0.1],
): void {
  const random = mulberry32(seed);
  scatter(tile, count, random, (x, y) => {
    const length = between(random, ...size);
    layStroke(
      tile,
      { x, y, turn: random() * 6.28, length, width: length * 0.5 },
      leaf(colours, between(random, 0.3, 0.7), 0.008),
    );
  });
}

/** Dust, ash or sand that wind has laid over a `share` of what is there, with soft shores. */
export function windblown(
  tile: Tile,
  colours: Ramp,
  light: readonly [number, number],
  share: number,
  seed: number,
): void {
  const shape = tilingNoise(tile.size, 2, seed, 4);
  const tone = tilingNoise(tile.size, 6, seed + 9, 3);
  const dust = [0, 0, 0];
  for (let i = 0; i < shape.length; i++) {
    const cover = smoothstep(-0.3, 0.3, (shape[i] as number) + 2 * share - 1);
    ramped(colours, light[0] + (light[1] - light[0]) * (0.5 + 0.5 * (tone[i] as number)), dust);
    for (let channel = 0; channel < 3; channel++) {
      const under = tile.colour[i * 3 + channel] as number;
      tile.colour[i * 3 + channel] = under + ((dust[channel] as number) - under) * cover;
    }
    (tile.height[i] as number) *= 1 - cover;
  }
}

/**
 * Low waves of blown snow or sand: each rises slowly and ends in a soft edge. They come and go, so that none is seen
 * again.
 */
export function ripples(tile: Tile, colours: Ramp, light: number, depth: number, rise: number, seed: number): void {
  const [across, down] = [-5, 7];
  const bend = tilingNoise(tile.size, 3, seed, 3);
  const reach = tilingNoise(tile.size, 4, seed + 1, 2);
  const broad = tilingNoise(tile.size, 3, seed + 2, 2);
  tile.each((i, x, y) => {
    const place = (x * across + y * down) / tile.metres + (bend[i] as number) * 1.1;
    const along = place - Math.floor(place);
    const wave = smoothstep(0, 0.72, along) * smoothstep(1, 0.78, along);
    const strength = smoothstep(-0.35, 0.5, reach[i] as number);
    ramped(colours, light + ((wave - 0.5) * strength + (broad[i] as number) * 0.4) * depth, tile.colour, i * 3);
    tile.height[i] = wave * strength * rise;
  });
}

/** Sinks every stone by its own depth, from `shallow` to `deep` metres: a stony field instead of a pavement. */
export function sunken(cells: Cells, shallow: number, deep: number, seed: number): Cells {
  const random = mulberry32(seed);
  const depths = Array.from({ length: cells.count }, () => between(random, shallow, deep));
  for (let i = 0; i < cells.inside.length; i++) {
    cells.inside[i] = Math.max(0, (cells.inside[i] as number) - (depths[cells.cell[i] as number] as number));
  }
  return cells;
}

export function scatter(
  tile: Tile,
  count: number,
  random: Rng,
  lay: (x: number, y: number, order: number) => void,
): void {
  for (let i = 0; i < count; i++) lay(random() * tile.metres, random() * tile.metres, i / count);
}

const sampleAt = (tile: Tile, field: Float32Array, x: number, y: number): number =>
  field[
    (Math.floor(y * tile.texelsPerMetre) % tile.size) * tile.size + (Math.floor(x * tile.texelsPerMetre) % tile.size)
  ] as number;

const shadow: Brush = (along, across, ink) => {
  ink.cover = 0.45 * smoothstep(1, 0.6, Math.hypot(along * 2 - 1, across));
  [ink.colour[0], ink.colour[1], ink.colour[2]] = [0.17, 0.12, 0.12];
  ink.height = undefined;
};
