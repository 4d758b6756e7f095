import { expect, test } from "vitest";
import { landShadePixels, SHADE_SIZE } from "./land-shade";

test.each(["ova", "vadi", "buz"])("the shade of %s shows no seam where it repeats", (land) => {
  const pixels = landShadePixels(land);
  const step = (from: number, to: number, across: boolean): number => {
    let sum = 0;
    for (let i = 0; i < SHADE_SIZE; i++) {
      const red = (line: number): number => pixels[(across ? i * SHADE_SIZE + line : line * SHADE_SIZE + i) * 4]!;
      sum += Math.abs(red(from) - red(to));
    }
    return sum;
  };
  for (const across of [true, false]) {
    const inside = Array.from({ length: SHADE_SIZE - 1 }, (_, i) => step(i, i + 1, across));
    expect(step(SHADE_SIZE - 1, 0, across)).toBeLessThan(Math.max(...inside) * 1.1);
  }
});
