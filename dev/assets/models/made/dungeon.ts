/** What lies below the earth: chests, graves, columns and a door that was meant to stay shut. */

import { mulberry32 } from "#shared/random/rng";
import { inlaid, metal, seljukStar, tulip } from "../../kit/joinery/metals";
import { board, plate, starOutline, turned } from "../../kit/joinery/pieces";
import { place, type Solid } from "../../kit/joinery/solid";
import { dyed, glaze, planking, rock, type Substance, walnut } from "../../kit/joinery/substances";
import { ramp } from "../../kit/paint/palette";
import { between } from "../../kit/random";
import type { Vec3 } from "../../kit/vector";
import { ball, COBALT, MADDER, rope, TURQUOISE } from "../held/held";
import type { Model } from "../model";
import { fitted } from "./fitted";

/**
 * The same five colours stand in first-towns.ts as a copy of its own; change both if the stones
 * are to go on matching.
 */
const LIMESTONE = ramp("473d38 7d6d5c ad9b7e d4c29d efe0bd");
const GREYSTONE = ramp("35313a 5d5855 8f8574 bcae90 e2d4b2");
const old = rock(-0.3, LIMESTONE);
const grey = rock(-0.3, GREYSTONE);

/** Coins by the hundred, seen as a painter sees them: rims of light on a dark heap. */
const coins: Substance = (spot, coat) => {
  const size = 0.052;
  // Rows are 0.0416 high, less than the 0.052 that a coin is wide, so the coins seem to overlap
  // like scales.
  const row = Math.floor(spot.v / (size * 0.8));
  // Odd rows shift by half a coin, as bricks do. With `u` = 0.13 in row 1 this gives 2.5 + 0.5 =
  // 3, the left edge of coin 3.
  const along = spot.u / size + (row % 2) * 0.5;
  // From here `x` and `y` run from -0.5 to 0.5 around the middle of one coin.
  const x = along - Math.floor(along) - 0.5;
  const y = spot.v / (size * 0.8) - row - 0.5;
  const away = Math.hypot(x, y * 0.9);
  // The gold goes on first, because the tone below is added to the light it leaves.
  metal("gold")(spot, coat);
  // A cheap hash of coin and row: one shade for the whole coin, between -0.12 and 0.12, and the
  // same on each build.
  const tone = Math.sin(Math.floor(along) * 12.9 + row * 78.2) * 0.12;
  // From outside in: the dark gap beyond 0.5, a bright rim down to 0.36, a dull field, and a faint
  // shine within 0.16. At `x` = 0.4, `y` = 0 the rim adds 0.22.
  coat.light += tone + (away > 0.5 ? -0.34 : away > 0.36 ? 0.22 : away < 0.16 ? 0.08 : -0.04);
};

interface ChestLook {
  wood: Substance;
  strap: Substance;
  /** Radians that the lid stands open. */
  open: number;
  /** Width of the straps in metres. */
  band: number;
}

/** Wide along x, front +z, 1.3 m wide: a belly that grows upwards and a lid like a barrel. */
function chest({ wood, strap, open, band }: ChestLook): Solid[] {
  const wide = 1.24;
  // Drawn around its own middle; the body is lifted by 0.27 later, so it stands from 0.02 to 0.52.
  const belly = [
    [-0.31, -0.25],
    [0.31, -0.25],
    [0.36, 0.25],
    [-0.36, 0.25],
  ] as const;
  // Half an ellipse, 0.37 wide to each side and 0.3 high: eight points from the right edge over
  // the top to the left.
  const vault = Array.from({ length: 8 }, (_, i) => {
    const angle = (i / 7) * Math.PI;
    return [Math.cos(angle) * 0.37, Math.sin(angle) * 0.3] as const;
  });
  // A plate has its outline in x and y, so a quarter turn makes its thickness run along the length
  // of the chest. `grow` above 1 lets a strap stand out from the wood: at 1.05 the belly's 0.36
  // becomes 0.378.
  const across = (
    outline: readonly (readonly [number, number])[],
    width: number,
    x: number,
    grow: number,
    of: Substance,
  ) =>
    place(
      plate(
        outline.map(([a, b]) => [a * grow, b * grow + 0.0001] as const),
        width,
        0,
        of,
      ),
      {
        turn: Math.PI / 2,
        at: [x, 0, 0],
      },
    );
  // `plate` needs an outline that is seen whole from its middle, so the lid reaches a little below its own
  const lidOutline = [...vault, [-0.37, -0.03], [0.37, -0.03]] as const;
  const bands = [-0.5, 0, 0.5].map((part) => part * wide * 0.86);
  // The lid turns on its back edge. The inner `place` brings that edge to the origin, the outer
  // one pitches the lid there and carries it to the hinge at y 0.53, z -0.37. Pitching in one step
  // would swing it around its middle. With `open` at 0 the two shifts in z cancel.
  const lid = [
    across(lidOutline, wide, 0, 1, planking(0.12, wood)),
    ...bands.map((x) => across(lidOutline, band, x, 1.045, strap)),
  ].map((piece) => place(place(piece, { at: [0, 0, 0.37] }), { pitch: -open, at: [0, 0.53, -0.37] }));
  return [
    ...[across(belly, wide, 0, 1, planking(0.13, wood)), ...bands.map((x) => across(belly, band, x, 1.05, strap))].map(
      (piece) => place(piece, { at: [0, 0.27, 0] }),
    ),
    ...lid,
    board([-wide / 2 - 0.02, 0.5, 0.37], [wide / 2 + 0.02, 0.5, 0.37], 0.05, 0.07, strap, { up: [0, 1, 0] }),
    board([-wide / 2 - 0.02, 0.04, 0.325], [wide / 2 + 0.02, 0.04, 0.325], 0.04, 0.08, strap, { up: [0, 1, 0] }),
    ...[-1, 1].map((side) =>
      rope(
        `${side * 0.62} 0.4 -0.1 1, ${side * 0.68} 0.3 -0.08 1, ${side * 0.68} 0.3 0.08 1, ${side * 0.62} 0.4 0.1 1`,
        0.019,
        5,
        strap,
      ),
    ),
    place(plate(octagon(0.095), 0.03, 0.014, strap), { at: [0, 0.5, 0.405] }),
    place(
      plate(
        [
          [-0.012, -0.045],
          [0.012, -0.045],
          [0.016, 0.02],
          [0, 0.04],
          [-0.016, 0.02],
        ],
        0.01,
        0,
        dyed(ramp("140d10 241a1c 3c2e2c")),
      ),
      {
        at: [0, 0.5, 0.432],
      },
    ),
  ];
}

/**
 * The half step in `i + 0.5` puts flat sides, not corners, at the top, bottom, left and right.
 * `radius` reaches the corners; the flats lie at about 0.92 of it.
 */
const octagon = (radius: number): [number, number][] =>
  Array.from({ length: 8 }, (_, i) => [
    Math.sin(((i + 0.5) / 4) * Math.PI) * radius,
    Math.cos(((i + 0.5) / 4) * Math.PI) * radius,
  ]);

/**
 * Built in the chest's own space, front towards +z, so it must be joined to the chest before
 * `sideways` turns both.
 */
const treasure = (): Solid[] => {
  // A fixed seed keeps the gems where they are. Each gem draws x, height and z in that order, so
  // an extra draw moves all that follow.
  const random = mulberry32(4);
  const gems = [TURQUOISE, MADDER, COBALT, TURQUOISE].map((colours, i) =>
    ball(
      [between(random, -0.42, 0.42), 0.6 + random() * 0.05, between(random, -0.1, 0.22)],
      0.055 + i * 0.004,
      glaze(colours),
    ),
  );
  // The heap is round until the scale of 1.7 along x stretches its 0.34 to 0.578, still within the
  // chest's half width of 0.62. The last rope lets coins spill over the front edge, down to 0.32.
  return [
    place(
      turned(
        [
          [0.34, 0.4],
          [0.33, 0.5],
          [0.24, 0.6],
          [0.1, 0.67],
          [0, 0.68],
        ],
        10,
        coins,
      ),
      { scale: [1.7, 1, 1] },
    ),
    ...gems,
    place(
      turned(
        [
          [0.04, 0],
          [0.05, 0.02],
          [0.02, 0.05],
          [0.02, 0.12],
          [0.075, 0.17],
          [0.085, 0.26],
          [0.07, 0.25],
          [0, 0.17],
        ],
        9,
        metal("gold", 0.05),
      ),
      {
        at: [-0.24, 0.6, 0.08],
        roll: 0.5,
        pitch: 0.2,
      },
    ),
    rope("0.2 0.66 0.1 1, 0.3 0.6 0.28 1, 0.34 0.52 0.37 1, 0.4 0.4 0.4 1, 0.44 0.32 0.39 0.8", 0.017, 6, coins),
  ];
};

/** Chests look towards +x; their length lies along z. */
const sideways = (solids: readonly Solid[]): Solid[] => solids.map((solid) => place(solid, { turn: Math.PI / 2 }));

const IRONBOUND: ChestLook = { wood: walnut, strap: metal("iron", 0.06), open: 0, band: 0.1 };
const GILDED: ChestLook = {
  wood: dyedWood(ramp("220d12 4c181c 7c2a28 ae5740 dd9c70")),
  strap: metal("brass"),
  open: 0,
  band: 0.12,
};

/**
 * This has to stay a function declaration: `GILDED` above calls it while the module loads, and a
 * `const` down here would not be ready yet.
 */
function dyedWood(colours: typeof MADDER): Substance {
  return (spot, coat) => {
    walnut(spot, coat);
    // Set after `walnut` has run, so that these colours have the last word while the rest of the
    // wood's coat is kept.
    coat.ramp = colours;
  };
}

/** A sarcophagus: its lid is a roof for the dead, with a tile star over the heart. */
function stoneCoffin(): Solid[] {
  // The roof in cross-section, with a flat ridge 0.24 wide. Lifted by 0.47, it runs from 0.41 at
  // the eaves to 0.67, and its low edge hides the top of the walls.
  const gable = [
    [0.66, -0.06],
    [0.62, 0.04],
    [0.12, 0.2],
    [-0.12, 0.2],
    [-0.62, 0.04],
    [-0.66, -0.06],
  ] as const;
  const border = inlaid(old, (u) => Math.abs(((u * 3.4) % 1) - 0.5) - 0.18, rock(-0.5, GREYSTONE), 0.03);
  // The tiles stand at 0.3 and 0.9 to either side. Squared, that is 0.09 and 0.81, so `x * x >
  // 0.5` makes the outer pair cobalt and the inner pair turquoise.
  return [
    board([-1.42, 0.05, 0], [1.42, 0.05, 0], 1.34, 0.1, grey, { up: [0, 1, 0], bevel: 0.02 }),
    board([-1.34, 0.25, 0], [1.34, 0.25, 0], 1.16, 0.32, old, { up: [0, 1, 0], bevel: 0.03 }),
    ...[-1, 1].flatMap((side) => [
      board([-1.36, 0.37, side * 0.56], [1.36, 0.37, side * 0.56], 0.08, 0.06, border, { up: [0, 1, 0] }),
      ...[-0.9, -0.3, 0.3, 0.9].map((x) =>
        place(plate(octagon(0.1), 0.03, 0.02, glaze(x * x > 0.5 ? COBALT : TURQUOISE)), {
          at: [x, 0.23, side * 0.585],
        }),
      ),
    ]),
    place(plate(gable, 2.86, 0, old), { turn: Math.PI / 2, at: [0, 0.47, 0] }),
    ...[-1, 1].map((side) =>
      place(
        plate(
          gable.map(([x, y]) => [x * 1.03, y * 1.03] as const),
          0.14,
          0,
          grey,
        ),
        { turn: Math.PI / 2, at: [side * 1.2, 0.47, 0] },
      ),
    ),
  ];
}

/** Somebody has been here before: the slab lies across the open grave. */
function openCoffin(): Solid[] {
  // The walls are 0.42 high around a middle of 0.28, so they start at 0.07, just inside the base
  // that ends at 0.08, and no gap shows.
  const wall = (from: Vec3, to: Vec3, depth: number): Solid =>
    board(from, to, depth, 0.42, old, { up: [0, 1, 0], bevel: 0.025 });
  // The slab is in two pieces: the long one lies slightly askew across the walls, the short one
  // slopes from 0.53 down to 0.3 at its far end.
  return [
    board([-1.42, 0.04, 0], [1.42, 0.04, 0], 1.34, 0.08, grey, { up: [0, 1, 0], bevel: 0.02 }),
    wall([-1.36, 0.28, 0.55], [1.36, 0.28, 0.55], 0.14),
    wall([-1.36, 0.28, -0.55], [1.36, 0.28, -0.55], 0.14),
    wall([-1.3, 0.28, -0.5], [-1.3, 0.28, 0.5], 0.14),
    wall([1.3, 0.28, -0.5], [1.3, 0.28, 0.5], 0.14),
    board([-1.3, 0.11, 0], [1.3, 0.11, 0], 1, 0.05, dyed(ramp("120d14 1e171e 2e2628")), { up: [0, 1, 0] }),
    board([-1.34, 0.53, -0.08], [0.42, 0.545, 0.12], 1.1, 0.09, inlaid(grey, tulipRow, rock(-0.5, LIMESTONE), 0.01), {
      up: [0, 1, 0],
      bevel: 0.02,
    }),
    board([0.56, 0.53, 0.1], [1.02, 0.3, 0.2], 1.0, 0.085, grey, { up: [0, 1, 0], bevel: 0.02 }),
    ball([0.95, 0.21, -0.2], 0.09, dyed(ramp("5a4632 a08a66 d8c69c f2e8cc")), [0.9, 1, 1.1]),
  ];
}
const tulipRow = (x: number, y: number): number => tulip(0.34, 0.55, (y % 0.6) + 0)(x, 0.36);

/** Eight sides, a knot of stone half way up, and a head like honeycomb. */
function column(): Solid[] {
  // `high` leaves 0.3 for the two head blocks below the full height of 4.067, which is also the
  // height that `DUNGEON` asks for.
  const [low, high] = [0.34, 4.067 - 0.3];
  const block = (y0: number, y1: number, width: number): Solid =>
    board([0, y0, 0], [0, y1, 0], width, width, old, { up: [0, 0, 1], bevel: 0.04 });
  // Two rings of eight cells. The second is narrower, 0.22 lower and turned by half a step, so its
  // cells sit below the gaps of the first.
  const cells = [0.62, 0.5].flatMap((reach, row) =>
    Array.from({ length: 8 }, (_, i) => {
      const turn = ((i + row * 0.5) / 4) * Math.PI;
      return place(
        turned(
          [
            [0.02, 0],
            [0.13, 0.12],
            [0.15, 0.26],
          ],
          5,
          row ? grey : old,
        ),
        {
          at: [Math.sin(turn) * (reach - 0.08), high - 0.24 - row * 0.22, Math.cos(turn) * (reach - 0.08)],
        },
      );
    }),
  );
  // The shaft is in two parts with a gap from 1.95 to 2.12; the glazed ring, from 1.92 to 2.15,
  // covers it. Neighbouring blocks overlap by 0.01 for the same reason.
  return [
    block(0, 0.2, 1.348),
    block(0.19, low, 1.12),
    turned(
      [
        [0.5, low],
        [0.53, low + 0.08],
        [0.43, low + 0.2],
        [0.41, 1.95],
      ],
      8,
      rock(-0.2, LIMESTONE),
    ),
    turned(
      [
        [0.41, 2.12],
        [0.39, high - 0.5],
        [0.44, high - 0.38],
        [0.56, high],
      ],
      8,
      rock(-0.3, LIMESTONE),
    ),
    turned(
      [
        [0.43, 1.92],
        [0.5, 1.97],
        [0.5, 2.1],
        [0.43, 2.15],
      ],
      8,
      glaze(TURQUOISE),
      true,
    ),
    ...cells,
    block(high, high + 0.13, 1.16),
    block(high + 0.12, 4.067, 1.346),
  ];
}

/** Two leaves of star-work in a pointed frame; the knockers are as high as a man's eyes. Built facing +z. */
function greatDoor(): Solid[] {
  // Height of the arch at `x`. Each half is an arc whose centre lies 0.34 beyond the middle, so
  // the two meet in a point: about 4.36 at `x` = 0 and 3.47 at 1.2. Beyond 1.28 the root would be
  // of a negative number; `Math.max` holds it at 3.05.
  const rise = (x: number): number => 3.05 + Math.sqrt(Math.max(0, 1.62 ** 2 - (Math.abs(x) + 0.34) ** 2)) * 0.83;
  const leaf = (side: 1 | -1): Solid[] => {
    const stars = (u: number, v: number): number => {
      // The remainder is taken twice because `%` keeps the sign in JavaScript. For `u` = -0.1 it
      // gives -0.07, then 0.35, and so 0.14 within a cell that runs from -0.21 to 0.21.
      const [x, y] = [((((u + 0.03) % 0.42) + 0.42) % 0.42) - 0.21, ((((v + 0.1) % 0.42) + 0.42) % 0.42) - 0.21];
      // `Math.abs` less 0.013 leaves a line along the edge of the star instead of a filled star.
      return Math.abs(seljukStar(0.17)(x, y)) - 0.013;
    };
    const outline = [
      ...[0.02, 0.3, 0.6, 0.9, 1.2].map((x) => [side * x, rise(x)] as const),
      [side * 1.22, 0.05],
      [side * 0.02, 0.05],
    ] as const;
    // A point well inside the leaf. The outline is shifted so that this becomes its middle, as
    // `plate` needs, and `place` shifts it back.
    const [cx, cy] = [side * 0.6, 1.7];
    const gold = metal("brass");
    // Nine points make the ring of the knocker: the last, at `i` = 8, falls on the first and
    // closes it.
    return [
      place(
        plate(
          outline.map(([x, y]) => [x - cx, y - cy] as const),
          0.16,
          0,
          inlaid(dyedWood(ramp("1f120f 44241a 7a4528 aa6e40 d69f66")), stars, gold, 0.012),
        ),
        { at: [cx, cy, 0] },
      ),
      ...[0.42, 2.6].map((y) =>
        board([side * 0.08, y, 0.1], [side * 1.16, y, 0.1], 0.05, 0.15, metal("iron", 0.04), { up: [0, 1, 0] }),
      ),
      ball([side * 0.24, 1.62, 0.13], 0.08, gold, [1, 1, 0.6]),
      rope(
        Array.from(
          { length: 9 },
          (_, i) =>
            `${side * 0.24 + Math.sin((i / 4) * Math.PI) * 0.11} ${1.5 + Math.cos((i / 4) * Math.PI) * 0.11} 0.17 1`,
        ).join(", "),
        0.022,
        5,
        gold,
      ),
    ];
  };
  const voussoirs = Array.from({ length: 11 }, (_, i) => {
    const x0 = -1.36 + (i / 11) * 2.72;
    const x1 = x0 + 2.72 / 11;
    // A stone's end and the next one's start ask for the same `x`, so they meet. The outermost
    // ends, at 1.36, take the fixed 3.02 and rest near the top of the posts.
    const lift = (x: number): number => (Math.abs(x) > 1.27 ? 3.02 : rise(x)) + 0.13;
    return board([x0, lift(x0), 0], [x1, lift(x1), 0], 0.62, 0.28, i % 2 ? grey : old, { up: [0, 1, 0], bevel: 0.03 });
  });
  // The post stones are 0.76 high and set every 0.78, which leaves a joint of 0.02 between them.
  return [
    ...leaf(1),
    ...leaf(-1),
    ...voussoirs,
    ...[-1, 1].flatMap((side) =>
      [0, 0.78, 1.56, 2.34].map((y, i) =>
        board([side * 1.4, y, 0], [side * 1.4, y + 0.76, 0], 0.34, 0.66 - (i % 2) * 0.05, i % 2 ? old : grey, {
          up: [0, 0, 1],
          bevel: 0.035,
        }),
      ),
    ),
    place(plate(starOutline(0.24), 0.12, 0.05, glaze(TURQUOISE)), { at: [0, 4.32, 0.3] }),
    board([0, 4.2, -0.1], [0, 4.595, -0.1], 0.5, 0.5, old, { up: [0, 0, 1], bevel: 0.04, taper: 0.6 }),
    board([-1.56, 0.02, 0], [1.56, 0.02, 0], 0.69, 0.05, grey, { up: [0, 1, 0] }),
  ];
}

const prop = (name: string, extents: Vec3, make: () => readonly Solid[], texels = 512): Model => ({
  path: `fantasy-props/${name}`,
  texels,
  // `fitted` stretches the three axes separately, so the sizes above need only be close. It
  // divides by the size it measures: what `make` returns must not be flat along any axis.
  build: () => ({ solids: fitted(make(), extents) }),
});

/**
 * Extents are those after `sideways`, so the length of a chest or the width of the door is the
 * third number.
 */
export const DUNGEON: readonly Model[] = [
  prop("chest_a", [0.788, 0.852, 1.359], () => sideways(chest(IRONBOUND))),
  prop("chest_b", [1.265, 1.304, 1.359], () => sideways([...chest({ ...IRONBOUND, open: 1.75 }), ...treasure()])),
  prop("chest", [0.62, 0.7, 0.98], () => sideways(chest(GILDED))),
  prop("coffin_a", [2.896, 0.677, 1.351], stoneCoffin),
  prop("coffin_b", [2.898, 0.574, 1.351], openCoffin),
  prop("column_b", [1.348, 4.067, 1.347], column),
  prop("door_double", [0.697, 4.595, 3.13], () => sideways(greatDoor())),
];
