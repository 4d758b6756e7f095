/** The door at the end of the fire halls: two leaves of charred oak in copper, closed by a star that still glows. */
import { courses, paintCells } from "../kit/paint/cells";
import { wash } from "../kit/paint/coats";
import { type Ramp, ramp, ramped } from "../kit/paint/palette";
import { Tile, type TilePictures } from "../kit/paint/tile";
import { tilingNoise } from "../kit/paint/tiling-noise";
import { clamp, smoothstep } from "../kit/vector";

const OAK = [ramp("1e1416 3c2624 6a4232 98684a"), ramp("1c1418 382428 60403a 8c6450")];
const COPPER = ramp("3c1a1a 7e3c26 bc6a38 eba668 ffdca6");
const IRON = ramp("1c181f 38323a 645a5c 988a82");
const EMBER = ramp("5a1408 c8440e ff9a30 fff0b0");

const METRES = 3.5;
const MIDDLE = METRES / 2;

const box = (x: number, y: number, width: number, height: number): number =>
  Math.max(Math.abs(x) - width / 2, Math.abs(y) - height / 2);
/** Eight points: two squares, one of them on its corner. */
const starShape = (x: number, y: number, size: number): number =>
  Math.min(Math.max(Math.abs(x), Math.abs(y)), (Math.abs(x) + Math.abs(y)) * Math.SQRT1_2) - size;

export function paintGreatDoor(size: number): TilePictures {
  const tile = new Tile(size, METRES);
  wash(tile, OAK[0] as Ramp, [0, 0.2], 0, 911);
  const planks = courses(tile, { rows: [{ height: 1, pieces: 14 }], uneven: 0.35, corner: 0, stray: 0.008 }, 912);
  const wood = {
    ramps: OAK,
    light: [0.5, 0.72],
    joint: 0.008,
    bevel: 0.03,
    rise: 0.03,
    tilt: 0.4,
    marks: 1.1,
    grain: 0.12,
    roughness: 0.8,
  } as const;
  paintCells(tile, planks, wood, 913);

  const beaten = tilingNoise(size, 22, 914, 2);
  const ink = [0, 0, 0];
  /** Lays a piece of metal where `outside` is below 0, with a bevelled rim that is lit from above. */
  const inlay = (
    colours: Ramp,
    rise: number,
    rim: number,
    light: number,
    outside: (x: number, y: number) => number,
  ): void => {
    tile.each((i, px, py) => {
      const [x, y] = [px - MIDDLE, MIDDLE - py];
      const depth = -outside(x, y);
      if (depth <= 0) return;
      const bevel = clamp(depth / rim);
      const slope = (outside(x, y + 0.01) - outside(x, y - 0.01)) / 0.02;
      ramped(colours, light + (1 - bevel) * slope * 0.34 + (beaten[i] as number) * 0.16 + (y / METRES) * 0.16, ink);
      const cover = smoothstep(0, 0.006, depth);
      for (let c = 0; c < 3; c++)
        tile.colour[i * 3 + c] = (tile.colour[i * 3 + c] as number) * (1 - cover) + (ink[c] as number) * cover;
      tile.height[i] = 0.03 + rise * Math.sqrt(bevel) + (beaten[i] as number) * 0.003;
    });
  };
  const leaf = (x: number): number => Math.abs(x) - MIDDLE / 2;

  for (const y of [-1.12, 0, 1.12]) inlay(IRON, 0.03, 0.02, 0.5, (x, py) => box(x, py - y, METRES, 0.24));
  inlay(COPPER, 0.05, 0.03, 0.5, (x, y) => -box(leaf(x), y, MIDDLE - 0.26, METRES - 0.28));
  // nails, one to every plank and a half
  for (const y of [-1.12, 1.12])
    inlay(COPPER, 0.06, 0.04, 0.62, (x, py) => Math.hypot(x - Math.round(x / 0.34 - 0.5) * 0.34 - 0.17, py - y) - 0.05);
  inlay(IRON, 0.07, 0.03, 0.42, (x, y) => starShape(x, y, 0.86));
  inlay(COPPER, 0.1, 0.05, 0.56, (x, y) => starShape(x, y, 0.74));
  inlay(IRON, 0.06, 0.03, 0.3, (x, y) => starShape(x, y, 0.54));
  inlay(EMBER, 0.05, 0.16, 0.62, (x, y) => starShape(x, y, 0.48));
  inlay(COPPER, 0.12, 0.06, 0.6, (x, y) => Math.abs(Math.hypot(x, y) - 0.3) - 0.055);
  inlay(COPPER, 0.12, 0.06, 0.66, (x, y) => starShape(x, y, 0.13));
  inlay(OAK[0] as Ramp, -0.03, 0.02, 0, (x) => Math.abs(x) - 0.014);
  return tile.finish({ folds: 0.5, edges: 0.4, even: 0, drawnWith: [0.95, 0.82, 0.76] });
}
