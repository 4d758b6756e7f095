/** Hortlak: the shroud still knotted over his head, grave earth up to the knees. */

import { onHead } from "../../bodies/anatomy";
import { carrySkirt, skirt } from "../../bodies/drape";
import { sash } from "../../bodies/garments";
import { SIDES, type Side } from "../../bodies/human";
import type { Figure } from "../../kit/file/figure";
import { cloth, DYES, dye, hide } from "../../kit/paint/dyes";
import { noise } from "../../kit/paint/solid-noise";
import type { Skeleton } from "../../kit/rig/skeleton";
import { blended, rigid } from "../../kit/rig/weights";
import { creased } from "../../kit/sculpt/creases";
import type { Part } from "../../kit/sculpt/sculpture";
import { ball, cut, egg, limb, melt, rope, type Shape, textured, thicker, within } from "../../kit/sculpt/shapes";
import { lerp } from "../../kit/vector";
import { being, beingSkeleton, brawny, clawed, paw, ragged } from "../beings";
import { horny, SPIRIT, skullHead } from "../heads";

const SHROUD = cloth(dye("#5f4d3c", "#c2ad8a", "#f5e6c6"), {
  over: (x, y, z) =>
    noise(x * 8, y * 6, z * 8) - (y - 0.3) * 0.9 > 0.5 ? cloth(dye("#3b2a20", "#7b5f40", "#b59465")) : null,
});

export function shroudedGhoul(): Figure {
  const skeleton = beingSkeleton({ shoulders: 0.178, trunk: 0.44, arm: 0.55, legs: 0.98, stoop: [0, -0.07, 0.1] });
  const body = brawny(skeleton, { chest: 0.94, belly: 0.8, upperArm: 0.74, forearm: 0.86, thigh: 0.72, shin: 0.78 });
  const waist = skeleton.sculptedJoint("spine_01")[1] - 0.02;
  const neck = skeleton.sculptedJoint("upperarm_l")[1];
  const hips = carrySkirt(skeleton, body, waist, 0.1);
  const dead = hide(dye("#3b4034", "#8c9270", "#cfd0a0"), {
    over: (x, y, z) => (noise(x * 14, y * 14, z * 14) > 0.55 ? hide(dye("#3d2a33", "#7a5560", "#ad8580")) : null),
  });
  const ribs = (_x: number, y: number, z: number) =>
    z > 0 && y > waist + 0.03 && y < neck - 0.05 ? 0.006 * Math.cos((y + 0.25 * Math.abs(_x)) * 165) : 0;
  const sling: Shape = {
    distance: (x, y) =>
      Math.max(Math.abs((y - neck + 0.13) * 0.7 - x * 0.72) - 0.075 + 0.012 * Math.cos(y * 60), waist - 0.05 - y),
    box: { min: [-9, waist - 0.06, -9], max: [9, neck + 0.06, 9] },
  };
  const parts: Part[] = [
    { shape: textured(body.trunk, ribs, 0.007), paint: dead, carry: body.carry.trunk },
    ...SIDES.flatMap((side): Part[] => [
      { shape: body.leg[side], paint: dead, carry: body.carry.leg[side], melt: 0.04 },
      ...paw(skeleton, side, dead, horny(DYES.walnut), 1),
      { shape: body.arm[side], paint: dead, carry: body.carry.arm[side], melt: 0.03 },
      {
        shape: textured(
          within(thicker(body.arm[side], 0.012), wrapRegion(skeleton, side), 0.008),
          (x, y, z) => 0.004 * Math.sin((y + x * 0.7 + z * 0.2) * 170),
          0.004,
        ),
        paint: SHROUD,
        carry: body.carry.arm[side],
      },
    ]),
    { shape: creased(within(thicker(body.trunk, 0.022), sling, 0.012)), paint: SHROUD, carry: body.carry.trunk },
    {
      shape: ragged(
        skirt({
          top: waist + 0.02,
          hem: 0.28,
          waist: 0.138,
          flare: 0.225,
          oval: 0.86,
          folds: 8,
          depth: 0.02,
          open: 0.25,
        }),
        0.28,
        0.2,
        20,
      ),
      paint: SHROUD,
      carry: hips,
    },
    ...sash(skeleton, body, hips, cloth(DYES.walnut), waist, 0.022, -0.3),
  ];
  const put = onHead(skeleton, 1.14);
  const head = rigid(skeleton, "Head");
  const hood = cut(
    melt(0.04, egg([0, 0.112, -0.012], [0.112, 0.122, 0.122]), egg([0, 0, -0.02], [0.1, 0.1, 0.1])),
    egg([0, 0.058, 0.13], [0.074, 0.098, 0.11]),
    0.012,
  );
  const knot = melt(
    0.012,
    ball([0, 0.245, -0.005], 0.028),
    rope(
      [
        [0, 0.25, 0],
        [0.045, 0.31, 0.01],
        [0.1, 0.315, -0.01],
      ],
      [0.018, 0.026, 0.004],
    ),
    rope(
      [
        [0, 0.25, 0],
        [-0.03, 0.32, -0.01],
        [-0.075, 0.355, -0.04],
      ],
      [0.018, 0.025, 0.004],
    ),
  );
  return being("shrouded_ghoul", skeleton, [
    { name: "body", parts, grain: 0.0084, triangles: 4800 },
    {
      name: "head",
      grain: 0.0056,
      triangles: 2500,
      sharpness: 1.4,
      parts: [
        ...skullHead(skeleton, 1.14, dead, { ...SPIRIT, dye: dye("#7a8a1a", "#d8e85a", "#fbffc8") }),
        {
          shape: creased(put(hood), { depth: 0.005 }),
          paint: SHROUD,
          carry: blended(rigid(skeleton, "neck_01"), head, (_x, y) =>
            Math.min(1, Math.max(0, (y - skeleton.sculptedJoint("Head")[1] + 0.07) * 10)),
          ),
        },
        { shape: put(knot), paint: SHROUD, carry: head, melt: 0.012 },
      ],
    },
    ...clawed(skeleton, body, dead, horny(DYES.walnut), 1.18),
  ]);
}

const wrapRegion = (skeleton: Skeleton, side: Side): Shape => {
  const [e, w] = [skeleton.sculptedJoint(`lowerarm_${side}`), skeleton.sculptedJoint(`hand_${side}`)];
  return {
    distance: (x, y, z) =>
      Math.hypot(x - lerp(e[0], w[0], 0.55), y - lerp(e[1], w[1], 0.55), z - lerp(e[2], w[2], 0.55)) - 0.1,
    box: limb(e, w, 0.12).box,
  };
};
