/** A soldier of a forgotten border: helmet, one shoulder of mail, a shield strap that holds nothing. */

import { onHead } from "../../bodies/anatomy";
import { cuff, mail } from "../../bodies/armour";
import { carryShoulders, carrySkirt, skirt } from "../../bodies/drape";
import { SIDES } from "../../bodies/human";
import type { Figure } from "../../kit/file/figure";
import { cloth, DYES, dye, hide, metal } from "../../kit/paint/dyes";
import { kilim } from "../../kit/paint/ornaments";
import { rigid } from "../../kit/rig/weights";
import type { Part } from "../../kit/sculpt/sculpture";
import { ball, cut, egg, layer, limb, melt, ring, textured, thicker, turned, within } from "../../kit/sculpt/shapes";
import { add } from "../../kit/vector";
import { being, beingSkeleton, brawny, fists, GOLD, ragged } from "../beings";
import { EMBER, skullHead } from "../heads";
import { BONE, bones } from "./bones";

/**
 * Puts armour and a torn tabard over the shared bones, and a helmet with a mail curtain over a
 * skull. The fleshed body serves as a form for greaves and cuff and as a source of weights, but
 * its trunk and limbs are not shown as flesh. Pelvis and shoulder heights place the belt, skirt
 * and shoulder mail, while the pattern band and greaves use fixed heights above the ground. Helmet
 * pieces share head coordinates, so they are fitted to one another before being put on the skull.
 */
export function boneSoldier(): Figure {
  const skeleton = beingSkeleton({ shoulders: 0.202, trunk: 0.46, arm: 0.49, legs: 1.03 });
  const body = brawny(skeleton, { chest: 1.05, belly: 0.86 });
  const waist = skeleton.sculptedJoint("pelvis")[1] + 0.07;
  // Shoulder height, taken from the left arm joint; the shoulder mail and its torn edge are set
  // from it.
  const neck = skeleton.sculptedJoint("upperarm_l")[1];
  const hips = carrySkirt(skeleton, body, waist, 0.1);
  const rust = metal(dye("#43200f", "#9a5a35", "#dba06a"), { rough: 0.7, metal: 0.45 });
  const border = {
    ground: cloth(DYES.wine),
    figure: cloth(DYES.ochre),
    heart: cloth(DYES.bone),
    line: cloth(DYES.ochre),
  };
  // The angle around the body times 0.2 gives a length along a circle of that radius, so the
  // pattern wraps round the skirt instead of being projected through it. Its height starts from 0
  // at y = 0.47, and the 0.08 must stay equal to 0.55 - 0.47 for the border to fit the band.
  const tabard = cloth(DYES.wine, {
    over: (x, y, z) => (y < 0.55 && y > 0.47 ? kilim(border, Math.atan2(x, z) * 0.2, y - 0.47, 0.08) : null),
  });
  const rustMail = mail(dye("#3a221a", "#8a6248", "#d9b184"));
  // The mail covers the left shoulder alone: its shapes sit at positive x and are not mirrored,
  // while the cuff goes on the right arm. The skirt's hem of 0.36 appears again in ragged and has
  // to change with it.
  const parts: Part[] = [
    ...bones(skeleton, 1.08),
    {
      shape: ragged(
        skirt({
          top: waist + 0.03,
          hem: 0.36,
          waist: 0.132,
          flare: 0.215,
          oval: 0.84,
          folds: 7,
          depth: 0.016,
          open: 0.2,
        }),
        0.36,
        0.15,
        18,
      ),
      paint: tabard,
      carry: hips,
    },
    {
      shape: within(
        thicker(egg([0, waist + 0.015, -0.002], [0.13, 0.06, 0.108]), 0.008),
        layer(waist - 0.012, waist + 0.04),
        0.008,
      ),
      paint: hide(DYES.walnut),
      carry: rigid(skeleton, "pelvis"),
    },
    { shape: ball([0, waist + 0.012, 0.112], 0.026), paint: rust, carry: rigid(skeleton, "pelvis") },
    {
      shape: ragged(
        textured(
          melt(
            0.04,
            egg(add(skeleton.sculptedJoint("upperarm_l"), [0, 0.01, -0.005]), [0.092, 0.085, 0.092]),
            egg([0.085, neck + 0.01, -0.01], [0.105, 0.055, 0.1]),
          ),
          (x, y, z) => 0.002 * Math.cos(y * 260) * Math.cos((x + z) * 260),
          0.002,
        ),
        neck - 0.1,
        0.07,
        26,
      ),
      paint: rustMail,
      carry: carryShoulders(skeleton),
    },
    cuff(skeleton, body, "r", rust, 0.35, 0.95, 0),
    ...SIDES.map(
      (side): Part => ({
        shape: within(
          thicker(body.leg[side], 0.006),
          {
            // Leaves a plate on the front of the shin. It starts at y = 0.15, and its top slopes
            // up towards the knee's front: 0.34 at z = 0, 0.37 at z = 0.06. The last term drops
            // what lies behind z = -0.012.
            distance: (_x, y, z) => Math.max(0.15 - y, y - 0.34 - 0.5 * z, -0.012 - z),
            box: { min: [-9, 0.14, -9], max: [9, 0.42, 9] },
          },
          0.008,
        ),
        paint: rust,
        carry: body.carry.leg[side],
      }),
    ),
  ];
  const put = onHead(skeleton, 1.22);
  const head = rigid(skeleton, "Head");
  // Pairs of radius and height, from the rim up to the spike. The gold ring repeats the centre at
  // z = -0.006 and the stretch of 1.12, so a change to either must be made in both or the ring
  // leaves the rim.
  const helmet = turned(
    [0, 0, -0.006],
    [
      [0.115, 0.142],
      [0.112, 0.18],
      [0.096, 0.22],
      [0.062, 0.262],
      [0.022, 0.3],
      [0.008, 0.36],
    ],
    1.12,
    0.006,
  );
  const curtain = within(
    egg([0, 0.07, -0.02], [0.122, 0.15, 0.126]),
    {
      // The lower edge waves nine times per full turn between y = -0.105 and -0.045, and the box
      // reaches down to -0.11 to hold the longest points. The top at 0.155 tucks under the helmet,
      // whose rim begins at 0.142. The z limit leaves the face open.
      distance: (x, y, z) => Math.max(-0.075 + 0.03 * Math.cos(Math.atan2(x, z) * 9) - y, y - 0.155, z - 0.012),
      box: { min: [-1, -0.11, -1], max: [1, 0.16, 0.03] },
    },
    0.01,
  );
  // The ten flutes on the helmet start above y = 0.17. The gold ring reaches up to 0.148 + 0.012 =
  // 0.16, so it lies on smooth metal. The dent is cut before the flutes are added, so they run
  // through it.
  return being("bone_soldier", skeleton, [
    { name: "body", parts, grain: 0.0068, triangles: 6200 },
    {
      name: "head",
      grain: 0.0056,
      triangles: 2500,
      sharpness: 1.4,
      parts: [
        ...skullHead(skeleton, 1.22, BONE, EMBER),
        {
          shape: put(
            textured(
              cut(helmet, ball([0.085, 0.25, 0.05], 0.03), 0.006),
              (x, y, z) => 0.003 * Math.cos(Math.atan2(x, z) * 10) * (y > 0.17 ? 1 : 0),
              0.003,
            ),
          ),
          paint: rust,
          carry: head,
        },
        { shape: put(ring([0, 0.148, -0.006], 0.114, 0.012, 1.12)), paint: GOLD, carry: head },
        { shape: put(limb([0, 0.16, 0.126], [0, 0.075, 0.146], 0.0085, 0.0075)), paint: rust, carry: head },
        { shape: put(curtain), paint: rustMail, carry: head },
      ],
    },
    ...fists(skeleton, body, BONE, 1.02),
  ]);
}
