/** An imp of the hearth: soot, long fingers, and a head that burns. */

import { onHead } from "../../bodies/anatomy";
import { carrySkirt, skirt } from "../../bodies/drape";
import type { Figure } from "../../kit/file/figure";
import { cloth, DYES, dye, hide, type Paint } from "../../kit/paint/dyes";
import { noise } from "../../kit/paint/solid-noise";
import { rigid } from "../../kit/rig/weights";
import type { Part } from "../../kit/sculpt/sculpture";
import { egg, melt, rope } from "../../kit/sculpt/shapes";
import { clamp } from "../../kit/vector";
import { being, beingSkeleton, brawny, clawed, limbsOf, ragged } from "../beings";
import { EMBER, horny, ogreHead } from "../heads";

/**
 * Builds a thin, long-armed creature whose fire shows in three places: cracks in the skin, the
 * claws, and flames on the head. The skin paint decides from position alone where the cracks open,
 * so the same paint works on limbs, trunk, head and hands. Spikes and flames are made by running
 * short lists through rope and melting the results into single shapes. Flame paint changes with
 * height above the head joint, which ties it to the skeleton.
 */
export function hearthImp(): Figure {
  const skeleton = beingSkeleton({
    shoulders: 0.168,
    trunk: 0.38,
    arm: 0.62,
    legs: 0.86,
    stride: 1.15,
    stoop: [0, -0.1, 0.12],
  });
  const body = brawny(skeleton, { chest: 0.92, belly: 0.94, upperArm: 0.72, forearm: 1.05, thigh: 0.82, shin: 0.9 });
  const neck = skeleton.sculptedJoint("upperarm_l")[1];
  const ash = dye("#2b1418", "#6b3434", "#b8674c");
  const skin = hide(ash, {
    // Embers shine through cracks that open towards the hands and the heart.
    over: (x, y, z) => {
      // Is 1 at a point in the chest, 0.12 below the shoulders, and falls to 0 about 0.23 away
      // from it.
      const heart = 1 - Math.hypot(x, y - neck + 0.12, z - 0.1) * 4.4;
      // The second term grows outward along the arms: at |x| = 0.5 it is 0.35. The larger of the
      // two wins, so the chest and hands do not add up.
      const reach = Math.max(heart, (Math.abs(x) - 0.34) * 2.2);
      // Noise near zero traces thin winding lines, and the limit sets their width: 0.055 at the
      // heart, about 0.028 at |x| = 0.5. Where reach is -0.15 or less the limit is 0, which no
      // absolute value is below, so the skin stays whole.
      return Math.abs(noise(x * 16, y * 16, z * 16)) < 0.055 * clamp(reach + 0.15) ? EMBER : null;
    },
  });
  const spine = melt(
    0.006,
    ...[0, 1, 2, 3, 4].map((i) => {
      // Five spikes go down the back in steps of 0.082, the last at neck - 0.308. Each starts
      // 0.012 further forward than the one above and its tip rises a little less.
      const y = neck + 0.02 - i * 0.082;
      const z = -0.1 + 0.012 * i;
      return rope(
        [
          [0, y, z],
          [0, y + 0.03, z - 0.05],
          [0, y + 0.075 - 0.006 * i, z - 0.085],
        ],
        [0.024, 0.017, 0.003],
      );
    }),
  );
  const parts: Part[] = [
    ...limbsOf(skeleton, body, skin, horny(DYES.copper), 1.15),
    {
      shape: melt(0.03, egg([0, neck - 0.03, -0.05], [0.1, 0.09, 0.08])),
      paint: skin,
      carry: body.carry.trunk,
      melt: 0.05,
    },
    { shape: spine, paint: horny(dye("#4a1a10", "#c2561f", "#ffb55c")), carry: body.carry.trunk, melt: 0.004 },
    {
      shape: ragged(
        skirt({
          top: skeleton.sculptedJoint("spine_01")[1] - 0.05,
          hem: 0.4,
          waist: 0.128,
          flare: 0.18,
          oval: 0.86,
          folds: 6,
          depth: 0.012,
        }),
        0.4,
        0.09,
      ),
      paint: cloth(DYES.walnut),
      carry: carrySkirt(skeleton, body, 0.7, 0.1),
    },
  ];
  const put = onHead(skeleton, 1.34);
  const head = rigid(skeleton, "Head");
  // Each row holds a root, a height and a radius. Odd and even rows bend opposite ways, so
  // neighbouring flames do not run parallel. The first row bends to x = -0.012 halfway, returns to
  // 0.01 at its tip, and ends at y = 0.35, swept back by 0.1.
  const flames = melt(
    0.014,
    ...(
      [
        [0, 0.2, 0.04, 0.15, 0.034],
        [0.05, 0.19, 0, 0.12, 0.03],
        [-0.045, 0.19, 0.01, 0.135, 0.03],
        [0.028, 0.2, -0.05, 0.13, 0.032],
        [-0.03, 0.2, -0.055, 0.16, 0.032],
        [0, 0.16, -0.09, 0.11, 0.034],
      ] as const
    ).map(([x, y, z, high, r], i) =>
      rope(
        [
          [x, y - 0.02, z],
          [x * 1.5 + 0.012 * (i % 2 ? 1 : -1), y + high * 0.45, z - 0.035],
          [x * 1.2 - 0.01 * (i % 2 ? 1 : -1), y + high, z - 0.1],
        ],
        [r, r * 0.85, 0.003],
      ),
    ),
  );
  const [, hy] = skeleton.sculptedJoint("Head");
  const fire: Paint = {
    dye: dye("#b3260a", "#ff8a1f", "#ffe27a"),
    rough: 0.6,
    metal: 0,
    glow: 0.95,
    brush: 0.6,
    // This height is in figure units, so at the head scale of 1.34 it means about 0.27 in the
    // units of the flame list. The tall flames turn a deeper, dimmer red near their tips; the
    // lowest, which ends at 0.27, hardly changes.
    over: (_x, y) =>
      y > hy + 0.36 ? { dye: dye("#8c1a08", "#d8420f", "#ff8b2a"), rough: 0.6, metal: 0, glow: 0.8 } : null,
  };
  return being("hearth_imp", skeleton, [
    { name: "body", parts, grain: 0.0078, triangles: 4400 },
    {
      name: "head",
      grain: 0.0058,
      triangles: 2300,
      sharpness: 1.4,
      parts: [
        ...ogreHead(skeleton, 1.34, { skin, eye: EMBER, jaw: 1.1, tusks: 0.5, ears: 1.9, nose: 1.4 }),
        { shape: put(flames), paint: fire, carry: head, melt: 0.01 },
      ],
    },
    ...clawed(skeleton, body, skin, EMBER, 1.35),
  ]);
}
