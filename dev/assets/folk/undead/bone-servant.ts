/** The smallest of the dead: too large a skull, a fez, and somebody else's vest. */

import { onHead } from "../../bodies/anatomy";
import { carrySkirt, skirt } from "../../bodies/drape";
import type { Figure } from "../../kit/file/figure";
import { cloth, DYES } from "../../kit/paint/dyes";
import { rigid } from "../../kit/rig/weights";
import { creased } from "../../kit/sculpt/creases";
import type { Part } from "../../kit/sculpt/sculpture";
import {
  egg,
  layer,
  limb,
  melt,
  placed,
  rope,
  type Shape,
  textured,
  thicker,
  turned,
  within,
} from "../../kit/sculpt/shapes";
import { euler } from "../../kit/vector";
import { being, beingSkeleton, brawny, fists, ragged } from "../beings";
import { SPIRIT, skullHead } from "../heads";
import { BONE, bones } from "./bones";

/**
 * Dresses a skeleton of bones in a torn vest, a ragged skirt and a sash, then adds a skull with a
 * tilted fez. The bones come from a shared builder, which also supplies the feet, while the hands
 * are added at the end by fists. A fleshed body is still computed, because its trunk gives the
 * vest its form and its weights, though that flesh is not itself a part. Heights hang on the
 * pelvis and shoulder joints.
 */
export function boneServant(): Figure {
  const skeleton = beingSkeleton({
    shoulders: 0.168,
    trunk: 0.4,
    arm: 0.46,
    legs: 0.82,
    stride: 1.1,
    stoop: [0, -0.02, 0.02],
  });
  const body = brawny(skeleton, { chest: 0.98, belly: 0.82, upperArm: 0.7, forearm: 0.7 });
  const waist = skeleton.sculptedJoint("pelvis")[1] + 0.06;
  // This is the height of the shoulder joint, not of the neck joint, and the vest's upper edge is
  // measured from it.
  const neck = skeleton.sculptedJoint("upperarm_l")[1];
  const hips = carrySkirt(skeleton, body, waist, 0.1);
  // The ochre reaches |x| = 0.078 while the vest is cut away up to 0.055, so what remains is a
  // trim 0.023 wide down each front edge.
  const coat = cloth(DYES.turquoise, { over: (x, _y, z) => (z > 0 && Math.abs(x) < 0.078 ? cloth(DYES.ochre) : null) });
  // In front, 0.055 - |x| is positive near the middle and so cuts the vest open: x = 0.03 gives
  // 0.025, outside, and x = 0.1 gives -0.045, inside. Behind, the constant -1 gives way to the
  // height limits, which leaves the back whole.
  const open: Shape = {
    distance: (x, y, z) => Math.max(waist + 0.05 - y, y - neck - 0.02, z > 0 ? 0.055 - Math.abs(x) : -1),
    box: { min: [-9, waist, -9], max: [9, neck + 0.04, 9] },
  };
  // The skirt's hem of 0.34 is repeated in the call to ragged, so change both together or the
  // tears miss the edge. On the sash, a cosine with factor 220 makes ridges about 0.029 apart,
  // slanted by the x and z terms like wound cloth; the last argument of textured repeats the
  // wave's height of 0.004.
  const parts: Part[] = [
    ...bones(skeleton),
    {
      shape: creased(ragged(within(thicker(body.trunk, 0.026), open, 0.012), waist + 0.04, 0.06, 22)),
      paint: coat,
      carry: body.carry.trunk,
    },
    {
      shape: ragged(
        skirt({ top: waist + 0.03, hem: 0.34, waist: 0.12, flare: 0.19, oval: 0.86, folds: 7, depth: 0.014 }),
        0.34,
        0.1,
        20,
      ),
      paint: cloth(DYES.walnut),
      carry: hips,
    },
    {
      shape: textured(
        within(thicker(egg([0, waist + 0.02, 0], [0.126, 0.06, 0.105]), 0.01), layer(waist - 0.02, waist + 0.05), 0.01),
        (x, y, z) => 0.004 * Math.cos((y + x * 0.12 + z * 0.05) * 220),
        0.004,
      ),
      paint: cloth(DYES.madder),
      carry: rigid(skeleton, "pelvis"),
    },
  ];
  const put = onHead(skeleton, 1.48);
  const head = rigid(skeleton, "Head");
  // Built upright at the origin so that the tilt pivots on the brim, then moved. The tassel is
  // placed separately in head coordinates: tilting by 13 degrees carries the top centre to about x
  // = 0.012 + 0.098 * sin 13° = 0.034, where its cord begins. A new tilt or position needs new
  // cord points.
  const fez = placed(
    turned(
      [0, 0, 0],
      [
        [0.076, 0],
        [0.07, 0.05],
        [0.058, 0.098],
      ],
      1.05,
      0.007,
    ),
    { turn: euler(-8, 0, -13), at: [0.012, 0.214, -0.006] },
  );
  return being("bone_servant", skeleton, [
    { name: "body", parts, grain: 0.0066, triangles: 5200 },
    {
      name: "head",
      grain: 0.006,
      triangles: 2200,
      sharpness: 1.3,
      parts: [
        ...skullHead(skeleton, 1.48, BONE, SPIRIT),
        { shape: put(fez), paint: cloth(DYES.madder), carry: head },
        {
          shape: put(
            melt(
              0.004,
              rope(
                [
                  [0.034, 0.312, -0.012],
                  [0.085, 0.305, -0.03],
                  [0.104, 0.25, -0.035],
                ],
                [0.006, 0.006, 0.007],
              ),
              limb([0.104, 0.25, -0.035], [0.108, 0.205, -0.036], 0.011, 0.015),
            ),
          ),
          paint: cloth(DYES.ochre),
          carry: head,
        },
      ],
    },
    ...fists(skeleton, body, BONE, 1.02),
  ]);
}
