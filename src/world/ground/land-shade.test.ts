import { expect, test } from "vitest";
import { grassShade, landShadePixels, SHADE_PERIOD, SHADE_SIZE } from "./land-shade";

test.each(["ova", "sonbahar", "vadi", "col", "buz", "ates"])(
  "the shade of %s shows no seam where it repeats",
  (land) => {
    const pixels = landShadePixels(land);
    const step = (column: number): number => {
      let sum = 0;
      for (let row = 0; row < SHADE_SIZE; row++) {
        const [left, right] = [column, (column + 1) % SHADE_SIZE].map((x) => pixels[4 * (row * SHADE_SIZE + x)]!);
        sum += Math.abs(left! - right!);
      }
      return sum;
    };
    const within = Array.from({ length: SHADE_SIZE - 1 }, (_, column) => step(column));
    expect(step(SHADE_SIZE - 1)).toBeLessThanOrEqual(Math.max(...within));
  },
);

test("grass takes the colour of the ground under it, west of the middle as well", () => {
  const pixels = landShadePixels("ova");
  const [column, row] = [100, 30];
  const [x, z] = [((column + 0.5) / SHADE_SIZE - 1) * SHADE_PERIOD, ((row + 0.5) / SHADE_SIZE + 1) * SHADE_PERIOD];
  const start = 4 * (row * SHADE_SIZE + column);
  expect(grassShade("ova", x, z, "pbr")).toEqual([...pixels.slice(start, start + 3)].map((part) => part / 255));
});
