/** Old kings, eagles and guards of stone: older than the game's own tale, and half forgotten in it. */

import { blade, cuts } from "../../kit/joinery/blade";
import { block, carved, carvedStone, cut, egg, type Form, limb, melt, twice } from "../../kit/joinery/carved";
import { board, plate, pole, starOutline } from "../../kit/joinery/pieces";
import { place, type Solid } from "../../kit/joinery/solid";
import { glaze, masonry, rock } from "../../kit/joinery/substances";
import { ramp } from "../../kit/paint/palette";
import type { Vec3 } from "../../kit/vector";
import { ball, line, TURQUOISE } from "../held/held";
import type { Model } from "../model";
import { fitted } from "./fitted";

/**
 * Builds three statues: a king's bust, a guard with a cup and a two-headed eagle. King and guard
 * are each melted and cut into one Form, which is put together once when the module loads;
 * `carved` turns it into a solid at build time, between a given foot and top. The eagle has such a
 * Form for its body alone, and its wings, heads and claws are separate solids pushed into it.
 * Slabs underneath carry the figures, and their heights are plain numbers that must be kept in
 * step by hand.
 */
const LIMESTONE = ramp("473d38 7d6d5c ad9b7e d4c29d efe0bd");
const GREYSTONE = ramp("35313a 5d5855 8f8574 bcae90 e2d4b2");
const stoneSkin = carvedStone(LIMESTONE);
/**
 * For the guard, and for the eagle's beaks and claws, which this sets apart from its paler body.
 */
const greySkin = carvedStone(GREYSTONE);

/**
 * Stands upright on the middle axis from y0 to y1. Stacked slabs overlap by 0.01, as 0.16 and 0.15
 * do under the guard, so no gap shows between them.
 */
const slab = (width: number, depth: number, y0: number, y1: number, taper = 1): Solid =>
  board([0, y0, 0], [0, y1, 0], width, depth, rock(-0.25, LIMESTONE), {
    up: [0, 0, 1],
    bevel: 0.03,
    taper,
  });

/** The head of a king as they sit on the mountain: tall cap, curled beard, eyes on the sunrise. */
const king: Form = (() => {
  // Holds the cap's cone, its brim, a flap given for one side and doubled by `twice`, and the hair
  // behind the neck. The origin of the whole Form lies in the middle of the face.
  const cap = melt(
    0.03,
    limb([0, 0.2, -0.02], [0, 0.56, -0.05], 0.19, 0.06),
    limb([-0.15, 0.13, -0.02], [0.15, 0.13, -0.02], 0.1),
    twice(limb([0.185, 0.1, -0.03], [0.2, -0.26, -0.02], 0.062, 0.05)),
    limb([0, 0.1, -0.12], [0, -0.25, -0.12], 0.14),
  );
  const face = melt(
    0.025,
    egg([0, 0, 0.02], [0.175, 0.23, 0.2]),
    limb([0, 0.07, 0.2], [0, -0.045, 0.265], 0.024, 0.036),
    twice(limb([0.025, 0.085, 0.21], [0.115, 0.07, 0.165], 0.026)),
    twice(egg([0.07, 0.028, 0.185], [0.036, 0.022, 0.028])),
    limb([-0.045, -0.1, 0.205], [0.045, -0.1, 0.205], 0.018),
  );
  // Two crossed waves cut to a depth of 0.012; the cosine inside the second bends the rows, which
  // makes curls and not a grid.
  const beard = cut(
    melt(0.03, egg([0, -0.2, 0.08], [0.145, 0.17, 0.13]), limb([0, -0.2, 0.12], [0, -0.36, 0.11], 0.09, 0.05)),
    0.012,
    (x, y) => Math.sin(x * 75) * Math.sin(y * 70 + Math.cos(x * 75) * 0.8),
  );
  // Two grooves, each 0.016 high, around y 0.235 and 0.155. They are cut before the parts are
  // joined, so they mark the cap and not the brow.
  const banded = cut(cap, 0.016, (_x, y) => (Math.abs(y - 0.235) < 0.008 || Math.abs(y - 0.155) < 0.008 ? 1 : 0));
  const shoulders = melt(
    0.05,
    egg([0, -0.5, -0.03], [0.34, 0.15, 0.19]),
    limb([0, -0.2, -0.03], [0, -0.5, -0.03], 0.13),
  );
  return melt(0.012, face, beard, banded, shoulders);
})();

/**
 * The head is lifted by 1.4 and carved from -0.6, so it begins at 0.8, hidden in the top slab that
 * ends at 0.82. The star at z 0.215 lies just proud of the block, whose front is at 0.21.
 */
const bust = (): Solid[] => [
  slab(0.66, 0.56, 0, 0.13),
  board([0, 0.12, 0], [0, 0.72, 0], 0.5, 0.42, masonry(0.3, 0.6, LIMESTONE), { up: [0, 0, 1], bevel: 0.03 }),
  slab(0.64, 0.54, 0.71, 0.82),
  place(plate(starOutline(0.13), 0.03, 0.02, glaze(TURQUOISE)), { at: [0, 0.42, 0.215] }),
  place(carved(king, { foot: -0.6, top: 0.618, reach: 0.42, rows: 26, columns: 22 }, stoneSkin), {
    at: [0, 1.4, 0],
  }),
];

/** A grave guard of the steppe: he holds his cup with both hands and waits. */
const guard: Form = (() => {
  const cloth = melt(
    0.06,
    block([0, 0.45, 0], [0.25, 0.47, 0.16], 0.12),
    egg([0, 0.98, 0], [0.3, 0.2, 0.19]),
    limb([0, 1.08, 0], [0, 1.22, 0.01], 0.1),
  );
  // the coat's opening, its hem, and the folds below the belt
  const coat = cut(cloth, 0.016, (x, y) =>
    y > 0.53 ? 0 : Math.abs(x) < 0.009 || Math.abs(y - 0.13) < 0.01 ? 1 : Math.max(0, Math.cos(x * 62) - 0.55) * 1.2,
  );
  // One arm, shoulder to elbow to hand, then doubled. The hands end at x 0.06 on either side,
  // close about the cup at x 0.
  const arms = twice(
    melt(0.03, limb([0.29, 0.98, 0.03], [0.28, 0.72, 0.1], 0.068), limb([0.28, 0.72, 0.1], [0.06, 0.76, 0.2], 0.058)),
  );
  const cup = limb([0, 0.72, 0.22], [0, 0.84, 0.225], 0.034, 0.058);
  // Reaches from 0.525 to 0.595 and so covers the height of 0.53, where the cuts in the coat stop
  // short.
  const belt = block([0, 0.56, 0], [0.265, 0.035, 0.175], 0.03);
  // Not doubled: it hangs on one side only.
  const sabre = limb([0.2, 0.56, 0.15], [0.27, 0.14, 0.12], 0.022);
  const lapel = limb([-0.02, 1.08, 0.165], [0.1, 0.58, 0.165], 0.014);
  const head = melt(
    0.022,
    egg([0, 1.36, 0.02], [0.135, 0.165, 0.14]),
    limb([0, 1.41, 0.145], [0, 1.335, 0.18], 0.017, 0.025),
    twice(limb([0.018, 1.425, 0.15], [0.085, 1.41, 0.12], 0.02)),
    twice(egg([0.052, 1.382, 0.135], [0.026, 0.014, 0.02])),
    twice(limb([0.008, 1.305, 0.16], [0.085, 1.275, 0.125], 0.018, 0.009)),
    limb([0, 1.28, 0.09], [0, 1.2, 0.12], 0.06, 0.022),
  );
  const helmet = melt(
    0.015,
    limb([0, 1.46, 0], [0, 1.7, -0.01], 0.145, 0.018),
    block([0, 1.465, 0.005], [0.165, 0.026, 0.165], 0.025),
  );
  // The parts are joined with a much smaller melt than the 0.06 of the cloth, so cup, belt and
  // sabre keep their edges.
  return melt(0.012, coat, arms, cup, belt, sabre, lapel, head, helmet);
})();

const stoneGuard = (): Solid[] => [
  slab(0.78, 0.62, 0, 0.16),
  slab(0.66, 0.5, 0.15, 0.25, 0.97),
  place(carved(guard, { foot: 0.0, top: 1.715, reach: 0.42, rows: 30, columns: 22 }, greySkin), { at: [0, 0.24, 0] }),
];

/** Two heads for two worlds: the eagle of the Seljuk sultans, wings open above a gate that nobody remembers. */
function eagle(): Solid[] {
  // The two eggs end exactly at 1.54 and 0.52, the top and foot given to `carved` below. Change
  // them together, or the body is cut short.
  const body: Form = cut(
    melt(0.05, egg([0, 1.12, 0.02], [0.27, 0.42, 0.25]), egg([0, 0.82, 0.0], [0.2, 0.3, 0.19])),
    0.02,
    (x, y) => Math.sin(y * 34 + Math.abs(Math.sin(x * 17)) * 2.6) * 1.4 - 0.4,
  );
  // Points up without a roll, so callers turn it by about pi to let it hang. The depth comes from
  // `z`; the third number of `at` is not read.
  const feather = (at: Vec3, roll: number, length: number, width: number, z = 0): Solid =>
    place(
      blade(
        cuts(
          `0 0 ${width * 0.6}, ${length * 0.5} 0 ${width}, ${length * 0.85} 0 ${width * 0.85}, ${length} 0 ${width * 0.2}`,
        ),
        {
          thick: 0.055,
          flat: rock(-0.4, LIMESTONE),
          edge: rock(-0.4, LIMESTONE),
        },
      ),
      { at: [at[0], at[1], z], roll },
    );
  // Long feathers shrink from 1 to 0.575 and turn further outward towards the tip. Every second
  // one lies 0.035 further forward, so neighbours overlap without sharing a plane.
  const wing = (side: 1 | -1): Solid[] => [
    // the arm of the wing, then long feathers that hang from it, then short ones over their roots
    pole(
      line(
        `${side * 0.16} 1.3 0 1, ${side * 0.55} 1.66 -0.04 1.1, ${side * 0.98} 1.82 -0.06 0.8, ${side * 1.2} 1.74 -0.05 0.25`,
      ),
      0.1,
      7,
      stoneSkin,
    ),
    ...[0, 1, 2, 3, 4, 5].map((i) =>
      feather(
        [side * (0.32 + i * 0.165), 1.5 + Math.sin(i * 0.55) * 0.24, 0],
        side * (Math.PI + 0.16 - i * 0.13) * -1,
        1.0 - i * 0.085,
        0.098,
        -0.06 + (i % 2) * 0.035,
      ),
    ),
    ...[0, 1, 2, 3].map((i) =>
      feather(
        [side * (0.36 + i * 0.2), 1.58 + Math.sin(i * 0.7) * 0.2, 0],
        side * (Math.PI - i * 0.1) * -1,
        0.42,
        0.1,
        0.05,
      ),
    ),
  ];
  // The necks start only 0.05 from the middle, so they grow out of one root, and part to 0.25.
  // Each head has one eye, on the front.
  const head = (side: 1 | -1): Solid[] => [
    pole(
      line(
        `${side * 0.05} 1.32 0.05 1.3, ${side * 0.13} 1.62 0.08 0.95, ${side * 0.2} 1.84 0.09 0.85, ${side * 0.25} 1.9 0.09 0.6`,
      ),
      0.125,
      8,
      stoneSkin,
    ),
    ball([side * 0.24, 1.88, 0.09], 0.12, stoneSkin, [1.15, 0.95, 0.9]),
    pole(
      line(`${side * 0.3} 1.9 0.09 1, ${side * 0.42} 1.88 0.09 0.8, ${side * 0.46} 1.8 0.09 0.15`),
      0.062,
      6,
      greySkin,
    ),
    ball([side * 0.27, 1.915, 0.185], 0.026, glaze(TURQUOISE)),
    pole(line(`${side * 0.2} 1.96 0.08 1, ${side * 0.12} 2.06 0.06 0.2`), 0.04, 5, stoneSkin),
  ];
  // Three toes that spread as they go: the outer ones lie 0.028, then 0.07, then 0.091 from the
  // middle toe. Their tips drop to 0.33, below the slab's top at 0.36, so they grip the stone.
  const claw = (side: 1 | -1): Solid[] =>
    [-0.07, 0, 0.07].map((x) =>
      pole(
        line(
          `${side * 0.17 + x * 0.4} 0.5 0.06 1.2, ${side * 0.17 + x} 0.42 0.2 1, ${side * 0.17 + x * 1.3} 0.33 0.3 0.3`,
        ),
        0.05,
        5,
        greySkin,
      ),
    );
  return [
    slab(1.5, 1.62, 0, 0.2),
    slab(1.2, 1.2, 0.19, 0.36, 0.96),
    place(plate(starOutline(0.15), 0.03, 0.02, glaze(TURQUOISE)), { at: [0, 0.275, 0.6], scale: [1, 0.5, 1] }),
    carved(body, { foot: 0.52, top: 1.54, reach: 0.36, rows: 14, columns: 12 }, stoneSkin),
    ...[-0.32, 0, 0.32].map((roll) => feather([0, 0.78, 0], Math.PI + roll, 0.46, 0.11, -0.06)),
    ...([1, -1] as const).flatMap((side) => [...wing(side), ...head(side), ...claw(side)]),
    pole(line("0.17 0.78 0.03 1.3, 0.17 0.48 0.06 0.8"), 0.085, 6, stoneSkin),
    pole(line("-0.17 0.78 0.03 1.3, -0.17 0.48 0.06 0.8"), 0.085, 6, stoneSkin),
  ];
}

export const STATUES: readonly Model[] = [
  { path: "polyhaven/bust", texels: 512, build: () => ({ solids: bust() }) },
  { path: "polyhaven/statue", texels: 512, build: () => ({ solids: stoneGuard() }) },
  {
    path: "fantasy-props/statue",
    texels: 512,
    // The turn comes before the fitting, because the sizes are meant for the turned statue: the
    // wings, about 2.4 across on x, then lie along z, where the largest size, 2.641, belongs.
    build: () => ({
      solids: fitted(
        eagle().map((piece) => place(piece, { turn: Math.PI / 2 })),
        [1.635, 2.018, 2.641],
      ),
    }),
  },
];
