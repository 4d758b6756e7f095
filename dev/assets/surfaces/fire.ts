/**
 * The fire land is grey: basalt and pale ash, so that whatever burns is seen at once, be it a crack or a monster. The low
 * sun reddens everything, hence the breath of violet in these colours.
 */

import { mulberry32 } from "#shared/random/rng";
import { type Cells, courses, looseCells, paintCells } from "../kit/paint/cells";
import { brushMarks, pebbles, sunken, wash, windblown } from "../kit/paint/coats";
import { type Ramp, ramp, ramped } from "../kit/paint/palette";
import type { Tile } from "../kit/paint/tile";
import { tilingNoise } from "../kit/paint/tiling-noise";
import { between } from "../kit/random";
import { clamp, smoothstep } from "../kit/vector";
import { livingRock } from "./living-rock";
import { CALM, GROUND_MAPS, groundLayer, type Surface, wallSurface } from "./surface";

const ASH = ramp("2d2a30 4b464d 736c71 9c9497 c4bfbd");
const SLATE = [
  ramp("27252d 423d47 655e67 8e888b"),
  ramp("2a262c 473f46 6a6065 928987"),
  ramp("25252f 3f3f4c 605f6b 878592"),
];
/** Also the pebbles of the dead valley, which draws them more than twice as bright: hence so dark, and without violet. */
const HEWN_BASALT = ramp("221b18 3a302b 564942 7b6b60");
/** The game draws it as it is on low quality, and in a stronger orange on all others. */
const EMBER = ramp("000000 4a0c04 b43410 f07c2c ffd07c");

const SLAB = {
  ramps: SLATE,
  light: [0.5, 0.64],
  joint: 0.02,
  bevel: 0.12,
  rise: 0.04,
  tilt: 0.5,
  marks: 0.7,
  grain: 1,
  roughness: 0.85,
} as const;

/** Half under ash, and of nearly its colour. */
const ASHEN_SLAB = { ...SLAB, ramps: [ASH], rise: 0.03 } as const;

/** Wrinkles of a skin that cooled while what lay below still flowed. */
function flowFolds(tile: Tile, cells: Cells, seed: number): void {
  const random = mulberry32(seed);
  const flows = Array.from({ length: cells.count }, () => {
    const way = random() * 2 * Math.PI;
    return { x: Math.cos(way), y: Math.sin(way), folds: 9 + random() * 6, strength: random() ** 2 };
  });
  const stray = tilingNoise(tile.size, 9, seed + 1, 2);
  for (let i = 0; i < stray.length; i++) {
    const { x, y, folds, strength } = flows[cells.cell[i] as number] as (typeof flows)[number];
    const [right, down] = [cells.right[i] as number, cells.down[i] as number];
    const [along, across] = [right * x + down * y, right * y - down * x];
    const wave = Math.sin((along + 0.45 * across * across + 0.16 * (stray[i] as number)) * folds);
    const fold = wave * strength * smoothstep(0.1, 0.45, cells.inside[i] as number);
    (tile.height[i] as number) += fold * 0.016;
    for (let channel = 0; channel < 3; channel++) (tile.colour[i * 3 + channel] as number) *= 1 + fold * 0.09;
  }
}

/** Plates that float lean this way and that: the low sun shines on one here and there, never on a whole slope. */
function leaningPlates(tile: Tile, cells: Cells, steep: number, seed: number): void {
  const random = mulberry32(seed);
  const spacing = tile.metres / Math.sqrt(cells.count);
  const leans = Array.from({ length: cells.count }, () => {
    const way = random() * 2 * Math.PI;
    const slope = between(random, 0.5, 1) * steep * (spacing / 2);
    return { x: Math.cos(way) * slope, y: Math.sin(way) * slope };
  });
  for (let i = 0; i < cells.cell.length; i++) {
    const { x, y } = leans[cells.cell[i] as number] as (typeof leans)[number];
    const height = x * (cells.right[i] as number) + y * (cells.down[i] as number);
    (tile.height[i] as number) += height * smoothstep(0, 0.2, cells.inside[i] as number);
  }
}

/** Fire in a few of the joints: veins swell, run out, and warm the stone beside them. */
function glowingJoints(tile: Tile, cells: Cells, width: number, share: number, seed: number): void {
  const glow = new Float32Array(tile.size * tile.size * 3);
  const open = tilingNoise(tile.size, 3, seed, 3);
  for (let i = 0; i < open.length; i++) {
    const heat = smoothstep(1 - share, 1.3 - share, 0.5 + 0.5 * (open[i] as number));
    const inside = cells.inside[i] as number;
    const vein = heat > 0 ? clamp(1 - inside / (width * heat)) ** 1.4 : 0;
    const warmth = 0.36 * heat * clamp(1 - inside / (width * 5)) ** 2;
    ramped(EMBER, Math.max(vein, warmth), glow, i * 3);
  }
  tile.glow = glow;
}

/** The low sun would turn smooth stone and ash into a mirror. */
function grit(tile: Tile, cells: number, rise: number, seed: number): void {
  const grains = tilingNoise(tile.size, cells, seed, 2);
  for (let i = 0; i < grains.length; i++) (tile.height[i] as number) += (grains[i] as number) * rise;
}

function lava(tile: Tile): void {
  wash(tile, SLATE[0] as Ramp, [0.4, 0.52], 0.01, 411);
  const crust = looseCells(tile, 24, 412, 1.7);
  paintCells(tile, crust, { ...SLAB, light: [0.5, 0.62], joint: 0.03, bevel: 0.4, rise: 0.08 }, 413);
  flowFolds(tile, crust, 417);
  windblown(tile, ASH, [0.34, 0.46], 0.3, 418);
  brushMarks(tile, ASH, 200, [0.3, 0.5], 414);
  leaningPlates(tile, crust, 0.18, 420);
  grit(tile, 64, 0.016, 419);
  grit(tile, 170, 0.016, 421);
  glowingJoints(tile, crust, 0.14, 0.6, 416);
}

/** Wind has laid ash over the rock; here and there a slab looks out. */
function burnedGround(tile: Tile): void {
  wash(tile, ASH, [0.46, 0.55], 0.014, 421, 3);
  const slabs = { ...ASHEN_SLAB, light: [0.45, 0.54], joint: 0.03, bevel: 0.16 } as const;
  paintCells(tile, sunken(looseCells(tile, 18, 428, 1.6), 0, 0.4, 429), slabs, 430);
  windblown(tile, ASH, [0.47, 0.56], 0.55, 425);
  brushMarks(tile, ASH, 360, [0.45, 0.62], 422);
  pebbles(tile, SLATE, 20, [0.03, 0.08], 423);
  grit(tile, 110, 0.004, 424);
}

/** Flat stones in ash that feet have trodden pale. */
function darkRock(tile: Tile): void {
  wash(tile, ASH, [0.5, 0.64], 0.01, 431);
  brushMarks(tile, ASH, 160, [0.5, 0.7], 436);
  const flags = { ...ASHEN_SLAB, light: [0.5, 0.62], joint: 0.015, bevel: 0.08 } as const;
  paintCells(tile, sunken(looseCells(tile, 26, 437, 1.5), 0, 0.14, 433), flags, 434);
  windblown(tile, ASH, [0.54, 0.64], 0.3, 432);
}

function basaltTiles(tile: Tile): void {
  wash(tile, ASH, [0.5, 0.6], 0.004, 441);
  const rows = Array(4).fill({ height: 1, pieces: 3 });
  const flags = courses(tile, { rows, uneven: 0.5, corner: 0.05, stray: 0.02 }, 442);
  const dressed = { ...ASHEN_SLAB, light: [0.56, 0.68], joint: 0.01, bevel: 0.05, tilt: 0.3 } as const;
  paintCells(tile, flags, dressed, 443);
  brushMarks(tile, ASH, 90, [0.5, 0.7], 444);
}

const HAVEN = "polyhaven-ground/";

export const FIRE_SURFACES: readonly Surface[] = [
  {
    ...groundLayer("ambientcg-ground/Lava004", 8, [1, 1, 1], lava, CALM),
    maps: [...GROUND_MAPS, "Emission"],
  },
  groundLayer(`${HAVEN}burned_ground_01`, 4, [0.72, 0.62, 0.58], burnedGround, CALM),
  groundLayer(`${HAVEN}dark_rock`, 3.5, [0.87, 0.77, 0.72], darkRock, CALM),
  groundLayer(`${HAVEN}volcanic_rock_tiles`, 2.8, [0.95, 0.86, 0.8], basaltTiles, CALM),
  { ...groundLayer("envpack-ground/env_rockground", 4, [0.5, 0.42, 0.4], burnedGround, CALM), format: "webp" },
  wallSurface("dark_rock", 3, [0.9, 0.9, 0.9], (tile) => livingRock(tile, HEWN_BASALT, [0.1, 1], 0.2, 431, 0.6), CALM),
];
