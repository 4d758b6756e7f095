/** Rocks stand as one big stone with its children: three sizes read better than a heap of equals. */

import { crust } from "../../kit/joinery/crust";
import { board, profile, turned } from "../../kit/joinery/pieces";
import { place, type Solid } from "../../kit/joinery/solid";
import { settled, stone } from "../../kit/joinery/stone";
import { rock, type Substance } from "../../kit/joinery/substances";
import { ramp } from "../../kit/paint/palette";
import type { Vec3 } from "../../kit/vector";
import type { Model } from "../model";
import { BASALT, desertBeds, GRAVE, LICHEN, MARBLE } from "./lands";
import { crocuses, emberThorns } from "./strange-plants";

/**
 * Turns a table of stones into rock models. A row of ROCKS names a rock and lists its stones;
 * WILD_ROCKS maps the rows to models whose build shapes the stones, places them and passes them
 * through settled() together with any plants. The hewn blocks take their own way, since they are
 * cut boards and not stones, and join the rest in ROCK_MODELS. This ramp colours the rows that
 * bring no substance of their own.
 */
export const BOULDER = ramp("3a333c 665c58 968877 c2b190 e6d6b2");

/**
 * One row of the table. The name becomes the last part of the model's path, and older-sets.ts
 * looks up rock_flat and mossrock_6 by it, so renaming those makes that module throw on load.
 */
interface RockLook {
  name: string;
  /**
   * Counts only where substance is left out; the rows that bring a substance write 0 here.
   */
  moss: number;
  /** For lands with a stone of their own. */
  substance?: Substance;
  /**
   * Falls back to "rock" when left out.
   */
  material?: string;
  /** What grows beside it. */
  plants?: (sparse: boolean) => Solid[];
  /**
   * Order matters: in the full build the first two stones get detail 7 and the later ones 5, so
   * the stones that carry the shape usually come first.
   */
  stones: readonly {
    size: Vec3;
    /**
     * Most stones have a slightly negative y and so start below the ground. A clearly positive y
     * marks one that rests on others, such as the lid of mossrock_5 at 0.62.
     */
    at: Vec3;
    /**
     * No two stones in the table share a seed, so a new stone should bring a fresh one to keep its
     * shape its own.
     */
    seed: number;
    /**
     * Turn and roll are in radians and count as 0 when left out.
     */
    turn?: number;
    roll?: number;
    /**
     * Counts as 9 when left out.
     */
    sides?: number;
    /**
     * Has no fallback here: when left out, undefined goes on to stone().
     */
    crisp?: number;
  }[];
}

/**
 * These four substances are made once at load and shared by all the rows that name them, so a
 * change to one recolours a whole family: OLD serves the mossrock_b rows, BANDED the nboulders,
 * LAVA the moonrocks and HEWN the temple blocks.
 */
const OLD = crust({ beds: [GRAVE], grain: 0.6, broken: 0.7, cover: { colours: LICHEN, amount: 0.14 } });
const HEWN = crust({ beds: [MARBLE], grain: 0.7, cover: { colours: LICHEN, amount: 0.2 } });
const BANDED = crust(desertBeds(0.3));
const LAVA = crust({ beds: [BASALT], grain: 0.55, fire: 0.75 });

/**
 * Rows from one land repeat much the same sides and crisp, which keeps a family alike while the
 * seeds tell its stones apart. For instance, the mossrock_b3 stones all have 7 sides and crisp 20.
 */
const ROCKS: readonly RockLook[] = [
  {
    name: "rock_flat",
    moss: 0.25,
    stones: [
      { size: [1, 0.42, 0.85], at: [0, -0.1, 0], seed: 3 },
      { size: [0.4, 0.25, 0.36], at: [0.95, -0.05, 0.45], seed: 4 },
    ],
  },
  {
    name: "boulder",
    moss: 0,
    stones: [
      { size: [0.85, 0.72, 0.8], at: [0, -0.12, 0], seed: 8, sides: 11 },
      { size: [0.3, 0.24, 0.3], at: [0.8, -0.05, 0.42], seed: 9 },
    ],
  },
  {
    name: "mossrock_1",
    moss: 0.45,
    stones: [
      { size: [1.15, 0.34, 0.8], at: [-0.1, -0.08, -0.1], seed: 61 },
      { size: [0.72, 0.34, 0.62], at: [-0.35, 0.32, -0.15], seed: 62, turn: 0.5 },
      { size: [0.5, 0.22, 0.4], at: [0.9, -0.05, 0.55], seed: 63 },
    ],
  },
  {
    // one boulder that frost has split
    name: "mossrock_3",
    moss: 0.35,
    stones: [
      { size: [0.42, 0.98, 0.66], at: [-0.36, -0.1, 0], seed: 64, roll: 0.14 },
      { size: [0.44, 0.74, 0.6], at: [0.46, -0.1, 0.08], seed: 65, roll: -0.2 },
      { size: [0.24, 0.2, 0.26], at: [0.1, -0.04, 0.76], seed: 66 },
    ],
  },
  {
    name: "mossrock_4",
    moss: 0.6,
    stones: [
      { size: [0.95, 0.46, 0.7], at: [-0.4, -0.12, -0.1], seed: 67, sides: 12, crisp: 8 },
      { size: [0.78, 0.34, 0.56], at: [0.75, -0.1, 0.2], seed: 68, sides: 12, crisp: 8, turn: 0.7 },
      { size: [0.36, 0.2, 0.3], at: [-0.1, -0.06, 0.85], seed: 69, sides: 12, crisp: 8 },
    ],
  },
  {
    // a flat stone that somebody once laid on two others
    name: "mossrock_5",
    moss: 0.4,
    stones: [
      { size: [0.34, 0.74, 0.48], at: [-0.5, -0.42, 0], seed: 71, roll: 0.05 },
      { size: [0.32, 0.7, 0.44], at: [0.52, -0.44, 0.05], seed: 72, roll: -0.06 },
      { size: [0.98, 0.2, 0.6], at: [0, 0.62, 0], seed: 73, roll: -0.07, sides: 8 },
      { size: [0.24, 0.16, 0.2], at: [0.9, -0.03, 0.5], seed: 74 },
    ],
  },
  {
    name: "mossrock_6",
    moss: 0.55,
    stones: [
      { size: [0.58, 0.56, 0.54], at: [-0.1, -0.1, 0], seed: 75, sides: 12, crisp: 8 },
      { size: [0.34, 0.28, 0.3], at: [0.56, -0.06, 0.3], seed: 76, sides: 12, crisp: 8 },
    ],
  },
  {
    name: "mossrock_b1",
    moss: 0,
    substance: OLD,
    stones: [
      { size: [0.72, 0.66, 0.56], at: [0, -0.12, 0], seed: 81, roll: 0.2, sides: 8, crisp: 18 },
      { size: [0.5, 0.3, 0.4], at: [0.7, -0.08, 0.3], seed: 82, turn: 0.8, sides: 8, crisp: 18 },
    ],
  },
  {
    // broken teeth
    name: "mossrock_b3",
    moss: 0,
    substance: OLD,
    stones: [
      { size: [0.3, 1.02, 0.34], at: [-0.1, -0.14, 0], seed: 86, roll: 0.2, sides: 7, crisp: 20 },
      { size: [0.26, 0.7, 0.28], at: [0.42, -0.12, 0.16], seed: 87, roll: -0.3, sides: 7, crisp: 20 },
      { size: [0.22, 0.46, 0.26], at: [-0.55, -0.1, 0.24], seed: 88, roll: 0.42, sides: 7, crisp: 20 },
      { size: [0.2, 0.26, 0.22], at: [0.1, -0.06, 0.52], seed: 89, sides: 7, crisp: 20 },
    ],
  },
  {
    name: "mossrock_b4",
    moss: 0,
    substance: OLD,
    stones: [
      { size: [0.66, 0.46, 0.56], at: [0, -0.1, 0], seed: 90, sides: 9, crisp: 14 },
      { size: [0.34, 0.24, 0.3], at: [0.62, -0.05, 0.3], seed: 91, sides: 8, crisp: 14 },
    ],
  },
  // stones that the wind has polished, each with the bands of the hills it came from
  {
    name: "nboulder_02",
    moss: 0,
    substance: BANDED,
    stones: [
      { size: [0.74, 0.62, 0.68], at: [0, -0.1, 0], seed: 101, sides: 14, crisp: 6 },
      { size: [0.28, 0.2, 0.26], at: [0.76, -0.05, 0.34], seed: 102, sides: 12, crisp: 6 },
    ],
  },
  {
    name: "nboulder_03",
    moss: 0,
    substance: BANDED,
    stones: [
      { size: [0.8, 0.3, 0.6], at: [0, -0.06, 0], seed: 103, sides: 13, crisp: 7 },
      { size: [0.52, 0.26, 0.44], at: [0.1, 0.38, 0.04], seed: 104, sides: 13, crisp: 7, turn: 0.6 },
    ],
  },
  {
    // a head on its neck
    name: "nboulder_04",
    moss: 0,
    substance: BANDED,
    stones: [
      { size: [0.34, 0.42, 0.32], at: [0, -0.08, 0], seed: 105, sides: 12, crisp: 7 },
      { size: [0.64, 0.5, 0.54], at: [0.06, 0.42, 0], seed: 106, sides: 13, crisp: 6, roll: 0.14 },
      { size: [0.24, 0.16, 0.22], at: [0.56, -0.04, 0.36], seed: 107, sides: 12, crisp: 7 },
    ],
  },
  {
    name: "nboulder_05",
    moss: 0,
    substance: BANDED,
    stones: [
      { size: [0.46, 0.58, 0.6], at: [-0.32, -0.1, 0], seed: 108, sides: 12, crisp: 8, roll: 0.18 },
      { size: [0.4, 0.44, 0.54], at: [0.5, -0.1, 0.1], seed: 109, sides: 12, crisp: 8, roll: -0.24 },
    ],
  },
  {
    name: "nboulders",
    moss: 0,
    substance: BANDED,
    stones: [
      { size: [0.86, 0.62, 0.72], at: [-0.5, -0.12, -0.2], seed: 111, sides: 13, crisp: 6 },
      { size: [0.66, 0.44, 0.58], at: [0.76, -0.1, 0.1], seed: 112, sides: 13, crisp: 6 },
      { size: [0.46, 0.36, 0.42], at: [0, 0.56, -0.1], seed: 113, sides: 13, crisp: 6, roll: 0.2 },
      { size: [0.4, 0.24, 0.34], at: [-0.1, -0.06, 0.84], seed: 114, sides: 12, crisp: 7 },
      { size: [0.24, 0.16, 0.22], at: [1.4, -0.04, 0.66], seed: 115, sides: 12, crisp: 7 },
    ],
  },
  {
    // a shard of black glass
    name: "moonrock_03",
    moss: 0,
    substance: LAVA,
    material: "moonrock",
    stones: [
      { size: [0.38, 1, 0.42], at: [0, -0.16, 0], seed: 121, sides: 6, crisp: 24, roll: 0.24 },
      { size: [0.3, 0.52, 0.3], at: [0.5, -0.12, 0.14], seed: 122, sides: 6, crisp: 24, roll: -0.35 },
      { size: [0.24, 0.24, 0.26], at: [-0.52, -0.06, 0.3], seed: 123, sides: 7, crisp: 20 },
    ],
  },
  {
    // a crust that has burst while it cooled
    name: "moonrock_05",
    moss: 0,
    // A function and not a finished list, because the thorns depend on sparse. The two clumps hold
    // 8 and 5 thorns and have different seeds, so they do not repeat each other.
    plants: (sparse) => [
      ...emberThorns([0.16, 0.02, 0.42], 8, 4, sparse),
      ...emberThorns([-0.8, 0, 0.52], 5, 5, sparse),
    ],
    substance: LAVA,
    material: "moonrock",
    stones: [
      { size: [0.72, 0.34, 0.6], at: [-0.3, -0.08, -0.05], seed: 124, sides: 8, crisp: 16, roll: -0.2 },
      { size: [0.6, 0.32, 0.56], at: [0.66, -0.1, 0.12], seed: 125, sides: 8, crisp: 16, roll: 0.32 },
      { size: [0.3, 0.22, 0.28], at: [0.1, -0.06, 0.76], seed: 126, sides: 8, crisp: 16 },
    ],
  },
];

/** Blocks that once were a wall of the temple. */
const hewn = (sparse: boolean): Solid[] => {
  // Size reads as length, height, depth, but board() takes the depth before the height, hence
  // size[2] ahead of size[1]. The board runs from minus half to plus half its length, so turn and
  // roll swing it about its middle: a length of 1.5 goes from -0.75 to 0.75.
  const block = (at: Vec3, size: Vec3, turn: number, roll: number): Solid =>
    place(board([-size[0] / 2, 0, 0], [size[0] / 2, 0, 0], size[2], size[1], HEWN, { bevel: sparse ? 0.03 : 0.07 }), {
      at,
      turn,
      roll,
    });
  // The second block sits higher, at y 0.8, and is turned further than the one beneath, so the two
  // do not line up. The turned drum is pitched a little more than a quarter turn, which lays it on
  // its side. Both clumps of crocuses start at y 0.
  return [
    block([0, 0.26, 0], [1.5, 0.58, 0.8], 0.15, 0.03),
    block([-0.2, 0.8, 0.02], [0.98, 0.5, 0.72], 0.62, -0.05),
    block([0.95, 0.22, 0.62], [0.84, 0.46, 0.6], 2, 0.3),
    place(turned(profile("0.3 0, 0.34 0.05, 0.33 0.34, 0.29 0.4, 0 0.4"), sparse ? 7 : 11, HEWN), {
      at: [-0.72, 0.3, 0.86],
      pitch: Math.PI / 2 + 0.1,
      turn: 0.7,
    }),
    ...crocuses([0.25, 0, 0.66], 7, 3, sparse),
    ...crocuses([-0.95, 0, 0.2], 4, 4, sparse),
  ];
};

/**
 * The fallbacks for material, turn, roll and sides are filled in here and in the stone mapping
 * below, so the table can leave them out.
 */
const WILD_ROCKS: readonly Model[] = ROCKS.map(({ name, moss, substance, material = "rock", plants, stones }) => ({
  path: `polyhaven/${name}`,
  texels: 512,
  material,
  // Plants and stones go through settled() as one list. A sparse build gives every stone detail 4;
  // a full build of mossrock_3 gives its two halves 7 and the small third stone 5. A row's
  // substance wins over moss, which otherwise goes to rock() with the BOULDER ramp.
  build: (sparse) => ({
    solids: settled([
      ...(plants?.(sparse) ?? []),
      ...stones.map(({ size, at, seed, turn = 0, roll = 0, sides = 9, crisp }, i) =>
        place(
          stone({
            size,
            seed,
            sides,
            crisp,
            detail: sparse ? 4 : i > 1 ? 5 : 7,
            substance: substance ?? rock(moss, BOULDER),
          }),
          { at, turn, roll },
        ),
      ),
    ]),
  }),
}));

/**
 * The prefix polyhaven/ is what older-sets.ts strips to get its lookup names, so all entries here
 * carry it.
 */
export const ROCK_MODELS: readonly Model[] = [
  ...WILD_ROCKS,
  {
    path: "polyhaven/mossrock_b2",
    texels: 512,
    material: "rock",
    // Passes through settled() like the table's rocks, so the blocks and their crocuses are
    // finished the same way.
    build: (sparse) => ({ solids: settled(hewn(sparse)) }),
  },
];
