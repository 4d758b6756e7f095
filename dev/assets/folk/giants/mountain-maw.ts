/** The mountain's maw: a belly, a mouth and a white mane; the head sits where others have a chest. */

import { onHead } from "../../bodies/anatomy";
import { SIDES } from "../../bodies/human";
import type { Figure } from "../../kit/file/figure";
import { cloth, dye, hide } from "../../kit/paint/dyes";
import { rigid } from "../../kit/rig/weights";
import type { Part } from "../../kit/sculpt/sculpture";
import { ball, egg, layer, melt, rope, type Shape, textured, within } from "../../kit/sculpt/shapes";
import { being, beingSkeleton, both, brawny, clawed, paw, shaggy } from "../beings";
import { EMBER, GUMS, horny, TOOTH } from "../heads";

/**
 * Assembles the mountain_maw figure from shapes, paints and bone weights. The skeleton is made
 * first because the thick limbs, the shoulder height, the weights and the place of the head are
 * all read from it. Furry body and head are separate pieces, each with its own grain and triangle
 * budget, and shared helpers add the paws and the clawed hands.
 */
export function mountainMaw(): Figure {
  const skeleton = beingSkeleton({
    shoulders: 0.3,
    trunk: 0.5,
    arm: 0.6,
    legs: 0.68,
    stride: 1.5,
    stoop: [0, -0.15, 0.13],
  });
  const body = brawny(skeleton, { chest: 1.62, belly: 1.85, upperArm: 1.55, forearm: 1.75, thigh: 1.35, shin: 1.5 });
  // Height of the upper arm joint, not of a neck bone; the mane on the shoulders hangs from it.
  const neck = skeleton.sculptedJoint("upperarm_l")[1];
  const fur = cloth(dye("#6d5844", "#c9b08a", "#fbeccb"), { rough: 0.95 });
  const skin = hide(dye("#3f2a30", "#8f6a60", "#d3a68a"));
  const coat = (shape: Shape): Shape => textured(shape, shaggy(0.011), 0.02);
  // The belly shows skin in front (z over 0.05) inside an oval round y 0.76: 0.15 to each side and
  // 0.15 / 0.9 = 0.167 up and down, so from about 0.593 to 0.927. These heights are fixed and
  // don't follow the skeleton. Null leaves the fur.
  const parts: Part[] = [
    {
      shape: coat(body.trunk),
      paint: { ...fur, over: (x, y, z) => (Math.hypot(x, (y - 0.76) * 0.9) < 0.15 && z > 0.05 ? skin : null) },
      carry: body.carry.trunk,
    },
    ...SIDES.flatMap((side): Part[] => [
      { shape: within(coat(body.leg[side]), layer(0.012, 9)), paint: fur, carry: body.carry.leg[side], melt: 0.05 },
      ...paw(skeleton, side, skin, TOOTH, 1.45),
      { shape: coat(body.arm[side]), paint: fur, carry: body.carry.arm[side], melt: 0.06 },
    ]),
    {
      shape: coat(
        melt(0.08, egg([0, neck + 0.03, -0.07], [0.26, 0.15, 0.17]), egg([0, neck + 0.1, -0.02], [0.16, 0.1, 0.13])),
      ),
      paint: fur,
      carry: body.carry.trunk,
      melt: 0.06,
    },
  ];
  // Head shapes are written round the Head joint at size 1; put enlarges them by 1.62 and sets
  // them there.
  const put = onHead(skeleton, 1.62);
  const head = rigid(skeleton, "Head");
  // Reaches z 0.06 + 0.075 = 0.135, while the face above ends at 0.045 + 0.075 = 0.12, so the
  // lower jaw juts out.
  const lower = melt(0.03, egg([0, -0.012, 0.06], [0.1, 0.042, 0.075]), egg([0, 0, 0.02], [0.105, 0.05, 0.07]));
  // Six teeth, unevenly spaced and set back by 5x² along the curve of the jaw: 0.001 at x 0.014,
  // but 0.023 at x 0.068. The first and last rise to 0.082 instead of 0.052, like tusks.
  const teeth = [-0.066, -0.042, -0.016, 0.014, 0.04, 0.068].map((x, i) =>
    rope(
      [
        [x, 0.012, 0.112 - 5 * x * x],
        [x * 1.04, 0.03, 0.124 - 5 * x * x],
        [x, 0.052 + (i === 0 || i === 5 ? 0.03 : 0), 0.118 - 5 * x * x],
      ],
      [0.0115, 0.0105, 0.002],
    ),
  );
  const horn = rope(
    [
      [0.066, 0.17, 0.01],
      [0.12, 0.2, 0.005],
      [0.152, 0.17, 0.045],
      [0.14, 0.13, 0.08],
    ],
    [0.026, 0.023, 0.016, 0.004],
  );
  // A carved part paints the surface it opens, so the eyes are glowing hollows without eyeballs.
  // The horn is modelled at positive x and mirrored by both.
  return being("mountain_maw", skeleton, [
    { name: "body", parts, grain: 0.0105, triangles: 5400 },
    {
      name: "head",
      grain: 0.007,
      triangles: 2800,
      sharpness: 1.2,
      parts: [
        {
          shape: put(melt(0.05, egg([0, 0.12, 0], [0.095, 0.08, 0.1]), egg([0, 0.07, 0.045], [0.09, 0.05, 0.075]))),
          paint: skin,
          carry: head,
        },
        { shape: put(egg([0, 0.035, 0.1], [0.088, 0.026, 0.07])), paint: GUMS, carry: head, carve: true, melt: 0.01 },
        { shape: put(lower), paint: skin, carry: head, melt: 0.012 },
        { shape: put(melt(0, ...teeth)), paint: TOOTH, carry: head },
        {
          shape: put(
            rope(
              [
                [-0.07, 0.13, 0.07],
                [-0.035, 0.122, 0.102],
                [0, 0.106, 0.11],
                [0.035, 0.122, 0.102],
                [0.07, 0.13, 0.07],
              ],
              [0.014, 0.02, 0.016, 0.02, 0.014],
            ),
          ),
          paint: skin,
          carry: head,
          melt: 0.02,
        },
        {
          shape: put(both(egg([0.037, 0.097, 0.13], [0.023, 0.0135, 0.022]))),
          paint: EMBER,
          carry: head,
          carve: true,
          melt: 0.006,
        },
        { shape: put(both(ball([0.014, 0.078, 0.118], 0.0135))), paint: skin, carry: head, melt: 0.012 },
        { shape: put(both(horn)), paint: horny(), carry: head },
        { shape: put(coat(egg([0, 0.17, -0.04], [0.085, 0.055, 0.09]))), paint: fur, carry: head, melt: 0.02 },
      ],
    },
    ...clawed(skeleton, body, skin, TOOTH, 1.75),
  ]);
}
