/**
 * Strokes are what a brush would lay down: blades, leaves, pebbles, dabs. One stroke is a small picture with its own
 * place, turn and size; the brush says for each of its points what ink it leaves there.
 */

import { clamp, smoothstep } from "../vector";
import { type Ramp, ramped } from "./palette";
import type { Tile } from "./tile";

/** All lengths in metres; `bend` is how far the tip leaves the straight line, as a share of the length. */
export interface Stroke {
  x: number;
  y: number;
  turn: number;
  length: number;
  width: number;
  bend?: number;
  /**
   * For shingles and thatch: hidden where something higher lies already, so that the order of strokes does not matter.
   */
  stacked?: boolean;
}

/** What the brush leaves at one point. The record is reused: set every field. */
export interface Ink {
  cover: number;
  colour: [number, number, number];
  /** Metres above what lies under the stroke's middle; undefined where the stroke only colours. */
  height: number | undefined;
}

/** `along` runs from 0 at the root to 1 at the tip, `across` from -1 to 1. */
export type Brush = (along: number, across: number, ink: Ink) => void;

const ink: Ink = { cover: 0, colour: [0, 0, 0], height: 0 };

export function layStroke(tile: Tile, stroke: Stroke, brush: Brush): void {
  const { size, texelsPerMetre, colour, height } = tile;
  const cos = Math.cos(stroke.turn);
  const sin = Math.sin(stroke.turn);
  const bend = (stroke.bend ?? 0) * stroke.length;
  const midX = stroke.x + (cos * stroke.length) / 2 - (sin * bend) / 2;
  const midY = stroke.y + (sin * stroke.length) / 2 + (cos * bend) / 2;
  const reach = Math.hypot(stroke.length, Math.abs(bend)) / 2 + stroke.width;
  const firstX = Math.floor((midX - reach) * texelsPerMetre);
  const lastX = Math.ceil((midX + reach) * texelsPerMetre);
  const firstY = Math.floor((midY - reach) * texelsPerMetre);
  const lastY = Math.ceil((midY + reach) * texelsPerMetre);
  const middle =
    wrapped(Math.round(midY * texelsPerMetre), size) * size + wrapped(Math.round(midX * texelsPerMetre), size);
  const ground = stroke.stacked ? 0 : (height[middle] as number);
  for (let py = firstY; py <= lastY; py++) {
    const row = wrapped(py, size) * size;
    const dy = py / texelsPerMetre - stroke.y;
    for (let px = firstX; px <= lastX; px++) {
      const dx = px / texelsPerMetre - stroke.x;
      const along = (dx * cos + dy * sin) / stroke.length;
      if (along < 0 || along > 1) continue;
      const across = (dy * cos - dx * sin - bend * along * along) / (stroke.width / 2);
      if (across < -1 || across > 1) continue;
      brush(along, across, ink);
      if (ink.cover <= 0) continue;
      const i = row + wrapped(px, size);
      if (stroke.stacked && (ink.height ?? 0) < (height[i] as number)) continue;
      const cover = Math.min(1, ink.cover);
      for (let channel = 0; channel < 3; channel++) {
        const under = colour[i * 3 + channel] as number;
        colour[i * 3 + channel] = under + ((ink.colour[channel] as number) - under) * cover;
      }
      if (ink.height !== undefined)
        height[i] = (height[i] as number) + (ground + ink.height - (height[i] as number)) * cover;
    }
  }
}

const wrapped = (texel: number, size: number): number => ((texel % size) + size) % size;

/**
 * A blade of grass: as dark as the ground at its root, brighter and higher at the tip, one side lighter than the other.
 */
export function blade(colours: Ramp, light: number, rise: number): Brush {
  return (along, across, out) => {
    const half = 1 - along ** 2.2;
    const edge = Math.abs(across) / Math.max(0.05, half);
    out.cover = edge > 1 ? 0 : smoothstep(1, 0.7, edge) * smoothstep(0, 0.12, along);
    ramped(colours, light * (0.72 + 0.28 * along) + (across > 0 ? 0.06 : -0.04), out.colour);
    out.height = rise * (0.25 + 0.75 * along) * (1 - 0.3 * edge);
  };
}

/** A stone lying in the ground: a flat, light top and a soft rim. */
export function pebble(colours: Ramp, light: number, rise: number, corners: number): Brush {
  return (along, across, out) => {
    const x = along * 2 - 1;
    const angle = Math.atan2(across, x);
    const rim = 0.86 + 0.08 * Math.sin(angle * 3 + corners) + 0.06 * Math.sin(angle * 5 + corners * 2.3);
    const distance = Math.hypot(x, across) / rim;
    out.cover = smoothstep(1, 0.9, distance);
    const top = Math.sqrt(1 - clamp(distance) ** 2.6);
    ramped(colours, light + (top - 0.8) * 0.5, out.colour);
    out.height = rise * top;
  };
}

/** A fallen leaf: pointed at both ends, folded along the middle. */
export function leaf(colours: Ramp, light: number, rise: number): Brush {
  return (along, across, out) => {
    const half = Math.sin(Math.PI * along ** 0.8) ** 0.8;
    const edge = Math.abs(across) / Math.max(0.04, half);
    out.cover = smoothstep(1, 0.82, edge);
    ramped(colours, light + (across > 0 ? 0.12 : -0.08) - smoothstep(0.18, 0, Math.abs(across)) * 0.16, out.colour);
    out.height = rise * (0.5 + 0.5 * Math.abs(across));
  };
}

/**
 * A bundle of straw, or a shingle: hangs down from its root, lifts towards its lower end and shades what lies under it.
 */
export function hanging(colours: Ramp, light: number, rise: number, grain: number, seed: number): Brush {
  return (along, across, out) => {
    const strand = Math.sin(across * grain + seed) * 0.6 + Math.sin(across * grain * 2.7 + seed * 2) * 0.4;
    const end = 1 - Math.abs(across) ** 3 * 0.07 + strand * 0.012 * Math.min(8, grain);
    out.cover = along < end * 0.985 && Math.abs(across) < 0.97 ? 1 : 0;
    ramped(
      colours,
      light +
        (along - 0.55) * 0.42 +
        strand * 0.09 -
        smoothstep(0.86, 1, Math.abs(across)) * 0.16 +
        smoothstep(0.9, 0.97, along / end) * 0.12,
      out.colour,
    );
    out.height = rise * (0.12 + along * 0.8 + strand * 0.03);
  };
}

/** A broad dab of a dry brush: streaked along, ragged at its end. */
export function dab(colours: Ramp, light: number, strength: number, seed: number): Brush {
  return (along, across, out) => {
    const streak = 0.5 + 0.5 * Math.sin(across * 9 + seed) * Math.sin(across * 23 + seed * 3.1);
    const end = smoothstep(0, 0.4, along) * smoothstep(1, 0.35 + streak * 0.4, along);
    out.cover = strength * end * smoothstep(1, 0.25, Math.abs(across)) * (0.55 + 0.45 * streak);
    ramped(colours, light + (streak - 0.5) * 0.12, out.colour);
    out.height = undefined;
  };
}
