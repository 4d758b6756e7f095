/** Stumps, roots and fallen trunks, and the mushrooms that live on them. */

import { mulberry32 } from "#shared/random/rng";
import { overgrown } from "../../kit/joinery/crust";
import { pole, profile, turned } from "../../kit/joinery/pieces";
import { place, type Solid } from "../../kit/joinery/solid";
import { settled, stone } from "../../kit/joinery/stone";
import { bark, cutWood, dyed, MOSS, patches, type Substance } from "../../kit/joinery/substances";
import { ramp } from "../../kit/paint/palette";
import { between } from "../../kit/random";
import { add, type Vec3 } from "../../kit/vector";
import type { Model } from "../model";
import { FOLIAGE, LICHEN } from "./lands";

const BROWN = bark("2e1d18 553526 83583a b08556");
const GREY = bark("4a3d3c 786659 a9937a d8c3a0");
const MOSSY = overgrown(BROWN, { colours: MOSS, amount: 0.42 }, 0.5);
const LITTERED = overgrown(BROWN, { colours: FOLIAGE, amount: 0.3 }, 0.4);
const PALE = overgrown(GREY, { colours: LICHEN, amount: 0.16 }, 0.5);
const EARTH = overgrown(dyed(ramp("2a1c1a 4e362b 7a583f a8825a")), { colours: MOSS, amount: 0.2 }, 0.4);
const ROT = dyed(ramp("17100f 2b1d19 4a3226"));
/** The end of a log that has rotted from within: a pale ring of sound wood round the dark. */
const HOLLOW: Substance = (spot, coat) =>
  (spot.inside + patches(spot.u * 14, spot.v * 14, spot.seed) * 0.02 < 0.045 ? cutWood : ROT)(spot, coat);

/** Bone-white spots on madder red: seen from the other end of the clearing. */
const toadstool: Substance = (spot, coat) => {
  const dot = patches(spot.u * 34, spot.v * 34, 5) > 0.42;
  coat.ramp = dot ? ramp("a08a70 e8dcc0 fff6e0") : ramp("4f1016 97201f cf3d2c f58352");
  coat.light = 0.5 + spot.up * 0.22;
};
const GILLS = dyed(ramp("8d7355 d9c096 fbeccb"));
const BRACKET = dyed(ramp("6b3a1c b8702f eab05a ffe6ac"));

function mushroom(at: Vec3, size: number, lean: number, sides: number): Solid[] {
  return [
    turned(profile("0.05 -0.02, 0.036 0.1, 0.03 0.2"), 5, GILLS),
    turned(profile("0.02 0.17, 0.13 0.16, 0.145 0.19, 0.11 0.26, 0.05 0.3, 0 0.31"), sides, toadstool),
  ].map((piece) => place(piece, { at, scale: size, roll: lean, turn: at[0] * 9 }));
}

/** A shelf of fungus that grows out of the bark towards `turn`. */
const shelf = (at: Vec3, turn: number, size: number): Solid =>
  place(turned(profile("0.02 -0.05, 0.15 0, 0.17 0.025, 0.1 0.06, 0 0.07"), 8, BRACKET), {
    at,
    turn,
    scale: [size, size, size * 0.85],
    pitch: 0.12,
  });

interface Root {
  turn: number;
  /** Metres from the middle, and how high its knee stands. */
  reach: number;
  knee: number;
  girth: number;
}

function roots(list: readonly Root[], wood: Substance, sparse: boolean, lift = 0.2): Solid[] {
  return list.map(({ turn, reach, knee, girth }, i) => {
    const out: Vec3 = [Math.cos(turn), 0, Math.sin(turn)];
    const aside: Vec3 = [-out[2], 0, out[0]];
    const bend = (i % 2 === 0 ? 1 : -1) * reach * 0.14;
    const line = [
      { at: add([0, lift + knee * 0.4, 0], out, 0.04), girth: 1.05 },
      { at: add(add([0, knee, 0], out, reach * 0.34), aside, bend * 0.4), girth: 1 },
      { at: add(add([0, knee * 0.5, 0], out, reach * 0.66), aside, bend), girth: 0.72 },
      { at: add(add([0, girth * 0.2, 0], out, reach), aside, bend * 0.2), girth: 0.22 },
    ];
    return pole(sparse ? line.filter((_, k) => k !== 2) : line, girth, sparse ? 4 : 6, wood, null);
  });
}

const fan = (
  count: number,
  seed: number,
  make: (random: () => number, index: number) => Omit<Root, "turn">,
): Root[] => {
  const random = mulberry32(seed);
  return Array.from({ length: count }, (_, i) => ({
    turn: ((i + between(random, -0.25, 0.25)) / count) * Math.PI * 2,
    ...make(random, i),
  }));
};

/** Felled last autumn: clean rings, and already a shelf of fungus in its shade. */
const stump = (sparse: boolean): Solid[] => [
  pole(
    [
      { at: [0.02, -0.04, 0], girth: 1.5 },
      { at: [0.02, 0.14, 0], girth: 1.14 },
      { at: [0, 0.42, 0.02], girth: 0.96 },
      { at: [-0.03, 0.78, 0.02], girth: 0.92 },
    ],
    0.46,
    sparse ? 7 : 11,
    MOSSY,
    cutWood,
  ),
  ...roots(
    fan(6, 3, (random) => ({ reach: between(random, 0.85, 1.15), knee: 0.17, girth: 0.16 })),
    MOSSY,
    sparse,
    0.24,
  ),
  ...(sparse
    ? []
    : [shelf([0.38, 0.5, 0.24], 0.9, 1.1), shelf([0.43, 0.36, 0.1], 1.3, 0.8), shelf([0.3, 0.32, 0.34], 0.6, 0.7)]),
  ...mushroom([-0.62, 0, 0.55], 1, 0.1, sparse ? 5 : 8),
  ...mushroom([-0.44, 0, 0.72], 0.66, -0.16, sparse ? 5 : 7),
];

/** Broken by a storm: long splinters round a hollow heart, toadstools at the foot. */
function brokenStump(sparse: boolean): Solid[] {
  const random = mulberry32(9);
  const splinters = Array.from({ length: sparse ? 5 : 9 }, (_, i): Solid => {
    const turn = (i / (sparse ? 5 : 9)) * Math.PI * 2;
    const out: Vec3 = [Math.cos(turn) * 0.34, 0, Math.sin(turn) * 0.34];
    const height = 0.72 + 0.5 * Math.max(0, Math.cos(turn - 2.2)) + between(random, -0.08, 0.14);
    return pole(
      [
        { at: [out[0] * 1.02, 0.3, out[2] * 1.02], girth: 1.25 },
        { at: [out[0], height * 0.72, out[2]], girth: 1 },
        { at: [out[0] * 1.06, height, out[2] * 1.06], girth: 0.12 },
      ],
      0.15,
      4,
      LITTERED,
      null,
    );
  });
  return [
    pole(
      [
        { at: [0, -0.04, 0], girth: 1.5 },
        { at: [0, 0.16, 0], girth: 1.12 },
        { at: [0, 0.6, 0], girth: 0.95 },
      ],
      0.42,
      sparse ? 7 : 10,
      LITTERED,
      HOLLOW,
    ),
    ...splinters,
    ...roots(
      fan(5, 12, () => ({ reach: between(random, 0.8, 1.2), knee: 0.16, girth: 0.15 })),
      LITTERED,
      sparse,
    ),
    ...[
      [0.6, 0.42, 1.35, 0.1],
      [0.82, 0.2, 0.9, -0.2],
      [0.42, 0.7, 0.8, 0.16],
      [-0.66, 0.36, 1, -0.1],
    ].flatMap(([x = 0, z = 0, size = 1, lean = 0]) => mushroom([x, 0, z], size, lean, sparse ? 5 : 8)),
  ];
}

/** What is left when the stump has rotted away: roots that the rain has washed free, knee-high. */
const knot = (sparse: boolean): Solid[] => [
  pole(
    [
      { at: [0, 0.05, 0], girth: 1.3 },
      { at: [0.03, 0.4, 0], girth: 1 },
      { at: [0.1, 0.72, 0.04], girth: 0.62 },
      { at: [0.12, 0.84, 0.05], girth: 0.3 },
    ],
    0.25,
    sparse ? 5 : 8,
    MOSSY,
    HOLLOW,
  ),
  ...roots(
    fan(8, 21, (random, i) => ({
      reach: i % 3 === 0 ? 1.4 : between(random, 0.75, 1.1),
      knee: between(random, 0.16, 0.44),
      girth: i % 3 === 0 ? 0.18 : between(random, 0.09, 0.13),
    })),
    MOSSY,
    sparse,
    0.3,
  ),
  ...mushroom([0.5, 0, 0.62], 1, 0.12, sparse ? 5 : 8),
  ...mushroom([0.32, 0, 0.78], 0.6, -0.1, sparse ? 5 : 7),
];

/** Roots like the hand of someone who wants to get out. */
function claw(sparse: boolean): Solid[] {
  const random = mulberry32(31);
  const fingers = [-0.62, -0.32, 0, 0.32, 0.66].map((x, i): Solid => {
    const tall = [0.78, 1.22, 1.38, 1.16, 0.7][i] as number;
    const line = [
      { at: [x * 0.55, -0.03, -0.16] as Vec3, girth: 1.5 },
      { at: [x * 0.95, tall * 0.4, -0.26] as Vec3, girth: 1.05 },
      { at: [x * 1.15, tall * 0.8, -0.1] as Vec3, girth: 0.85 },
      { at: [x * 1.05, tall, 0.24] as Vec3, girth: 0.62 },
      { at: [x * 0.85, tall * 0.82, 0.52] as Vec3, girth: 0.12 },
    ];
    return pole(
      sparse ? line.filter((_, k) => k % 2 === 0) : line,
      between(random, 0.11, 0.14),
      sparse ? 4 : 6,
      PALE,
      null,
    );
  });
  return [
    ...fingers,
    ...roots(
      fan(6, 33, () => ({ reach: between(random, 0.8, 1.2), knee: 0.14, girth: 0.12 })),
      PALE,
      sparse,
      0.14,
    ),
  ];
}

/** The root plate of a fallen tree, standing on its edge like a dark sun. */
function rootPlate(sparse: boolean): Solid[] {
  const random = mulberry32(41);
  const middle: Vec3 = [0, 0.72, 0];
  const spokes = Array.from({ length: 11 }, (_, i): Solid => {
    const turn = (i / 11) * Math.PI * 2 + random() * 0.3;
    const reach = between(random, 0.62, 1.02) * (Math.sin(turn) < -0.3 ? 0.66 : 1);
    const point = (share: number, ahead: number): Vec3 => [
      middle[0] + ahead,
      Math.max(0.03, middle[1] + Math.sin(turn) * reach * share),
      middle[2] + Math.cos(turn) * reach * share,
    ];
    const line = [
      { at: point(0.1, 0), girth: 1.2 },
      { at: point(0.6, 0.12), girth: 0.8 },
      { at: point(1, -0.1 + random() * 0.3), girth: 0.16 },
    ];
    return pole(line, between(random, 0.1, 0.15), sparse ? 4 : 5, PALE, null);
  });
  return [
    ...spokes,
    place(stone({ size: [0.2, 0.46, 0.48], seed: 42, sides: 12, crisp: 8, detail: sparse ? 3 : 5, substance: EARTH }), {
      at: [0.06, 0.34, 0],
    }),
    pole(
      [
        { at: [0.14, 0.72, 0], girth: 1.25 },
        { at: [-0.3, 0.6, 0.02], girth: 1 },
        { at: [-1.15, 0.36, 0.1], girth: 0.8 },
      ],
      0.32,
      sparse ? 6 : 9,
      PALE,
      HOLLOW,
    ),
  ];
}

/** A trunk that has lain for many winters: hollow at one end, limbs broken short. */
function fallen(length: number, radius: number, wood: Substance, fungus: boolean, sparse: boolean): Solid[] {
  const half = length / 2;
  const girth = (share: number): number => 1.12 - share * 0.4;
  const at = (share: number): Vec3 => [
    (share - 0.5) * length,
    radius * girth(share) * 0.92,
    Math.sin(share * 4) * radius * 0.35,
  ];
  const stub = (share: number, turn: number, out: number, thick: number): Solid => {
    const from = at(share);
    const way: Vec3 = [0.35, Math.sin(turn), Math.cos(turn)];
    return pole(
      [
        { at: from, girth: 1.2 },
        { at: add(from, way, out * 0.6), girth: 0.85 },
        { at: add(add(from, way, out), [0.1, 0.06, 0]), girth: 0.45 },
      ],
      thick,
      sparse ? 4 : 6,
      wood,
      cutWood,
    );
  };
  return [
    pole(
      [0, 0.12, 0.4, 0.7, 1].map((share) => ({ at: at(share), girth: girth(share) + (share === 0 ? 0.08 : 0) })),
      radius,
      sparse ? 7 : 11,
      wood,
      HOLLOW,
    ),
    stub(0.34, 0.9, radius * 2.6, radius * 0.34),
    stub(0.58, 2.2, radius * 2.9, radius * 0.3),
    stub(0.8, 0.5, radius * 3.2, radius * 0.26),
    ...(fungus && !sparse
      ? [0.2, 0.27, 0.48, 0.53].map((share, i) =>
          shelf(add(at(share), [0, radius * (0.3 - (i % 2) * 0.4), radius * 0.9]), 0, 0.9 + (i % 2) * 0.5),
        )
      : []),
    ...(fungus ? mushroom([half * 0.3, 0, radius * 1.7], 1.1, 0.1, sparse ? 5 : 8) : []),
  ];
}

const model = (path: string, texels: number, build: (sparse: boolean) => Solid[]): Model => ({
  path,
  texels,
  material: "deadwood",
  build: (sparse) => ({ solids: settled(build(sparse)) }),
});

export const DEAD_WOOD: readonly Model[] = [
  model("polyhaven/stump", 512, stump),
  model("polyhaven/stump_b", 512, brokenStump),
  model("polyhaven/roots_a", 512, knot),
  model("polyhaven/roots_b", 512, claw),
  model("polyhaven/roots_c", 512, rootPlate),
  model("polyhaven/deadlog_b", 512, (sparse) => fallen(2.3, 0.3, PALE, true, sparse)),
  model("envpack/env_deadfall", 512, (sparse) => fallen(4.1, 0.5, PALE, true, sparse)),
];
