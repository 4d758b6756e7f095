/** Gulyabani: a beard that sweeps the ground, feet turned the wrong way, and a laugh on the road at night. */

import { onHead, strands } from "../../bodies/anatomy";
import { carryShoulders, carrySkirt, skirt } from "../../bodies/drape";
import { fleece } from "../../bodies/garments";
import { SIDES } from "../../bodies/human";
import type { Figure } from "../../kit/file/figure";
import { cloth, DYES, dye, hide } from "../../kit/paint/dyes";
import { noise } from "../../kit/paint/solid-noise";
import { blended, rigid } from "../../kit/rig/weights";
import { creased } from "../../kit/sculpt/creases";
import type { Part } from "../../kit/sculpt/sculpture";
import { egg, melt, placed, rope, textured, turned } from "../../kit/sculpt/shapes";
import { euler } from "../../kit/vector";
import { being, beingSkeleton, brawny, clawed, paw, ragged } from "../beings";
import { EMBER, skullHead, TOOTH } from "../heads";

/**
 * Builds a stooped, fleshed corpse in a long torn robe, with a skull, a leaning hat and a beard
 * down its chest. Unlike a figure made of bones, it shows the fitted body's trunk, arms and legs
 * directly, in one blotched skin paint that the skull, feet and hands reuse. The robe and beard
 * span joints that move apart, so their weights fade from one set to another with height.
 */
export function roadGhoul(): Figure {
  const skeleton = beingSkeleton({ shoulders: 0.205, trunk: 0.46, arm: 0.56, legs: 0.94, stoop: [0, -0.08, 0.12] });
  const body = brawny(skeleton, { chest: 1.14, belly: 1.12, upperArm: 0.9, forearm: 1.1, thigh: 0.9, shin: 0.95 });
  const waist = skeleton.sculptedJoint("spine_01")[1] - 0.02;
  // Shoulder height from the left arm joint. It sets the robe's top and the fleece, and also where
  // the beard's weights begin to change.
  const neck = skeleton.sculptedJoint("upperarm_l")[1];
  const hips = carrySkirt(skeleton, body, waist, 0.2);
  // Where the noise passes 0.6 the skin turns reddish. Being a function of position, the blotches
  // run on from one body part into the next without a seam.
  const dead = hide(dye("#35322c", "#87805f", "#cfc394"), {
    over: (x, y, z) => (noise(x * 12, y * 12, z * 12) > 0.6 ? hide(dye("#4b2a2c", "#8a5148", "#bb8068")) : null),
  });
  // A lower factor than the skin's, 5 against 12, makes broader patches, and the added 4 reads
  // another stretch of the noise. The hat shares this paint.
  const rags = cloth(dye("#2a1d14", "#6b4d33", "#a88357"), {
    over: (x, y, z) => (noise(x * 5, y * 5 + 4, z * 5) > 0.45 ? cloth(DYES.pine) : null),
  });
  // The robe hangs from the shoulders but must follow the legs below. Its weights are those of the
  // hips up to the waist, half and half 0.1 above it, and those of the shoulders from 0.2 above
  // it; a hard switch would tear the cloth at the waist.
  const parts: Part[] = [
    { shape: body.trunk, paint: dead, carry: body.carry.trunk },
    ...SIDES.flatMap((side): Part[] => [
      { shape: body.leg[side], paint: dead, carry: body.carry.leg[side], melt: 0.04 },
      ...paw(skeleton, side, dead, TOOTH, 1.25),
      { shape: body.arm[side], paint: dead, carry: body.carry.arm[side], melt: 0.03 },
    ]),
    {
      shape: ragged(
        skirt({
          top: neck + 0.05,
          hem: 0.2,
          waist: 0.14,
          flare: 0.3,
          oval: 0.84,
          folds: 9,
          depth: 0.022,
          filled: true,
        }),
        0.2,
        0.22,
        19,
      ),
      paint: rags,
      carry: blended(hips, carryShoulders(skeleton), (_x, y) => Math.min(1, Math.max(0, (y - waist) * 5))),
    },
    {
      shape: textured(egg([0, neck + 0.01, -0.05], [0.2, 0.09, 0.13]), fleece, 0.01),
      paint: cloth(DYES.walnut),
      carry: carryShoulders(skeleton),
      melt: 0.02,
    },
  ];
  const put = onHead(skeleton, 1.2);
  const head = rigid(skeleton, "Head");
  // Four locks spread slightly, then draw together towards thin tips. Odd ones end at -0.47 and
  // even ones at -0.42, which keeps the lower edge uneven.
  const beard = melt(
    0.012,
    ...[-0.05, -0.018, 0.02, 0.052].map((x, i) =>
      rope(
        [
          [x, 0, 0.085],
          [x * 1.3, -0.1, 0.14],
          [x * 1.2, -0.28, 0.155],
          [x * 0.7, -0.42 - 0.05 * (i % 2), 0.14],
        ],
        [0.03, 0.034, 0.026, 0.004],
      ),
    ),
  );
  // Turned at the origin before it is moved, so it leans about the centre of its brim rather than
  // swinging around the head's origin.
  const hat = placed(
    turned(
      [0, 0, 0],
      [
        [0.105, 0],
        [0.088, 0.07],
        [0.056, 0.16],
        [0.02, 0.25],
        [0.004, 0.31],
      ],
      1.08,
      0.006,
    ),
    { turn: euler(-24, 0, -10), at: [0, 0.165, -0.012] },
  );
  // The beard's weights use figure heights, although its shape was drawn in head coordinates.
  // Below neck - 0.05 it follows the chest, and about 0.14 higher it follows the head fully, so a
  // turning head does not drag the long tips along.
  return being("road_ghoul", skeleton, [
    { name: "body", parts, grain: 0.009, triangles: 4600 },
    {
      name: "head",
      grain: 0.006,
      triangles: 2500,
      sharpness: 1.3,
      parts: [
        ...skullHead(skeleton, 1.2, dead, EMBER),
        {
          shape: put(beard),
          paint: strands(dye("#5b5240", "#b7a981", "#f1e6c2"), 150),
          carry: blended(rigid(skeleton, "spine_02"), head, (_x, y) => Math.min(1, Math.max(0, (y - neck + 0.05) * 7))),
        },
        { shape: creased(put(hat)), paint: rags, carry: head },
      ],
    },
    ...clawed(skeleton, body, dead, TOOTH, 1.3),
  ]);
}
