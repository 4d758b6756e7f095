/**
 * Pictures of light: most are white on nothing, coloured by the game. Each is one function from a place in the square
 * (x to the right, y up, -1..1) to the ink there. A hand never draws an even line, so most shapes ask `wander` where
 * they are.
 */
import type { Colour } from "../kit/paint/palette";
import { sampleField, tilingNoise } from "../kit/paint/tiling-noise";
import { clamp, smoothstep } from "../kit/vector";

/** Opacity, and how light the ink is: white unless given, so that smoke and clods can have a shaded side. */
export type Ink = number | readonly [opacity: number, light: number];

export interface Sprite {
  /** Share of red, green and blue in the ink: all of each unless given. */
  tint?: Colour;
  /** Below `/assets/`, without the ending. */
  path: string;
  size: 128 | 256 | 512;
  paint: (x: number, y: number) => Ink;
  /** Also written on a black ground: for pictures of which the game reads only the red channel. */
  onBlack?: boolean;
}

export function paintSprite({ size, paint, tint = [1, 1, 1], onBlack = false }: Sprite): Uint8Array {
  const pixels = new Uint8Array(size * size * 4);
  for (let row = 0, at = 0; row < size; row++) {
    for (let column = 0; column < size; column++, at += 4) {
      const [x, y] = [((column + 0.5) / size) * 2 - 1, 1 - ((row + 0.5) / size) * 2];
      const ink = paint(x, y);
      const [opacity, light] = typeof ink === "number" ? [ink, 1] : ink;
      const alpha = clamp(opacity);
      const seen = onBlack ? light * alpha : light;
      for (const [k, share] of tint.entries()) pixels[at + k] = Math.round(clamp(seen * share) * 255);
      pixels[at + 3] = Math.round(alpha * 255);
    }
  }
  return pixels;
}

const NOISE = tilingNoise(256, 4, 77, 4);

/** Soft noise in about -1..1 that never jumps; repeats every 2 units. Other seeds look at another piece of it. */
export const wander = (x: number, y: number, seed: number, scale = 1): number =>
  sampleField(NOISE, 256, x * 128 * scale + seed * 37.7, y * 128 * scale + seed * 91.3);

/** The same round the centre, so that it closes on itself at the back. */
export const wanderRound = (angle: number, seed: number, scale = 1): number =>
  wander(Math.cos(angle) * 0.5 * scale, Math.sin(angle) * 0.5 * scale, seed);

/** 1 inside, 0 at the rim, nothing outside: keeps every picture clear of its own edge. */
export const vignette = (radius: number, from = 0.7, to = 0.97): number => smoothstep(to, from, radius);

/** A line with a bright heart and a faint halo; `distance` from its middle, `width` of the whole stroke. */
export const stroke = (distance: number, width: number): number =>
  smoothstep(width * 0.5, width * 0.24, Math.abs(distance)) + 0.22 * Math.exp(-Math.abs(distance) / width);
