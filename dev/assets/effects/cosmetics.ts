/** Rune discs that lie under a hero's feet, one for each power, and the noise that makes them flicker. */
import { tilingNoise } from "../kit/paint/tiling-noise";
import { clamp } from "../kit/vector";
import { chords, dots, petals, rays, ring, type Stroke, strokes, twigs } from "./rune-lines";
import type { Sprite } from "./sprite";

const [BOLD, LINE, FINE] = [0.034, 0.02, 0.012];

const DISCS: Readonly<Record<string, readonly Stroke[]>> = {
  ring_arcane: [
    { line: ring(0.94), width: LINE },
    { line: chords(8, 3, 0.92), width: BOLD },
    { line: ring(0.5), width: LINE },
    { line: chords(8, 2, 0.48, 0.5), width: FINE },
    { line: dots(8, 0.72, 0.022, 0.5), width: FINE },
  ],
  ring_fire: [
    { line: petals(12, 0.66, 0.95, 1.7), width: BOLD },
    { line: petals(12, 0.52, 0.64, 1.5, 0.5), width: LINE },
    { line: ring(0.46), width: LINE },
    { line: petals(6, 0.18, 0.42, 1.6), width: LINE },
  ],
  ring_frost: [
    { line: rays(6, 0.08, 0.94), width: BOLD },
    { line: twigs(6, 0.62, 0.24), width: BOLD },
    { line: twigs(6, 0.44, 0.2), width: LINE },
    { line: rays(6, 0.5, 0.84, 0.5), width: LINE },
    { line: twigs(6, 0.68, 0.12, 0.5), width: LINE },
    { line: chords(6, 1, 0.32), width: LINE },
  ],
  ring_nature: [
    { line: petals(8, 0.56, 0.94, 0.62), width: BOLD },
    { line: petals(8, 0.5, 0.74, 0.7, 0.5), width: LINE },
    { line: rays(8, 0.56, 0.82), width: FINE },
    { line: ring(0.44), width: LINE },
    { line: petals(5, 0.12, 0.38, 0.6), width: LINE },
    { line: dots(8, 0.88, 0.02, 0.5), width: FINE },
  ],
  ring_storm: [
    { line: rays(3, 0.3, 0.92, 0, 0.5), width: BOLD },
    { line: rays(3, 0.3, 0.92, 0.14, 0.5), width: LINE },
    { line: rays(9, 0.72, 0.93, 0, 0.9), width: LINE },
    { line: ring(0.66), width: FINE },
    { line: ring(0.28), width: BOLD },
    { line: chords(3, 1, 0.26), width: LINE },
  ],
  ring_blood: [
    { line: petals(7, 0.7, 0.95, 2.4), width: BOLD },
    { line: ring(0.66), width: LINE },
    { line: chords(7, 3, 0.64), width: LINE },
    { line: dots(7, 0.78, 0.03), width: LINE },
    { line: ring(0.16), width: BOLD },
  ],
  ring_void: [
    { line: rays(5, 0.2, 0.92, 0, 1.3), width: 0.05 },
    { line: rays(5, 0.3, 0.84, 0.34, 1.3), width: LINE },
    { line: ring(0.92), width: LINE },
    { line: ring(0.2), width: BOLD },
    { line: dots(10, 0.97 * 0.8, 0.012, 0.2), width: FINE },
  ],
  ring_holy: [
    { line: rays(16, 0.7, 0.94), width: LINE },
    { line: rays(16, 0.78, 0.88, 0.5), width: FINE },
    { line: ring(0.66), width: BOLD },
    { line: petals(8, 0.34, 0.62, 0.7), width: LINE },
    { line: ring(0.3), width: LINE },
    { line: chords(8, 3, 0.28), width: FINE },
  ],
  rim: [
    { line: ring(0.955), width: BOLD },
    { line: ring(0.86), width: FINE },
    { line: petals(36, 0.872, 0.93, 1), width: FINE, light: 0.8 },
  ],
};

function noise(cells: number, seed: number, shape: (value: number) => number): Sprite["paint"] {
  const field = tilingNoise(256, cells, seed, 4);
  const mean = field.reduce((sum, value) => sum + shape(value), 0) / field.length;
  return (x, y) => {
    const [column, row] = [Math.floor((x + 1) * 128), Math.floor((1 - y) * 128)];
    return [1, clamp(0.5 + shape(field[row * 256 + column] as number) - mean)];
  };
}

export const COSMETICS: readonly Sprite[] = [
  ...Object.entries(DISCS).map(([name, lines]) => ({
    path: `cosmetic-fx/${name}`,
    size: 512 as const,
    onBlack: true,
    paint: (x: number, y: number) => strokes(lines, x, y),
  })),
  { path: "cosmetic-fx/noise_soft", size: 256, paint: noise(4, 3, (value) => value * 0.5) },
  {
    path: "cosmetic-fx/noise_electro",
    size: 256,
    paint: noise(5, 9, (value) => (1 - Math.min(1, Math.abs(value) * 2.2)) ** 3),
  },
];
