/** The hag of the salt road: bent double under a sack that moves. */

import { onHead } from "../../bodies/anatomy";
import { carryShoulders, carrySkirt, skirt } from "../../bodies/drape";
import { boot, sash, sleeve, wraps } from "../../bodies/garments";
import { SIDES } from "../../bodies/human";
import type { Figure } from "../../kit/file/figure";
import { cloth, DYES, dye, hide } from "../../kit/paint/dyes";
import { seljukStar } from "../../kit/paint/ornaments";
import { rigid } from "../../kit/rig/weights";
import { creased } from "../../kit/sculpt/creases";
import type { Part } from "../../kit/sculpt/sculpture";
import { ball, egg, melt, rope, thicker, within } from "../../kit/sculpt/shapes";
import { being, beingSkeleton, brawny, clawed, ragged } from "../beings";
import { EMBER, horny, ogreHead } from "../heads";

/**
 * Builds a stooped figure whose load is part of the body piece, not a separate object. One height
 * taken at the shoulder joint places the sack, its tied end and the shoulder cloth, so these stay
 * together if the proportions change. Gown, skin and head scale are each shared by several parts.
 * The body and head are assembled from shapes with a paint and a carry, and being joins them with
 * the clawed hands.
 */
export function sackHag(): Figure {
  const skeleton = beingSkeleton({
    shoulders: 0.168,
    trunk: 0.4,
    arm: 0.54,
    legs: 0.78,
    stride: 1.1,
    stoop: [0, -0.13, 0.17],
  });
  const body = brawny(skeleton, { chest: 0.94, belly: 1.05, upperArm: 0.66, forearm: 0.8, thigh: 0.8, shin: 0.8 });
  const waist = skeleton.sculptedJoint("spine_01")[1] + 0.01;
  // Taken from the upper arm joint, so it is the height of the shoulders. The sack and the
  // shoulder cloth are placed from it.
  const neck = skeleton.sculptedJoint("upperarm_l")[1];
  const hips = carrySkirt(skeleton, body, waist, 0.2);
  const skin = hide(dye("#3d4228", "#8f9455", "#d2cf8e"));
  const gown = cloth(DYES.wine, {
    // Stripes are counted round the body in steps of 0.04, and one in three is indigo. The count
    // runs from -16 to 15, so adding 99 keeps the remainder positive, and as a multiple of 3 it
    // does not shift the pattern. Straight ahead the count is 0, and 99 % 3 is 0, so an indigo
    // stripe starts there. Below 0.22 the hem is walnut all round.
    over: (x, y, z) =>
      y < 0.22
        ? cloth(DYES.walnut)
        : (Math.floor((Math.atan2(x, z) * 0.2) / 0.04) + 99) % 3 === 0
          ? cloth(DYES.indigo)
          : null,
  });
  // A large bulge with a smaller one lower and to the other side, melted together so that the load
  // looks uneven. Its top is at neck + 0.06 + 0.2, or neck + 0.26, which is where the ball of the
  // tied end is centred.
  const sack = creased(
    melt(0.05, egg([0.02, neck + 0.06, -0.2], [0.19, 0.2, 0.16]), egg([-0.06, neck - 0.06, -0.19], [0.13, 0.13, 0.13])),
    { depth: 0.012, across: 0.16 },
  );
  // The sack and its tied end are both rigid on spine_02, so they cannot drift apart in a pose.
  // The hem of 0.1 is written twice, in skirt and again in ragged, and both must change together.
  const parts: Part[] = [
    { shape: creased(thicker(body.trunk, 0.012)), paint: gown, carry: body.carry.trunk },
    ...SIDES.flatMap((side): Part[] => [
      wraps(body, side, cloth(DYES.wool), 0.06, 0.3),
      ...boot(skeleton, body, side, hide(DYES.walnut), 0.12, 2.2),
      { shape: body.arm[side], paint: skin, carry: body.carry.arm[side] },
      sleeve(skeleton, body, side, gown, 1.3, 0.02),
    ]),
    {
      shape: ragged(
        skirt({
          top: waist + 0.02,
          hem: 0.1,
          waist: 0.148,
          flare: 0.28,
          oval: 0.92,
          folds: 9,
          depth: 0.02,
          filled: true,
        }),
        0.1,
        0.1,
        22,
      ),
      paint: gown,
      carry: hips,
    },
    ...sash(skeleton, body, hips, cloth(DYES.ochre), waist, 0.035, 0.2),
    {
      shape: creased(
        skirt({
          top: neck + 0.06,
          hem: neck - 0.15,
          waist: 0.08,
          flare: 0.22,
          oval: 0.8,
          folds: 6,
          depth: 0.012,
          filled: true,
        }),
      ),
      paint: cloth(DYES.indigo),
      carry: carryShoulders(skeleton),
    },
    {
      shape: sack,
      paint: cloth(dye("#4b3320", "#a37f50", "#dfc08a"), {
        // A round patch of radius 0.05. The z test limits it to the rear half of the sack, whose
        // main bulge is centred at z = -0.2.
        over: (x, y, z) => (Math.hypot(x - 0.1, y - neck - 0.04) < 0.05 && z < -0.2 ? cloth(DYES.madder) : null),
      }),
      carry: rigid(skeleton, "spine_02"),
    },
    {
      shape: melt(
        0.01,
        ball([0.02, neck + 0.26, -0.17], 0.03),
        rope(
          [
            [0.02, neck + 0.26, -0.17],
            [0.06, neck + 0.31, -0.16],
            [0.1, neck + 0.3, -0.13],
          ],
          [0.026, 0.034, 0.008],
        ),
      ),
      paint: cloth(dye("#4b3320", "#a37f50", "#dfc08a")),
      carry: rigid(skeleton, "spine_02"),
      melt: 0.02,
    },
  ];
  const put = onHead(skeleton, 1.2);
  const head = rigid(skeleton, "Head");
  const scarf = within(
    thicker(
      melt(0.03, egg([0, 0.115, -0.014], [0.1, 0.108, 0.112]), egg([0, 0.01, -0.01], [0.09, 0.07, 0.085])),
      0.012,
    ),
    {
      // The scarf's front edge lies at z = 0.05 up to a height of 0.12 and then moves forward by
      // half of the extra height: at y = 0.2 it reaches 0.09, over the brow. The 0.1 * |x| term
      // draws it back towards the sides, which leaves the face open.
      distance: (x, y, z) => Math.max(z - 0.05 - 0.5 * Math.max(0, y - 0.12) + 0.1 * Math.abs(x), -0.06 - y),
      box: { min: [-1, -0.07, -1], max: [1, 1, 0.16] },
    },
    0.01,
  );
  return being("sack_hag", skeleton, [
    { name: "body", parts, grain: 0.009, triangles: 5200 },
    {
      name: "head",
      grain: 0.0056,
      triangles: 2200,
      sharpness: 1.4,
      parts: [
        ...ogreHead(skeleton, 1.2, {
          skin,
          eye: { ...EMBER, dye: dye("#b8860b", "#ffd23e", "#fff3a6"), glow: 0.7 },
          jaw: 0.86,
          tusks: 0.3,
          ears: 0,
          nose: 1.9,
        }),
        {
          shape: put(
            rope(
              [
                [0, 0.075, 0.12],
                [0, 0.055, 0.16],
                [0, 0.024, 0.165],
              ],
              [0.02, 0.018, 0.005],
            ),
          ),
          paint: skin,
          carry: head,
          melt: 0.02,
        },
        {
          shape: creased(put(scarf), { depth: 0.004 }),
          paint: cloth(DYES.madder, {
            // Stars repeat every 0.05 in x and y, with 9 added so the remainder stays positive
            // left of the middle. Depth plays no part in the tiling, so on the sides of the head
            // the stars stretch from front to back.
            over: (x, y, z) =>
              seljukStar(((x + 9) % 0.05) - 0.025, ((y + 9) % 0.05) - 0.025, 0.011) < 0 && z < 0.2
                ? cloth(DYES.bone)
                : null,
          }),
          carry: head,
        },
      ],
    },
    ...clawed(skeleton, body, skin, horny(), 1.16),
  ]);
}
