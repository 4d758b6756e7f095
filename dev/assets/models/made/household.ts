/** Things of house and yard that people set down and come back for. */

import { crystal, metal } from "../../kit/joinery/metals";
import { board, profile, rod, sheet, turned } from "../../kit/joinery/pieces";
import { place, type Solid } from "../../kit/joinery/solid";
import {
  cutWood,
  dyed,
  kilimCloth,
  paleWood,
  planking,
  type Substance,
  rope as twine,
  walnut,
} from "../../kit/joinery/substances";
import { ramp } from "../../kit/paint/palette";
import type { Vec3 } from "../../kit/vector";
import { berry, MADDER, rope, steel, TURQUOISE } from "../held/held";
import { caneShield } from "../held/shields";
import type { Model } from "../model";

const iron = metal("iron", 0.04);
const GLOW = ramp("c05a14 f09a34 ffd470 fff8d8");
const RUST = ramp("4a1e1a 8a3c26 c46c38 eab070");

/** Woven willow rods, for baskets. */
export const wicker: Substance = (spot, coat) => {
  // The sign flips every 0.021 of `v`, so what passes over in one row passes under in the next.
  const over = Math.sin(spot.u * 130) * Math.sign(Math.sin(spot.v * 150));
  coat.ramp = WILLOW;
  // The two waves together keep the light between 0.28 and 0.76.
  coat.light = 0.52 + over * 0.17 + Math.sin(spot.v * 300) * 0.07;
};
const WILLOW = ramp("4a2c1c 8a5c34 c49758 ecd196");

/**
 * A hoop stands 0.011 outside the radius it is given and is centred on its height. The radius is
 * not read from the vessel: the bucket's wall is about 0.162 wide at 0.08, hence the pair in its
 * list. Reshape a wall and its hoops must follow.
 */
const hoops = (steps: readonly (readonly [number, number])[], substance: Substance, width = 0.05): Solid[] =>
  steps.map(([radius, height]) =>
    turned(
      [
        [radius + 0.011, height - width / 2],
        [radius + 0.011, height + width / 2],
      ],
      12,
      substance,
      true,
    ),
  );

/**
 * The second profile starts at the rim, turns inwards and closes at 0.25, so the bucket looks
 * filled to 0.09 below its edge. `rope` makes the shape of the handle; `twine` is what it is made
 * of.
 */
const bucket = (): Solid[] => [
  turned(profile("0.15 0, 0.2 0.34"), 12, planking(0.1)),
  turned(profile("0.2 0.34, 0.175 0.34, 0.17 0.25, 0 0.25"), 12, dyed(ramp("0e2230 1b3f4c 3a7078 9accc0")), true),
  ...hoops(
    [
      [0.162, 0.08],
      [0.189, 0.265],
    ],
    iron,
  ),
  ...[1, -1].map((side) =>
    board([side * 0.195, 0.26, 0], [side * 0.2, 0.42, 0], 0.06, 0.03, walnut, { ends: cutWood }),
  ),
  rope("-0.2 0.395 0 1, -0.13 0.5 0.03 1, 0 0.54 0.04 1, 0.13 0.5 0.03 1, 0.2 0.395 0 1", 0.013, 5, twine),
];

/**
 * Legs lean inwards from 0.62 at the floor to 0.46 at 0.76, which is just inside the planks, whose
 * underside lies near 0.753.
 */
const table = (): Solid[] => [
  ...[-0.21, 0, 0.215].map((z, i) =>
    board([-0.72 + i * 0.02, 0.785, z], [0.73 - i * 0.015, 0.785, z], 0.2, 0.065, paleWood, { ends: cutWood }),
  ),
  ...[-1, 1].flatMap((side) => [
    board([side * 0.62, 0, -0.25], [side * 0.46, 0.76, -0.17], 0.1, 0.09, walnut, { ends: cutWood }),
    board([side * 0.62, 0, 0.25], [side * 0.46, 0.76, 0.17], 0.1, 0.09, walnut, { ends: cutWood }),
    board([side * 0.53, 0.4, -0.22], [side * 0.53, 0.4, 0.22], 0.05, 0.08, walnut),
  ]),
  board([-0.56, 0.41, 0], [0.56, 0.41, 0], 0.07, 0.06, walnut, { ends: cutWood }),
  sheet(
    4,
    10,
    0.42,
    1.15,
    (u, v) => {
      // Distance from the middle of the cloth, from -0.575 to 0.575.
      const along = (v - 0.5) * 1.15;
      // What lies beyond 0.335 hangs down. At the hem, 0.575 - 0.335 = 0.24, so the cloth ends at
      // 0.825 - 0.24 = 0.585.
      const hang = Math.max(0, Math.abs(along) - 0.335);
      // Past the fold z stops at about 0.341, clear of the table's edge near 0.315, and only the
      // height goes on changing. The sine gives the long sides a slight wave.
      return [
        0.1 + (u - 0.5) * 0.42 + Math.sin(v * 9) * 0.006,
        0.825 - hang,
        Math.sign(along) * Math.min(0.338, Math.abs(along)) * 1.01,
      ];
    },
    kilimCloth(0.022),
  ),
];

/**
 * The first fruit sits in the middle, 0.05 above the others. `i % 3` is zero for 0, 3 and 6, which
 * makes three of the seven green and the rest red.
 */
const basket = (): Solid[] => [
  turned(profile("0.17 0, 0.235 0.08, 0.26 0.24"), 14, wicker),
  turned(profile("0.245 0.235, 0.24 0.19, 0 0.2"), 12, dyed(ramp("3a2418 5c3a22 8a6236"))),
  place(turned(profile("0.245 0, 0.275 0.015, 0.265 0.04, 0.24 0.03"), 14, twine), { at: [0, 0.225, 0] }),
  rope("-0.255 0.22 0 1, -0.2 0.4 0 1, 0 0.48 0 1, 0.2 0.4 0 1, 0.255 0.22 0 1", 0.018, 6, wicker),
  ...[
    [0, 0],
    [0.12, 0.07],
    [-0.12, 0.06],
    [0.05, -0.13],
    [-0.08, -0.11],
    [0.17, -0.05],
    [-0.17, -0.03],
  ].map(([x = 0, z = 0], i) =>
    berry(
      [x, 0.245 + (i ? 0 : 0.05), z],
      0.068,
      dyed(i % 3 ? ramp("5a1016 a02824 d85238 f8b070") : ramp("5a5a18 98a030 d0cc58 f8f0a0")),
    ),
  ),
];

/** Six panes of warm light below a little dome; `size` 1 is 34 cm high without its ring. */
export function lantern(at: Vec3, size: number, roof: Substance = iron): Solid[] {
  // Six ribs a sixth of a turn apart, leaning outwards with the glass and standing just outside
  // it.
  const ribs = Array.from({ length: 6 }, (_, i) => {
    const turn = (i / 3) * Math.PI;
    const [x, z] = [Math.sin(turn), Math.cos(turn)];
    return rod([x * 0.085, 0.035, z * 0.085], [x * 0.1, 0.225, z * 0.1], 0.009, 4, iron, null);
  });
  // All pieces are made at the origin in size 1, then scaled and moved together. `at` is therefore
  // the middle of the foot, and `roof` changes the roof alone.
  return [
    turned(profile("0.07 0, 0.105 0.015, 0.1 0.04, 0 0.045"), 6, iron, true),
    turned(
      profile("0.078 0.04, 0.092 0.22"),
      6,
      (spot, coat) => {
        // `crystal` goes first; light and glow are then replaced, so the glass looks lit from
        // within.
        crystal(GLOW, 1)(spot, coat);
        // Brightest at `v` = 0.07 with 0.92, falling to about 0.56 at 0.18, as if a flame stood
        // low behind the pane.
        coat.light = 0.62 + Math.cos((spot.v - 0.07) * 16) * 0.3;
        coat.glow = 0.95;
      },
      true,
    ),
    ...ribs,
    turned(profile("0.128 0.215, 0.118 0.24, 0.075 0.285, 0.03 0.31, 0.03 0.335, 0 0.34"), 8, roof),
    rope(
      "-0.001 0.33 0 1, 0.035 0.36 0 1, 0.03 0.4 0 1, 0 0.415 0 1, -0.03 0.4 0 1, -0.035 0.36 0 1, 0.001 0.33 0 1",
      0.007,
      4,
      iron,
    ),
  ].map((piece) => place(piece, { at, scale: size }));
}

/**
 * Made like the bucket: the inner profile closes at 0.31, below the rim at 0.42, and the hoop
 * radii are worked out from the staves by hand.
 */
const barrelHalf = (): Solid[] => [
  turned(profile("0.3 0, 0.345 0.2, 0.365 0.42"), 14, planking(0.17)),
  turned(profile("0.365 0.42, 0.33 0.42, 0.325 0.31, 0 0.31"), 14, dyed(ramp("0e2230 1b4a58 3f8a8c a8d8c8")), true),
  ...hoops(
    [
      [0.315, 0.07],
      [0.353, 0.3],
    ],
    iron,
    0.06,
  ),
];

/**
 * The axe stands upright with the end of its handle at y 0. The parts of the head share a height
 * of about 0.87, so they must be moved together. The rusty binding is 0.027 thick against the
 * handle's 0.022 and so covers it.
 */
const axe = (): Solid[] => [
  rope("0.02 0 0 1.25, 0 0.08 0 0.95, -0.012 0.5 0 0.95, 0.01 0.98 0 1", 0.022, 7, paleWood),
  steel(
    "0.7 -0.2 0.045 0.012, 0.78 -0.18 0.06 0.07, 0.88 -0.165 0.065 0.11, 0.95 -0.18 0.06 0.06, 1.0 -0.21 0.05 0.01",
    0.022,
    { kind: "iron" },
  ),
  board([-0.1, 0.87, 0], [0.06, 0.87, 0], 0.06, 0.1, metal("iron"), { up: [0, 1, 0] }),
  place(rod([0, -0.055, 0], [0, 0.055, 0], 0.038, 7, metal("iron", 0.06)), { at: [0.008, 0.87, 0] }),
  rope("0.012 0.62 0 1, 0.01 0.7 0 1", 0.027, 7, dyed(RUST, 0.1)),
];

/** Lights every gate: a stone that will not tip over, a post, and a lamp with a roof of glazed tin. */
const standingLantern = (): Solid[] => [
  turned(profile("0.17 0, 0.165 0.06, 0.11 0.11, 0.06 0.12"), 8, dyed(ramp("37323a 5c564f 8a8070 b5a88d ddd0b1"))),
  board([0, 0.08, 0], [0.012, 0.79, 0], 0.085, 0.085, walnut, { taper: 0.85, bevel: 0.018 }),
  turned(profile("0.05 0.7, 0.062 0.715, 0.062 0.745, 0.05 0.76"), 8, metal("brass")),
  turned(profile("0.045 0.775, 0.115 0.8, 0.11 0.815, 0 0.815"), 8, iron),
  ...lantern([0.012, 0.8, 0], 0.86, metal(TURQUOISE)),
  ...[1, -1].map((side) => rope(`0.01 0.6 0 1, ${side * 0.05} 0.66 0 1, ${side * 0.09} 0.79 0 0.8`, 0.011, 5, iron)),
  rope("0.05 0.8 0.07 1, 0.055 0.7 0.085 1.3, 0.055 0.64 0.088 0.6", 0.012, 5, dyed(MADDER)),
];

/**
 * Unlike `prop` in dungeon.ts, nothing is fitted here: the sizes written in the makers are the
 * sizes that come out.
 */
const thing = (name: string, texels: number, make: () => readonly Solid[]): Model => ({
  path: `polyhaven/${name}`,
  texels,
  build: () => ({ solids: make() }),
});

/**
 * The shield's pieces all get the same lift and tilt, which keeps them together. The standing
 * lantern is written out in full because `thing` sets a `polyhaven` path and neither `ending` nor
 * `single`.
 */
export const HOUSEHOLD: readonly Model[] = [
  thing("bucket", 256, bucket),
  thing("table", 512, table),
  thing("basket", 256, basket),
  thing("lantern", 256, () => lantern([0, 0, 0], 1)),
  thing("barrel_half", 256, barrelHalf),
  thing("axe", 256, axe),
  thing("shield", 512, () => caneShield().map((piece) => place(piece, { at: [0, 0.35, 0], pitch: -0.12 }))),
  {
    path: "torvex-halloween-bits/lantern_standing",
    texels: 256,
    ending: "gltf",
    single: true,
    build: () => ({ solids: standingLantern() }),
  },
];
