/** The fire land: ash and basalt, kept dull so that what glows in the cracks is the only loud thing. */
import { type Cells, courses, looseCells, paintCells } from "../kit/paint/cells";
import { brushMarks, pebbles, sunken, wash } from "../kit/paint/coats";
import { ramp, ramped } from "../kit/paint/palette";
import type { Tile } from "../kit/paint/tile";
import { tilingNoise } from "../kit/paint/tiling-noise";
import { clamp, smoothstep } from "../kit/vector";
import { livingRock } from "./living-rock";
import { GROUND_MAPS, groundLayer, type Surface, wallSurface } from "./surface";

const ASH = ramp("30252f 4e3d44 735c59 9c8074 c4a692");
const BASALT = [
  ramp("261d28 43343d 665157 917a70"),
  ramp("281d26 46333a 6a5050 967866"),
  ramp("241e2a 3f3642 60545e 8a7c7a"),
];
/** Also the pebbles of the grey lands, which a stronger violet would turn into plums. */
const HEWN_BASALT = ramp("26232a 44393d 685859 968374");
/** The game draws the glow in orange, so white stands for its heart. */
const EMBER = ramp("000000 4a0c04 b43410 f08a3c ffe2a0");

const SLAB = {
  ramps: BASALT,
  light: [0.56, 0.84],
  joint: 0.02,
  bevel: 0.1,
  rise: 0.07,
  tilt: 0.8,
  marks: 1,
  grain: 1,
  roughness: 0.8,
} as const;

/** Fire in the joints. All of them smoulder, but the crust has broken open here and there only: veins swell and end. */
function glowingJoints(tile: Tile, cells: Cells, width: number, share: number, seed: number): void {
  const glow = new Float32Array(tile.size * tile.size * 3);
  const open = tilingNoise(tile.size, 3, seed, 3);
  for (let i = 0; i < open.length; i++) {
    const reach = width * smoothstep(1 - share, 1.3 - share, 0.5 + 0.5 * (open[i] as number));
    const inside = cells.inside[i] as number;
    const heat = reach > 0 ? clamp(1 - inside / reach) ** 1.4 : 0;
    ramped(EMBER, Math.max(heat, 0.36 * clamp(1 - inside / (width * 0.4))), glow, i * 3);
  }
  tile.glow = glow;
}

function lava(tile: Tile): void {
  wash(tile, ASH, [0.16, 0.34], 0.01, 411);
  const crust = looseCells(tile, 44, 412, 1.5);
  paintCells(tile, crust, { ...SLAB, joint: 0.035, bevel: 0.22, rise: 0.12 }, 413);
  brushMarks(tile, ASH, 700, [0.3, 0.62], 414);
  pebbles(tile, BASALT, 260, [0.04, 0.16], 415);
  glowingJoints(tile, crust, 0.12, 0.48, 416);
}

/** Ash that has baked to a crust and cracked; wind has swept pale dust over it, and stones stick through. */
function burnedGround(tile: Tile): void {
  wash(tile, ASH, [0.4, 0.72], 0.014, 421);
  const crust = {
    ...SLAB,
    ramps: [ASH],
    light: [0.54, 0.74],
    joint: 0.012,
    bevel: 0.05,
    rise: 0.02,
    tilt: 0.5,
  } as const;
  paintCells(tile, sunken(looseCells(tile, 80, 425, 1.6), 0, 0.05, 426), crust, 427);
  brushMarks(tile, ASH, 420, [0.5, 0.95], 422);
  paintCells(tile, sunken(looseCells(tile, 70, 428, 0.8), 0.1, 0.26, 429), { ...SLAB, light: [0.6, 0.86] }, 430);
  pebbles(tile, BASALT, 420, [0.02, 0.12], 423);
  // the low sun would turn smooth ash into a mirror
  const grit = tilingNoise(tile.size, 110, 424, 2);
  for (let i = 0; i < grit.length; i++) (tile.height[i] as number) += (grit[i] as number) * 0.006;
}

/** Stones in ash that feet have trodden pale. */
function darkRock(tile: Tile): void {
  wash(tile, ASH, [0.58, 0.8], 0.01, 431);
  paintCells(tile, sunken(looseCells(tile, 46, 437, 1.4), 0, 0.06, 433), { ...SLAB, light: [0.62, 0.84] }, 434);
  pebbles(tile, BASALT, 120, [0.02, 0.07], 435);
}

function basaltTiles(tile: Tile): void {
  wash(tile, ASH, [0.2, 0.4], 0.004, 441);
  const rows = Array(5).fill({ height: 1, pieces: 4 });
  const flags = courses(tile, { rows, uneven: 0.5, corner: 0.05, stray: 0.02 }, 442);
  paintCells(tile, flags, { ...SLAB, light: [0.74, 0.98], joint: 0.012, bevel: 0.04, rise: 0.03, tilt: 0.5 }, 443);
  brushMarks(tile, ASH, 90, [0.4, 0.7], 444);
}

const HAVEN = "polyhaven-ground/";

export const FIRE_SURFACES: readonly Surface[] = [
  {
    ...groundLayer("ambientcg-ground/Lava004", 8, [1, 1, 1], lava, { folds: 0.4 }),
    maps: [...GROUND_MAPS, "Emission"],
  },
  groundLayer(`${HAVEN}burned_ground_01`, 4, [0.72, 0.62, 0.58], burnedGround),
  groundLayer(`${HAVEN}dark_rock`, 3.5, [0.87, 0.77, 0.72], darkRock),
  groundLayer(`${HAVEN}volcanic_rock_tiles`, 2.8, [0.95, 0.86, 0.8], basaltTiles),
  { ...groundLayer("envpack-ground/env_rockground", 4, [0.5, 0.42, 0.4], burnedGround), format: "webp" },
  wallSurface("dark_rock", 3, [0.85, 0.75, 0.7], (tile) => livingRock(tile, HEWN_BASALT, [0.3, 0.8], 0.32, 431)),
];
