/** Karakoncolos: comes in the coldest nights, all hair and arms, and asks riddles. */

import { onHead } from "../../bodies/anatomy";
import { SIDES } from "../../bodies/human";
import type { Figure } from "../../kit/file/figure";
import { cloth, DYES, dye, hide, metal } from "../../kit/paint/dyes";
import { noise } from "../../kit/paint/solid-noise";
import { rigid } from "../../kit/rig/weights";
import type { Part } from "../../kit/sculpt/sculpture";
import { ball, egg, limb, melt, placed, ring, rope, type Shape, textured } from "../../kit/sculpt/shapes";
import { euler } from "../../kit/vector";
import { being, beingSkeleton, brawny, clawed, paw, shaggy } from "../beings";
import { EMBER, horny, ogreHead } from "../heads";

/**
 * Assembles the winter_ogre figure: a brawny body under a shaggy pelt, a rope with bells, and a
 * head built on ogreHead with horns, mane and beard. Limbs, shoulder height, weights and head
 * placement all come from the one skeleton made at the start. The coat helper roughens every hairy
 * shape, and the same pelt paint covers body and head, so the two pieces match.
 */
export function winterOgre(): Figure {
  const skeleton = beingSkeleton({
    shoulders: 0.245,
    trunk: 0.47,
    arm: 0.66,
    legs: 0.82,
    stride: 1.2,
    stoop: [0, -0.1, 0.14],
  });
  const body = brawny(skeleton, { chest: 1.42, belly: 1.02, upperArm: 1.25, forearm: 1.75, thigh: 1.15, shin: 1.2 });
  const neck = skeleton.sculptedJoint("upperarm_l")[1];
  // Shared by the pelt and the claws, so a change recolours both.
  const dark = dye("#4a342a", "#9d7d5f", "#e0c49a");
  const pelt = cloth(dark, { rough: 0.95 });
  const skin = hide(dye("#54252a", "#a3605a", "#dba183"));
  // The depth of the shag differs by place: 0.006 on the head, 0.008 on the trunk, 0.012 on the
  // arms, 0.016 over the shoulders, and the default on the legs.
  const coat = (shape: Shape, deep = 0.01): Shape => textured(shape, shaggy(deep), 0.02);
  // The bells follow the curve of the chest: at x 0.07 or -0.07, x² is 0.0049, so the outer two
  // hang 0.011 higher and 0.007 further back than the middle one. Each stub starts inside its
  // ball, whose top is at neck - 0.064, and ends above it at neck - 0.055. The melt of 0 joins the
  // three without blending them.
  const parts: Part[] = [
    {
      shape: coat(body.trunk, 0.008),
      paint: {
        ...pelt,
        // Bare skin on the front of the chest, from y 0.86 to 0.03 below the shoulder joints.
        // Noise shifts the side edges round x 0.11, so the fur ends in a ragged line.
        over: (x, y, z) =>
          z > 0.09 && Math.abs(x) < 0.11 + 0.02 * noise(y * 40, 1, x * 40) && y > 0.86 && y < neck - 0.03 ? skin : null,
      },
      carry: body.carry.trunk,
    },
    ...SIDES.flatMap((side): Part[] => [
      { shape: coat(body.leg[side]), paint: pelt, carry: body.carry.leg[side], melt: 0.05 },
      ...paw(skeleton, side, skin, horny(), 1.3),
      { shape: coat(body.arm[side], 0.012), paint: pelt, carry: body.carry.arm[side], melt: 0.05 },
    ]),
    {
      shape: coat(
        melt(0.06, egg([0, neck + 0.03, -0.06], [0.2, 0.12, 0.13]), egg([0, neck - 0.08, -0.11], [0.13, 0.16, 0.09])),
        0.016,
      ),
      paint: pelt,
      carry: body.carry.trunk,
      melt: 0.05,
    },
    // Bells and a torn rope: someone tried to keep him once.
    {
      shape: placed(ring([0, 0, 0], 0.155, 0.014, 0.9), { turn: euler(24, 0, 0), at: [0, neck, 0.03] }),
      paint: cloth(DYES.ochre),
      carry: body.carry.trunk,
    },
    {
      shape: melt(
        0,
        ...[-0.07, 0, 0.07].map((x) =>
          melt(
            0.004,
            ball([x, neck - 0.09 + 2.2 * x * x, 0.165 - 1.5 * x * x], 0.026),
            limb(
              [x, neck - 0.07 + 2.2 * x * x, 0.165 - 1.5 * x * x],
              [x, neck - 0.055 + 2.2 * x * x, 0.16 - 1.5 * x * x],
              0.01,
            ),
          ),
        ),
      ),
      paint: metal(DYES.copper),
      carry: body.carry.trunk,
    },
  ];
  const put = onHead(skeleton, 1.18);
  const head = rigid(skeleton, "Head");
  // Five locks that run over the crown and down the back, spreading as they fall: x 0.09 becomes
  // 0.063, 0.108 and then 0.144.
  const mane = melt(
    0.02,
    ...[-0.09, -0.05, 0, 0.05, 0.09].map((x) =>
      rope(
        [
          [x * 0.7, 0.2, 0],
          [x * 1.2, 0.2, -0.09],
          [x * 1.6, 0.08, -0.15],
        ],
        [0.04, 0.045, 0.008],
      ),
    ),
  );
  // ogreHead must get the size given to put, or the hair leaves the skull. The eyes keep the glow
  // of EMBER under another dye. The horns are given for one side and mirrored by ogreHead, whereas
  // the beard's two ropes are written out for both sides and end inside the chin's egg.
  return being("winter_ogre", skeleton, [
    { name: "body", parts, grain: 0.0095, triangles: 5400 },
    {
      name: "head",
      grain: 0.006,
      triangles: 2400,
      sharpness: 1.4,
      parts: [
        ...ogreHead(skeleton, 1.18, {
          skin,
          eye: { ...EMBER, dye: dye("#b8860b", "#ffd23e", "#fff3a6") },
          jaw: 1.15,
          tusks: 1.7,
          ears: 1,
          nose: 1.2,
          horns: {
            points: [
              [0.05, 0.19, 0.03],
              [0.1, 0.27, 0.03],
              [0.105, 0.36, -0.03],
              [0.075, 0.42, -0.1],
            ],
            radii: [0.026, 0.023, 0.016, 0.003],
            paint: horny(dye("#3a2418", "#8b6a45", "#dcbf8c")),
          },
        }),
        { shape: put(coat(mane, 0.006)), paint: pelt, carry: head },
        {
          shape: put(
            coat(
              melt(
                0.02,
                egg([0, -0.045, 0.05], [0.07, 0.06, 0.05]),
                rope(
                  [
                    [0.075, 0.06, 0.02],
                    [0.07, 0, 0.03],
                    [0.04, -0.05, 0.06],
                  ],
                  [0.025, 0.03, 0.03],
                ),
                rope(
                  [
                    [-0.075, 0.06, 0.02],
                    [-0.07, 0, 0.03],
                    [-0.04, -0.05, 0.06],
                  ],
                  [0.025, 0.03, 0.03],
                ),
              ),
              0.006,
            ),
          ),
          paint: pelt,
          carry: head,
          melt: 0.01,
        },
      ],
    },
    ...clawed(skeleton, body, skin, horny(dark), 1.5),
  ]);
}
