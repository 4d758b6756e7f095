import { expect, test } from "vitest";
import { Tile } from "../kit/paint/tile";
import { SURFACES } from "./all-surfaces";

const SIZE = 128;

/** Mean step in colour between two columns (or rows) of a picture. */
function step(pixels: Uint8Array, from: number, to: number, across: boolean): number {
  let sum = 0;
  for (let i = 0; i < SIZE; i++) {
    for (let k = 0; k < 3; k++) {
      const at = (line: number): number => (across ? i * SIZE + line : line * SIZE + i) * 3 + k;
      sum += Math.abs(pixels[at(from)]! - pixels[at(to)]!);
    }
  }
  return sum / SIZE / 3;
}

test.each(Object.values(SURFACES).flat())("$path shows no seam where it repeats", ({ metres, paint, finish }) => {
  const tile = new Tile(SIZE, metres);
  paint(tile);
  const { colour, normal } = tile.finish(finish);
  for (const pixels of [colour, normal]) {
    for (const across of [true, false]) {
      const inside = Array.from({ length: SIZE - 1 }, (_, i) => step(pixels, i, i + 1, across));
      expect(step(pixels, SIZE - 1, 0, across)).toBeLessThan(Math.max(...inside) * 1.1);
    }
  }
});
