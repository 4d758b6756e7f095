/**
 * What the houses of the village are made of. The game lays these pictures on walls upside down (a wall's foot is the
 * picture's top edge) and on roofs upright (the eave is the bottom edge).
 */

import { mulberry32 } from "#shared/random/rng";
import { courses, paintCells } from "../kit/paint/cells";
import { wash } from "../kit/paint/coats";
import { type Ramp, ramp, ramped } from "../kit/paint/palette";
import { hanging, layStroke } from "../kit/paint/strokes";
import type { Tile } from "../kit/paint/tile";
import { tilingNoise } from "../kit/paint/tiling-noise";
import { between } from "../kit/random";
import { smoothstep } from "../kit/vector";
import { livingRock } from "./living-rock";
import { type Surface, WALL_MAPS } from "./surface";

const LIMESTONE = [
  ramp("5a4d42 8b7b68 b9a88b dccca8"),
  ramp("5a4d42 8b7b68 b9a88b dccca8"),
  ramp("564a45 847566 ad9c86 d2c2a6"),
  ramp("5c4a3d 8f765f ba9d7d d9c19d"),
];
const BRICK = [ramp("54261d 8c4630 b96a46 d99668"), ramp("4d2320 7d3d30 a75a42 cc8763")];
const MORTAR = ramp("4c3e34 7a6754 a8937a cdb999");
const LIME = ramp("8a6b4c b8976f d6bb91 e8d5b0 f3e6cb");
const ADOBE = [ramp("6b4630 9a6d48 c09468 dab68a")];
const OAK_BEAM = ramp("2b1c17 4c3124 74503a 9b7350 c09a70");
const GREY_PLANK = ramp("3b2e29 62503f 8d7659 b39c78 d3c09b");
const THATCH = ramp("4b3420 7a5a31 a98346 cfad65 ecd596");
/** What one sees between boards and under shingles. */
const GAP = ramp("1d1417 33211c");
const SLATE = [
  ramp("2e3442 4c5566 707b88 9aa3a6"),
  ramp("343548 565a6c 7d808c a8a9aa"),
  ramp("2c3c45 4a606a 6d8789 9bb0a8"),
];

/** Pale stone with bands of brick between, as it has been built in Anatolia for two thousand years. */
function castleWall(tile: Tile): void {
  wash(tile, MORTAR, [0.2, 0.6], 0.004, 11, 12);
  const stones = { height: 4, pieces: 6 };
  const bricks = { height: 1, pieces: 9 };
  const cells = courses(
    tile,
    {
      rows: [stones, stones, bricks, bricks, stones, stones, stones, bricks, bricks],
      uneven: 0.75,
      corner: 0.045,
      stray: 0.02,
    },
    12,
  );
  const isBrick = (cell: number): boolean => [2, 3, 7, 8].includes(cells.row[cell] as number);
  paintCells(
    tile,
    cells,
    {
      where: (cell) => !isBrick(cell),
      ramps: LIMESTONE,
      light: [0.46, 0.74],
      joint: 0.012,
      bevel: 0.045,
      rise: 0.04,
      tilt: 0.6,
      marks: 0.9,
      grain: 1,
      roughness: 0.9,
    },
    13,
  );
  paintCells(
    tile,
    cells,
    {
      where: isBrick,
      ramps: BRICK,
      light: [0.45, 0.7],
      joint: 0.01,
      bevel: 0.022,
      rise: 0.026,
      tilt: 0.5,
      marks: 0.6,
      grain: 1,
      roughness: 0.88,
    },
    14,
  );
}

/** Limewash over mud brick: brushed on by hand, worn off in a few places. */
function plaster(tile: Tile): void {
  const bricks = courses(
    tile,
    { rows: Array(16).fill({ height: 1, pieces: 8 }), uneven: 0.3, corner: 0.03, stray: 0.015 },
    21,
  );
  wash(tile, MORTAR, [0.3, 0.6], 0.004, 22, 12);
  paintCells(
    tile,
    bricks,
    {
      ramps: ADOBE,
      light: [0.4, 0.65],
      joint: 0.008,
      bevel: 0.025,
      rise: 0.012,
      tilt: 0.5,
      marks: 0.8,
      grain: 1,
      roughness: 0.95,
    },
    23,
  );
  const worn = tilingNoise(tile.size, 3, 24, 5);
  const sweep = tilingNoise(tile.size, 5, 25, 4, 2.5);
  const bumps = tilingNoise(tile.size, 9, 26, 3);
  const colour = [0, 0, 0];
  tile.each((i, _x, y) => {
    // rain splashes the foot of the wall; the strip wraps, so it must end where it began
    const foot = 0.5 + 0.5 * Math.cos(((y - 0.55) / tile.metres) * Math.PI * 2);
    const loss = (worn[i] as number) + foot * 0.16;
    const cover = smoothstep(0.4, 0.375, loss);
    const lip = smoothstep(0.3, 0.385, loss) * cover;
    ramped(LIME, 0.7 + (sweep[i] as number) * 0.2 + (bumps[i] as number) * 0.1 - foot * 0.3 + lip * 0.16, colour);
    for (let k = 0; k < 3; k++)
      tile.colour[i * 3 + k] = (tile.colour[i * 3 + k] as number) * (1 - cover) + (colour[k] as number) * cover;
    tile.height[i] =
      (tile.height[i] as number) * (1 - cover) +
      (0.03 + (bumps[i] as number) * 0.008 + (sweep[i] as number) * 0.003) * cover;
    tile.roughness[i] = 0.95;
  });
}

interface BoardLook {
  boards: number;
  colours: readonly Ramp[];
  joint: number;
  /** Strength of the marks that the adze left. */
  hewn: number;
}

/** Boards that run up the picture, each with its own grain and its own weather. */
function boards(tile: Tile, { boards: count, colours, joint, hewn }: BoardLook, seed: number): void {
  wash(tile, GAP, [0, 1], 0, seed);
  const cells = courses(tile, { rows: [{ height: 1, pieces: count }], uneven: 0.5, corner: 0, stray: 0.012 }, seed + 1);
  paintCells(
    tile,
    cells,
    {
      ramps: colours,
      light: [0.42, 0.66],
      joint,
      bevel: 0.02,
      rise: 0.02,
      tilt: 0.5,
      marks: 0.5,
      grain: 0.16,
      roughness: 0.85,
    },
    seed + 2,
  );
  const grain = tilingNoise(tile.size, 46, seed + 3, 3, 0.07);
  const chops = tilingNoise(tile.size, 9, seed + 4, 2, 1.2);
  for (let i = 0; i < grain.length; i++) {
    const inside = smoothstep(joint, joint + 0.01, cells.inside[i] as number);
    const line = Math.abs(grain[i] as number);
    const chop = Math.abs(chops[i] as number);
    const light = 1 + inside * ((line - 0.3) * 0.32 + (chop - 0.25) * hewn);
    for (let k = 0; k < 3; k++) (tile.colour[i * 3 + k] as number) *= light;
    (tile.height[i] as number) += inside * (line * 0.004 + chop * hewn * 0.02);
  }
}

/** Rows that hang over each other. What lies higher hides what lies lower, so the rows also close across the edge. */
function layeredRoof(
  tile: Tile,
  layers: number,
  perLayer: number,
  lay: (x: number, y: number, length: number, width: number) => void,
): void {
  const length = tile.metres / layers;
  const width = tile.metres / perLayer;
  tile.height.fill(-1);
  for (let layer = 0; layer < layers; layer++) {
    for (let k = 0; k < perLayer; k++) lay((k + (layer % 2) * 0.5) * width, layer * length, length, width);
  }
  for (let i = 0; i < tile.height.length; i++) if ((tile.height[i] as number) < 0) tile.height[i] = 0;
}

/** Strand beside strand without a gap; only the cut ends of each layer show, ragged and full of light. */
function thatch(tile: Tile): void {
  wash(tile, GAP, [0, 1], 0, 41);
  const random = mulberry32(42);
  const clumps = tilingNoise(tile.size, 6, 43, 2, 0.5);
  layeredRoof(tile, 5, 52, (x, y, length, width) => {
    for (let strand = 0; strand < 2; strand++) {
      const at = x + random() * width;
      const thick = clumps[
        Math.floor(((((y / tile.metres) % 1) + 1) % 1) * tile.size) * tile.size +
          (Math.floor((at / tile.metres) * tile.size) % tile.size)
      ] as number;
      const stroke = {
        x: at,
        y: y - length * 0.5,
        turn: Math.PI / 2 + (random() - 0.5) * 0.1,
        length: length * (1.52 + thick * 0.16 + (random() - 0.5) * 0.12),
        width: width * between(random, 1.5, 2.4),
        stacked: true,
      };
      layStroke(
        tile,
        stroke,
        hanging(THATCH, 0.46 + thick * 0.14 + random() * 0.12, 0.1 + random() * 0.012, 3, random() * 20),
      );
    }
  });
}

function slates(tile: Tile): void {
  wash(tile, GAP, [0, 1], 0, 51);
  const random = mulberry32(52);
  layeredRoof(tile, 7, 8, (x, y, length, width) => {
    const colours = SLATE[Math.floor(random() * SLATE.length)] as Ramp;
    const stroke = {
      x: x + width / 2 + (random() - 0.5) * 0.02,
      y: y - length * 0.4,
      turn: Math.PI / 2 + (random() - 0.5) * 0.06,
      length: length * between(random, 1.38, 1.5),
      width: width * between(random, 1, 1.1),
      stacked: true,
    };
    layStroke(
      tile,
      stroke,
      hanging(colours, between(random, 0.42, 0.66), 0.045 + random() * 0.008, 2.2, random() * 20),
    );
  });
}

const [MADDER, WOAD, OCHRE, BONE] = [
  ramp("5d1a1c 9b2f26 c4503a"),
  ramp("182c4e 27527e 4d86a8"),
  ramp("83551f c58d35 e9bf68"),
  ramp("a08b6b dccba3 f5ead0"),
] as const;
/** Colours of a diamond from its heart outwards, each up to a number of knots. */
const DIAMOND = [
  { knots: 3, colours: OCHRE },
  { knots: 6, colours: MADDER },
  { knots: 8, colours: BONE },
  { knots: 12, colours: WOAD },
  { knots: 13, colours: OCHRE },
];

/** A kilim: rows of stepped diamonds on madder, parted by a twisted cord. */
function kilim(tile: Tile): void {
  const knots = 54;
  const thread = tilingNoise(tile.size, 40, 61, 2);
  tile.each((i, x, y) => {
    const [column, row] = [Math.floor((x / tile.metres) * knots), Math.floor((y / tile.metres) * knots)];
    const [dx, dy] = [Math.abs((column % 27) - 13), Math.abs((row % 27) - 13)];
    const cord = (column + row * 2) % 6 < 3 ? OCHRE : WOAD;
    const fleck = dx > 10 && dy > 6 && dy < 9 ? BONE : MADDER;
    const colours = row % 27 < 3 ? cord : (DIAMOND.find((ring) => dx + dy < ring.knots)?.colours ?? fleck);
    const weave = Math.sin((x / tile.metres) * knots * Math.PI * 2) * Math.sin((y / tile.metres) * knots * Math.PI * 2);
    ramped(colours, 0.5 + weave * 0.12 + (thread[i] as number) * 0.25, tile.colour, i * 3);
    tile.height[i] = weave * 0.001;
    tile.roughness[i] = 0.95;
  });
}

const HAVEN = "polyhaven-surfaces/";
const grey = (level: number) => [level, level, level] as const;

export const TOWN_SURFACES: readonly Surface[] = [
  {
    path: `${HAVEN}castle_wall_varriation`,
    texels: 1024,
    metres: 3,
    maps: WALL_MAPS,
    finish: { folds: 0.75, edges: 0.5, even: 0.8, drawnWith: grey(1.15) },
    paint: castleWall,
  },
  {
    path: `${HAVEN}plastered_stone_wall`,
    texels: 1024,
    metres: 3,
    maps: WALL_MAPS,
    finish: { folds: 0.6, edges: 0.4, even: 0, drawnWith: grey(2) },
    paint: plaster,
  },
  {
    path: `${HAVEN}medieval_wood`,
    texels: 1024,
    metres: 2,
    maps: WALL_MAPS,
    finish: { folds: 0.6, edges: 0.5, even: 0.6, drawnWith: grey(1.35) },
    paint: (tile) => boards(tile, { boards: 4, colours: [OAK_BEAM], joint: 0.006, hewn: 0.35 }, 31),
  },
  {
    path: `${HAVEN}weathered_planks`,
    texels: 1024,
    metres: 2,
    maps: WALL_MAPS,
    finish: { folds: 0.6, edges: 0.5, even: 0.5, drawnWith: grey(1.4) },
    paint: (tile) =>
      boards(tile, { boards: 9, colours: [GREY_PLANK, GREY_PLANK, OAK_BEAM], joint: 0.008, hewn: 0.12 }, 35),
  },
  {
    path: `${HAVEN}thatch_roof_angled`,
    texels: 1024,
    metres: 2.5,
    maps: WALL_MAPS,
    finish: { folds: 0.5, edges: 0.3, even: 0.7, drawnWith: grey(1.35) },
    paint: thatch,
  },
  {
    path: `${HAVEN}roof_slates_02`,
    texels: 1024,
    metres: 2,
    maps: WALL_MAPS,
    finish: { folds: 0.6, edges: 0.4, even: 0.7, drawnWith: grey(1.1) },
    paint: slates,
  },
  {
    path: `${HAVEN}quatrefoil_jacquard_fabric`,
    texels: 512,
    metres: 0.9,
    maps: WALL_MAPS,
    finish: { folds: 0.5, edges: 0.3, even: 0, drawnWith: grey(0.75) },
    paint: kilim,
  },
  {
    path: `${HAVEN}rock_boulder_dry`,
    texels: 512,
    metres: 2.2,
    maps: WALL_MAPS,
    finish: { folds: 0.6, edges: 0.5, even: 0.7, drawnWith: grey(1) },
    paint: (tile) => livingRock(tile, LIMESTONE[0] as Ramp, [0.4, 0.78], 0, 71),
  },
];
