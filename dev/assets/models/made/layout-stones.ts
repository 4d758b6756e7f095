/** Stones that people have set up: graves, pillars, beasts that watch a road; and the walls and blocks of the first towns. */

import { carvedStone } from "../../kit/joinery/carved";
import { inlaid, tulip } from "../../kit/joinery/metals";
import { board, plate, pole, profile, turned } from "../../kit/joinery/pieces";
import { place, type Solid } from "../../kit/joinery/solid";
import { stone } from "../../kit/joinery/stone";
import { dyed, glaze, masonry, rock, walnut } from "../../kit/joinery/substances";
import { ramp } from "../../kit/paint/palette";
import type { Vec3 } from "../../kit/vector";
import { ball, line, MADDER, OCHRE, rope, TURQUOISE } from "../held/held";
import type { Model } from "../model";

/**
 * Builds the solids for graves, a broken pillar, a column, three beasts on columns, a wall piece
 * and a set of plain boxes, and lists them all as models in LAYOUT_STONES. Small shape functions
 * return solids standing around the origin with y pointing up, and the larger ones take those
 * solids and place them again, shifted, tilted or scaled. Colours and substances are made once and
 * shared between the models. Geometry is different: it is made when a model's build runs, so
 * filling the list costs next to nothing.
 */
const LIMESTONE = ramp("473d38 7d6d5c ad9b7e d4c29d efe0bd");
/**
 * Runs from dark to light like LIMESTONE. A stele uses both: its ground is mossy, from this ramp,
 * and its tulip is filled from LIMESTONE, so the flower stands out by its colour.
 */
const GRAVE = ramp("2c2b38 4c4b55 757269 a5a08a d3ccaa");
const pale = rock(-0.15, LIMESTONE);
const mossy = rock(0.12, GRAVE);
const skin = carvedStone(LIMESTONE);

/* ---- graves: the stone wears what its man wore on his head ---- */

const stele = (high: number, turban: boolean): Solid[] => [
  board(
    [0, -0.05, 0],
    [0.012, high * 0.76, 0],
    0.2,
    0.1,
    inlaid(mossy, (u, v) => tulip(0.16, 0.16, high * 0.42)(u, v), rock(-0.5, LIMESTONE), 0.008),
    {
      taper: 1.35,
      bevel: 0.025,
      up: [0, 0, 1],
    },
  ),
  ...(turban
    ? [
        place(
          turned(profile("0.05 0, 0.06 0.05, 0.15 0.07, 0.17 0.13, 0.14 0.2, 0.09 0.22, 0.075 0.3, 0 0.32"), 9, mossy),
          { at: [0.012, high * 0.75, 0] },
        ),
      ]
    : [
        place(
          plate(
            [
              [-0.14, 0],
              [0.14, 0],
              [0.15, 0.12],
              [0.07, 0.2],
              [0, 0.3],
              [-0.07, 0.2],
              [-0.15, 0.12],
            ].map(([x = 0, y = 0]) => [x, y - 0.1] as const),
            0.1,
            0.01,
            mossy,
          ),
          {
            at: [0.012, high * 0.76 + 0.09, 0],
          },
        ),
      ]),
];

/**
 * Twelve-sided and round at first, then squeezed: a radius of 0.5 becomes 0.36 to the sides and
 * 0.75 along z, while the height stays 0.22. Anything meant to stand in the earth must keep within
 * 0.75 of the middle.
 */
const mound = (): Solid =>
  place(turned(profile("0.5 0, 0.44 0.12, 0.25 0.2, 0 0.22"), 12, rock(0.35, ramp("3a2c24 5c4634 836648 a88c62"))), {
    scale: [0.72, 1, 1.5],
  });

/**
 * Gives the same placement to each piece, so a slab and its headpiece tilt and shrink as one. New
 * parts of a stele belong in the list that is passed in, or they stay upright while the rest
 * leans.
 */
const leaning = (solids: readonly Solid[], at: Vec3, roll: number, scale = 1): Solid[] =>
  solids.map((piece) => place(piece, { at, roll, scale }));

/**
 * The stones stand at z -0.66 and 0.66, just inside the mound's ends at 0.75. The foot stone is
 * shrunk twice, by its height and by the scale: its slab ends at 0.8 * 0.76 * 0.8, about 0.49,
 * against 1.06 for the head stone.
 */
const bigGrave = (): Solid[] => [
  mound(),
  ...leaning(stele(1.4, true), [0, 0, -0.66], 0.05),
  ...leaning(stele(0.8, false), [0, 0, 0.66], -0.07, 0.8),
];
/**
 * A kerb on three sides; the head end has none, because the stele stands there. The kerb stones
 * reach up to about 0.24 and the earth to 0.19, so a rim stays visible. The earth is 0.5 wide
 * where the kerbs leave 0.48, and this small overlap closes the seams.
 */
const stoneGrave = (): Solid[] => [
  ...[-1, 1].map((side) =>
    board([side * 0.3, 0.1, -0.6], [side * 0.31, 0.12, 0.6], 0.12, 0.28, mossy, { up: [0, 1, 0] }),
  ),
  board([-0.34, 0.1, 0.62], [0.34, 0.1, 0.62], 0.12, 0.28, mossy, { up: [0, 1, 0] }),
  board([0, 0.11, -0.56], [0, 0.11, 0.56], 0.5, 0.16, rock(0.4, ramp("3a2c24 5c4634 836648 a88c62")), {
    up: [0, 1, 0],
  }),
  ...leaning(stele(1.3, true), [0, 0, -0.62], -0.06),
];
/**
 * The post starts at -0.05, below the ground. The ochre diamonds sit at z 0.05 and -0.05 so that
 * both faces of the 0.075 thick head carry one. The cloth band is flattened along z to follow the
 * flat post, and the rope starts at its edge like a loose end. The four stones at the foot take
 * seeds 40 to 43, which gives them different shapes.
 */
const marker = (): Solid[] => [
  board([0, -0.05, 0], [0.03, 0.74, 0], 0.16, 0.07, walnut, { taper: 1.1, up: [0, 0, 1] }),
  place(
    plate(
      [
        [-0.1, -0.1],
        [0.1, -0.1],
        [0.17, 0.06],
        [0.1, 0.2],
        [0, 0.27],
        [-0.1, 0.2],
        [-0.17, 0.06],
      ],
      0.075,
      0.006,
      walnut,
    ),
    { at: [0.034, 0.82, 0] },
  ),
  ...[0.05, -0.05].map((z) =>
    place(
      plate(
        [
          [0, 0.07],
          [0.06, 0],
          [0, -0.07],
          [-0.06, 0],
        ],
        0.02,
        0.01,
        dyed(OCHRE),
      ),
      { at: [0.034, 0.88, z] },
    ),
  ),
  place(turned(profile("0.095 0, 0.105 0.025, 0.095 0.06"), 8, dyed(MADDER, 0.05)), {
    at: [0.026, 0.62, 0],
    scale: [1, 1, 0.62],
  }),
  rope("0.09 0.64 0.03 1, 0.13 0.55 0.05 1.3, 0.12 0.44 0.05 0.6", 0.016, 5, dyed(MADDER)),
  ...[0.4, 2, 3.6, 5.1].map((turn, i) =>
    place(stone({ size: [0.15, 0.11, 0.13], seed: 40 + i, detail: 3, substance: mossy }), {
      at: [Math.sin(turn) * 0.2, -0.02, Math.cos(turn) * 0.18],
      turn,
    }),
  ),
];

/* ---- columns and the beasts on them ---- */

const shaft = (high: number, broken = false): Solid[] => [
  board([0, 0, 0], [0, high * 0.07, 0], 0.62, 0.62, pale, { up: [0, 0, 1], bevel: 0.03 }),
  place(
    turned(
      [
        [0.26, high * 0.06],
        [0.27, high * 0.1],
        [0.2, high * 0.14],
        [0.19, high * 0.5],
        [0.175, high * 0.86],
        ...(broken
          ? [[0.16, high * 0.95] as const, [0.05, high] as const, [0, high * 0.97] as const]
          : [[0.2, high * 0.9] as const, [0.3, high * 0.95] as const]),
      ],
      10,
      masonry(high * 0.23, 9, LIMESTONE),
    ),
    {},
  ),
  ...(broken ? [] : [board([0, high * 0.945, 0], [0, high, 0], 0.66, 0.66, pale, { up: [0, 0, 1], bevel: 0.03 })]),
];

interface Beast {
  /** Neck, ears and tail of each kind; the body is the same block of stone. */
  own: readonly (readonly [string, number])[];
  head: Vec3;
  /**
   * Not used as a measure: `beast` only asks whether it is above 1.5.
   */
  long: number;
}

/**
 * Each point of a path is x, y, z and a share of the girth that follows the path. Ears and antlers
 * are written out twice with x negated, so a change to one side must be repeated on the other.
 * Necks end and muzzles begin close to `head`, but nothing derives them from it: whoever moves a
 * head must move those points too.
 */
const BEASTS: Readonly<Record<"Fox" | "Horse" | "Stag", Beast>> = {
  Fox: {
    head: [0, 0.86, 0.36],
    long: 1.25,
    own: [
      ["0 0.5 0.2 1.1, 0 0.72 0.3 0.9, 0 0.84 0.34 0.9", 0.12],
      ["0 0.84 0.44 1, 0 0.79 0.6 0.25", 0.075],
      ["0.07 0.92 0.32 1, 0.1 1.1 0.3 0.1", 0.055],
      ["-0.07 0.92 0.32 1, -0.1 1.1 0.3 0.1", 0.055],
      ["0 0.2 -0.34 0.7, 0.22 0.16 -0.42 1.4, 0.4 0.2 -0.2 1.5, 0.42 0.22 0.06 0.2", 0.085],
    ],
  },
  Horse: {
    head: [0, 1.2, 0.5],
    long: 1.7,
    own: [
      ["0 0.6 0.2 1.5, 0 0.92 0.34 1.15, 0 1.18 0.42 0.95", 0.125],
      ["0 1.2 0.5 1.1, 0 1.06 0.68 0.75", 0.095],
      ["0.06 1.28 0.42 1, 0.08 1.42 0.4 0.1", 0.035],
      ["-0.06 1.28 0.42 1, -0.08 1.42 0.4 0.1", 0.035],
      ["0 1.34 0.4 0.7, 0 1.1 0.2 1.2, 0 0.8 0.05 1", 0.06],
      ["0 0.6 -0.4 1, 0 0.5 -0.56 1.3, 0 0.16 -0.58 0.5", 0.07],
    ],
  },
  Stag: {
    head: [0, 1.16, 0.44],
    long: 1.7,
    own: [
      ["0 0.6 0.2 1.3, 0 0.9 0.34 0.95, 0 1.14 0.4 0.85", 0.115],
      ["0 1.16 0.46 1, 0 1.08 0.64 0.55", 0.085],
      ["0.05 1.22 0.4 1, 0.2 1.48 0.34 0.9, 0.2 1.72 0.42 0.3", 0.035],
      ["-0.05 1.22 0.4 1, -0.2 1.48 0.34 0.9, -0.2 1.72 0.42 0.3", 0.035],
      ["0.17 1.42 0.35 0.9, 0.36 1.58 0.34 0.2", 0.033],
      ["-0.17 1.42 0.35 0.9, -0.36 1.58 0.34 0.2", 0.033],
      ["0.2 1.56 0.36 0.8, 0.12 1.7 0.44 0.2", 0.03],
      ["-0.2 1.56 0.36 0.8, -0.12 1.7 0.44 0.2", 0.03],
    ],
  },
};

/** They sit as all old stone beasts do: forelegs straight, looking past whoever comes. */
function beast({ own, head, long }: Beast): Solid[] {
  // Fox has 1.25 and sits; Horse and Stag have 1.7 and stand on four legs. The choice sets the
  // line of the back, the hind legs and the size of the head.
  const tall = long > 1.5;
  // Modelled with the feet at y 0 and lifted onto the column later. The sitting back climbs from
  // 0.16 to 0.62, the standing one stays between 0.5 and 0.62. Folded hind legs are pushed out to
  // 1.5 and 1.7 times x, so they show beside the body.
  const body: Solid[] = [
    pole(
      line(
        tall
          ? "0 0.5 -0.36 0.9, 0 0.56 -0.2 1.2, 0 0.6 0.1 1.1, 0 0.62 0.26 0.8"
          : "0 0.16 -0.3 1, 0 0.3 -0.16 1.25, 0 0.5 0.08 1.05, 0 0.62 0.22 0.8",
      ),
      0.2,
      9,
      skin,
    ),
    ...[0.11, -0.11].flatMap((x) => [
      pole(line(`${x} 0.55 0.2 1.3, ${x} 0.24 0.26 0.9, ${x} 0.0 0.27 1, ${x} 0 0.36 0.8`), 0.06, 6, skin),
      tall
        ? pole(line(`${x} 0.5 -0.3 1.6, ${x} 0.28 -0.36 0.9, ${x} 0 -0.3 1`), 0.065, 6, skin)
        : pole(line(`${x * 1.5} 0.2 -0.2 1.9, ${x * 1.7} 0.08 0 1.3, ${x * 1.5} 0.03 0.14 0.8`), 0.07, 6, skin),
    ]),
    ball(head, tall ? 0.115 : 0.13, skin, [0.85, 0.95, 1.1]),
    ...own.map(([way, girth]) => pole(line(way), girth, 6, skin)),
  ];
  // The column is widened by 1.5 but not heightened: its top slab grows from 0.66 to 0.99, since
  // the forefeet reach z 0.36 and would overhang a half width of 0.33. The slab's front is then at
  // 0.495, where the star at 0.49 shows. Sixteen corners alternating between 0.13 and 0.1 make its
  // eight points. The beast is lifted 1.88 onto a top at 1.9, so no gap opens under its feet.
  return [
    ...shaft(1.9).map((piece) => place(piece, { scale: [1.5, 1, 1.5] })),
    place(
      plate(
        Array.from(
          { length: 16 },
          (_, i) =>
            [
              Math.sin((i / 8) * Math.PI) * (i % 2 ? 0.1 : 0.13),
              Math.cos((i / 8) * Math.PI) * (i % 2 ? 0.1 : 0.13),
            ] as const,
        ),
        0.03,
        0.02,
        glaze(TURQUOISE),
      ),
      {
        at: [0, 1.85, 0.49],
        scale: [1, 0.5, 1],
      },
    ),
    ...body.map((piece) => place(piece, { at: [0, 1.88, 0] })),
  ];
}

/* ---- first towns ---- */

/** Only measured, never seen: each is as wide and deep as the house that is built in its place, for a height of 1. */
const BOXES: Readonly<Record<string, readonly [width: number, depth: number]>> = {
  Hut: [1.82, 0.9],
  TownCenter: [1.22, 0.92],
  Barracks: [1.6, 1.56],
  Tower: [0.4, 0.4],
  WatchTower: [0.48, 0.48],
};

/**
 * Four metres long. The merlons stand 1 m apart and the outer ones 0.5 m from the ends, so the
 * rhythm holds when pieces join: the next one's first merlon falls at 4 - 1.5 = 2.5, one metre
 * after 1.5. The coping starts at 2.38 and the merlons at 2.5, each a little inside what carries
 * it.
 */
const wallModule = (): Solid[] => [
  board([0, 0, 0], [0, 2.4, 0], 4, 0.72, masonry(0.4, 0.7, LIMESTONE), { up: [0, 0, 1], bevel: 0.04 }),
  board([-2, 2.46, 0], [2, 2.46, 0], 0.9, 0.16, pale, { up: [0, 1, 0], bevel: 0.03 }),
  ...[-1.5, -0.5, 0.5, 1.5].map((x) =>
    board([x, 2.5, 0], [x, 3, 0], 0.56, 0.7, pale, { up: [0, 0, 1], bevel: 0.05, taper: 0.9 }),
  ),
];

const model = (path: string, texels: number, make: () => readonly Solid[], ending: "glb" | "gltf" = "glb"): Model => ({
  path,
  texels,
  ending,
  // Calls `make` anew at each build and keeps nothing.
  build: () => ({ solids: make() }),
});
const grave = (name: string, make: () => readonly Solid[]): Model =>
  model(`torvex-halloween-bits/${name}`, 256, make, "gltf");

/**
 * The keys of BEASTS and BOXES become the ends of paths, so renaming a key renames its model. The
 * pillar goes through `grave` for its folder and ending, though it is a shaft without its top
 * slab.
 */
export const LAYOUT_STONES: readonly Model[] = [
  grave("grave_A", bigGrave),
  grave("grave_B", stoneGrave),
  grave("gravestone", () => leaning(stele(1.3, true), [0, 0, 0], 0.05)),
  grave("gravemarker_A", marker),
  grave("pillar", () => shaft(2.6, true)),
  model("ostravine-environment/Column", 256, () => shaft(3.2)),
  ...(["Fox", "Horse", "Stag"] as const).map((kind) =>
    model(`ostravine-environment/Statue_${kind}`, 512, () => beast(BEASTS[kind])),
  ),
  model("highlands/WallMid", 512, wallModule),
  ...Object.entries(BOXES).map(([name, [width, depth]]) =>
    model(`highlands/${name}`, 64, () => [
      board([0, 0, 0], [0, 1, 0], width, depth, dyed(LIMESTONE), { up: [0, 0, 1], bevel: 0.001 }),
    ]),
  ),
];
