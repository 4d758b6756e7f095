/** Rug, saddle and bridle, and what festive and armoured horses wear besides. */

import { cloth, DYES, hide, metal, type Paint } from "../../kit/paint/dyes";
import { kilim, seljukStar } from "../../kit/paint/ornaments";
import type { Skeleton } from "../../kit/rig/skeleton";
import { along, type Carry, rigid } from "../../kit/rig/weights";
import type { Part } from "../../kit/sculpt/sculpture";
import { ball, block, cut, egg, limb, placed, ring, rope, type Shape, thicker, within } from "../../kit/sculpt/shapes";
import { euler, mirrorX, type Vec3 } from "../../kit/vector";
import type { Coat } from "./horse-coats";

/** The straps lie on the trunk, so they are made from it. */
export function tack(coat: Coat, skeleton: Skeleton, trunk: Shape): Part[] {
  const parts: Part[] = [];
  const strapOn = (shape: Shape, paint: Paint, carry: Carry, soft?: number): void => {
    parts.push({ shape, paint, carry, ...(soft === undefined ? {} : { melt: soft }) });
  };
  const stiff = (bone: string): Carry => rigid(skeleton, bone);
  const headCarry = stiff("head");
  const neckCarry = along(skeleton, ["pelvis", "back", "chest", "neck_1", "neck_2", "head"], 0.13);
  const tailCarry = along(skeleton, ["pelvis", "tail_1", "tail_2", "tail_3", "tail_4"], 0.08);
  const leather = hide(coat.leather, { rough: 0.5 });
  const trim = metal(coat.trim);

  const backCarry = along(skeleton, ["pelvis", "back", "chest"], 0.13);
  const seatCarry = stiff("back");
  strapOn(
    within(
      thicker(trunk, 0.026),
      {
        distance: (_x, y, z) => Math.max(hemAt(z) - y, Math.abs(z - 0.2) - 0.37),
        box: { min: [-0.5, 0.9, -0.18], max: [0.5, 1.6, 0.58] },
      },
      0.012,
    ),
    cloth(coat.rug, { over: rugPattern(coat) }),
    backCarry,
  );
  for (let i = 0; i < 12; i++)
    for (const side of [1, -1]) {
      const z = -0.13 + i * 0.06;
      strapOn(
        limb([0.31 * side, hemAt(z) + 0.01, z], [0.318 * side, hemAt(z) - 0.055, z], 0.013, 0.019),
        cloth(coat.rugLine),
        backCarry,
        0.004,
      );
    }
  // The seat dips between a high cantle and a horned pommel, so that it is a saddle from afar.
  strapOn(within(thicker(trunk, 0.05), egg([0, 1.44, 0.28], [0.5, 0.235, 0.27]), 0.02), leather, seatCarry);
  strapOn(egg([0, 1.43, 0.29], [0.19, 0.093, 0.26]), leather, seatCarry, 0.03);
  strapOn(
    placed(egg([0, 0, 0], [0.185, 0.15, 0.042]), { turn: euler(-16, 0, 0), at: [0, 1.475, 0.025] }),
    leather,
    seatCarry,
    0.035,
  );
  strapOn(
    rope(
      [
        [-0.13, 1.44, 0.525],
        [-0.07, 1.54, 0.55],
        [0, 1.575, 0.56],
        [0.07, 1.54, 0.55],
        [0.13, 1.44, 0.525],
      ],
      [0.036, 0.042, 0.046, 0.042, 0.036],
    ),
    leather,
    seatCarry,
    0.03,
  );
  strapOn(
    rope(
      [
        [-0.18, 1.49, 0.015],
        [-0.115, 1.59, -0.015],
        [0, 1.622, -0.028],
        [0.115, 1.59, -0.015],
        [0.18, 1.49, 0.015],
      ],
      Array(5).fill(0.017),
    ),
    trim,
    seatCarry,
    0.004,
  );
  strapOn(ball([0, 1.642, 0.58], 0.038), trim, seatCarry, 0.01);
  for (const side of [1, -1]) {
    strapOn(limb([0.315 * side, 1.22, 0.36], [0.345 * side, 0.87, 0.4], 0.015), leather, seatCarry);
    strapOn(
      cut(
        block([0.346 * side, 0.8, 0.4], [0.026, 0.068, 0.066], 0.015),
        block([0.346 * side, 0.808, 0.4], [0.05, 0.04, 0.042], 0.012),
      ),
      trim,
      seatCarry,
    );
    strapOn(star([0.338 * side, 1.265, 0.2]), trim, seatCarry, 0.003);
  }
  strapOn(
    within(
      thicker(trunk, 0.036),
      { distance: (_x, _y, z) => Math.abs(z - 0.28) - 0.035, box: { min: [-0.5, 0.7, 0.24], max: [0.5, 1.2, 0.32] } },
      0.008,
    ),
    leather,
    backCarry,
  );

  // A breast strap with a medallion and tassels.
  const strap: readonly Vec3[] = [
    [0.295, 1.25, 0.5],
    [0.292, 1.17, 0.72],
    [0.225, 1.11, 0.905],
    [0.09, 1.07, 0.975],
    [0, 1.055, 0.985],
  ];
  strapOn(
    rope([...strap, ...strap.slice(0, -1).reverse().map(mirrorX)], Array(9).fill(0.023)),
    leather,
    along(skeleton, ["back", "chest"], 0.12),
    0.004,
  );
  const breastCarry = stiff("chest");
  strapOn(egg([0, 1.05, 0.998], [0.058, 0.058, 0.024]), trim, breastCarry, 0.003);
  strapOn(limb([0, 1.0, 1.005], [0, 0.85, 1.005], 0.024, 0.042), cloth(coat.rug), breastCarry);
  for (const side of [1, -1])
    strapOn(
      limb([0.16 * side, 1.06, 0.965], [0.165 * side, 0.955, 0.97], 0.015, 0.028),
      cloth(coat.rugLine),
      breastCarry,
    );

  // A bridle with a browband, a bead at the bit, and reins to the horn.
  strapOn(
    placed(ring([0, 0, 0], 0.103, 0.0145, 1.04), { turn: euler(-41, 0, 0), at: [0, 1.765, 1.383] }),
    leather,
    headCarry,
  );
  strapOn(
    placed(ring([0, 0, 0], 0.129, 0.0145, 1.0), { turn: euler(18, 0, 0), at: [0, 1.955, 1.165] }),
    leather,
    headCarry,
  );
  for (const side of [1, -1]) {
    strapOn(
      rope(
        [
          [0.127 * side, 1.95, 1.17],
          [0.134 * side, 1.84, 1.25],
          [0.102 * side, 1.765, 1.385],
        ],
        [0.0145, 0.0145, 0.0145],
      ),
      leather,
      headCarry,
    );
    strapOn(ball([0.104 * side, 1.76, 1.39], 0.025), trim, headCarry);
    strapOn(limb([0.132 * side, 1.965, 1.155], [0.15 * side, 1.865, 1.16], 0.014, 0.027), cloth(coat.rug), headCarry);
    strapOn(
      rope(
        [
          [0.106 * side, 1.755, 1.385],
          [0.18 * side, 1.6, 1.24],
          [0.215 * side, 1.53, 0.98],
          [0.15 * side, 1.57, 0.74],
          [0.03 * side, 1.62, 0.59],
        ],
        Array(5).fill(0.0125),
      ),
      leather,
      along(skeleton, ["back", "chest", "neck_1", "neck_2", "head"], 0.14),
    );
  }

  if (coat.dress === "festive") {
    for (const [i, y, z] of [
      [0, 1.73, 1.055],
      [1, 1.56, 0.98],
      [2, 1.42, 0.92],
      [3, 1.29, 0.83],
    ] as const)
      strapOn(ball([-(0.185 + 0.012 * i), y, z], 0.03), i % 2 ? trim : cloth(coat.rugFigure), neckCarry);
    for (const y of [1.16, 1.06]) strapOn(ring([0, y, -0.965], 0.112, 0.022, 0.9), cloth(coat.rug), tailCarry);
    for (const side of [1, -1])
      strapOn(
        limb([0.07 * side, 1.08, -1.05], [0.1 * side, 0.84, -1.11], 0.018, 0.034),
        cloth(coat.rugFigure),
        tailCarry,
        0.006,
      );
    for (let i = 0; i < 5; i++) strapOn(ball([0, 1.972 - i * 0.044, 1.338 + i * 0.0385], 0.022), trim, headCarry);
  }
  if (coat.dress === "armoured") {
    const plate = metal(coat.trim, { rough: 0.5 });
    const iron = metal(DYES.iron, { rough: 0.45 });
    strapOn(
      placed(egg([0, 0, 0], [0.082, 0.03, 0.215]), { turn: euler(43, 0, 0), at: [0, 1.862, 1.41] }),
      iron,
      headCarry,
    );
    strapOn(
      placed(ring([0, 0, 0], 0.05, 0.012, 1.9), { turn: euler(43, 0, 0), at: [0, 1.886, 1.436] }),
      plate,
      headCarry,
      0.004,
    );
    strapOn(
      rope(
        [
          [0, 1.95, 1.4],
          [0, 2.02, 1.5],
          [0, 2.11, 1.55],
        ],
        [0.034, 0.022, 0.004],
      ),
      plate,
      headCarry,
      0.01,
    );
    // Scales lie over the neck on both sides and over the breast.
    for (let i = 0; i < 5; i++)
      for (const side of [1, -1]) {
        const [y, z, wide] = [1.74 - i * 0.098, 1.085 - i * 0.058, 0.15 + i * 0.019];
        strapOn(
          placed(egg([0, 0, 0], [0.022, 0.062, 0.085]), { turn: euler(-34, 0, 7 * side), at: [wide * side, y, z] }),
          i % 2 ? plate : iron,
          neckCarry,
          0.003,
        );
      }
    for (const side of [1, -1])
      strapOn(
        rope(
          [
            [0.19 * side, 1.2, 0.955],
            [0.21 * side, 1.23, 1.05],
            [0.19 * side, 1.3, 1.12],
          ],
          [0.045, 0.026, 0.004],
        ),
        plate,
        breastCarry,
        0.012,
      );
  }
  return parts;
}

/** An eight-pointed star of metal on the saddle's flap. */
const star = ([x, y, z]: Vec3): Shape => ({
  distance: (px, py, pz) => Math.max(seljukStar(pz - z, py - y, 0.062), Math.abs(px - x) - 0.014),
  box: { min: [x - 0.014, y - 0.066, z - 0.066], max: [x + 0.014, y + 0.066, z + 0.066] },
});

/** The rug's lower edge, a little wavy from front to back. */
const hemAt = (z: number): number => 0.96 + 0.03 * Math.cos((z - 0.2) * 9);

/** Stepped diamonds along the lower hem, a star field above, plain under the saddle. */
function rugPattern(coat: Coat): NonNullable<Paint["over"]> {
  const ground = cloth(coat.rug),
    line = cloth(coat.rugLine),
    figure = cloth(coat.rugFigure),
    heart = cloth(DYES.bone);
  return (_x, y, z) => {
    const up = y - hemAt(z);
    if (up < 0.13) return kilim({ ground, line, figure, heart }, z, Math.max(0, up), 0.13);
    const edge = 0.37 - Math.abs(z - 0.2);
    if (edge < 0.03) return line;
    if (edge < 0.055) return ground;
    if (edge < 0.07) return figure;
    return null;
  };
}
