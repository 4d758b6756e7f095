/** A bandit of the steppe: bow legs, a fur hat like a haystack, yesterday's carpet for a coat. */

import { bareSkin, face, onHead } from "../../bodies/anatomy";
import { cuff } from "../../bodies/armour";
import { carryShoulders, carrySkirt, skirt } from "../../bodies/drape";
import { boot, fleece, sash, seat, sleeve, trousers, vest } from "../../bodies/garments";
import { SIDES } from "../../bodies/human";
import type { Figure } from "../../kit/file/figure";
import { cloth, DYES, dye, hide } from "../../kit/paint/dyes";
import { kilim } from "../../kit/paint/ornaments";
import { rigid } from "../../kit/rig/weights";
import { creased } from "../../kit/sculpt/creases";
import type { Part } from "../../kit/sculpt/sculpture";
import { egg, limb, melt, rope, textured, within } from "../../kit/sculpt/shapes";
import { being, beingSkeleton, both, brawny, COPPER, fists, ragged } from "../beings";

/**
 * Builds a short, stooped rider's figure dressed in layers: wool on the trunk, a patterned vest
 * and skirt, a fleece over the shoulders, then a sash with gear hung at the hips. The pattern is
 * computed from position in the figure and not per garment, which lets separate parts share one
 * cloth. The head is a full face with a kerchief and a fur hat laid over it, all at one scale.
 * Skin made once serves arms, face and fists.
 */
export function steppeBandit(): Figure {
  const skeleton = beingSkeleton({
    shoulders: 0.188,
    trunk: 0.41,
    arm: 0.47,
    legs: 0.86,
    stride: 1.3,
    stoop: [0, -0.05, 0.07],
  });
  const body = brawny(skeleton, { chest: 1.08, belly: 1.14, upperArm: 0.95, forearm: 1.05, thigh: 0.95, shin: 0.95 });
  const waist = skeleton.sculptedJoint("spine_01")[1] - 0.01;
  // Shoulder height, read from the upper arm joint; the vest's upper edge and the fleece are set
  // from it.
  const neck = skeleton.sculptedJoint("upperarm_l")[1];
  const hips = carrySkirt(skeleton, body, waist, 0.1);
  const stolen = {
    ground: cloth(DYES.madder),
    figure: cloth(DYES.ochre),
    heart: cloth(DYES.indigo),
    line: cloth(DYES.bone),
  };
  const carpet = cloth(DYES.madder, {
    over: (x, y, z) => {
      // Height within a repeat of 0.15, counted from y = 0.02. The extra addition and remainder
      // keep it positive below that height.
      const v = (((y - 0.02) % 0.15) + 0.15) % 0.15;
      // At y = 0.5, v is 0.03 and falls in the patterned band; at y = 0.6 it is 0.13 and falls in
      // the plain walnut strip. Vest and skirt both use this paint, and since it depends on figure
      // height the bands line up across the waist.
      return v < 0.1 ? kilim(stolen, Math.atan2(x, z) * 0.2, v, 0.1) : cloth(DYES.walnut);
    },
  });
  const skin = bareSkin(dye("#6f3320", "#b87647", "#e5a878"));
  // The sheath and the water skin take the carry of the skirt, so they follow the hips and not the
  // trunk. The sheath's two limbs start from the same point at the hip: the long one runs down and
  // back, the short one up and forward as a grip.
  const parts: Part[] = [
    { shape: body.trunk, paint: cloth(DYES.wool), carry: body.carry.trunk },
    ...SIDES.flatMap((side): Part[] => [
      trousers(body, side, cloth(DYES.pine), 0.24, 0.034),
      ...boot(skeleton, body, side, hide(DYES.leather), 0.28, 1.5),
      { shape: body.arm[side], paint: skin, carry: body.carry.arm[side] },
      sleeve(skeleton, body, side, cloth(DYES.wool), 1.15, 0.015),
      cuff(skeleton, body, side, hide(DYES.walnut), 0.3, 0.98, 0.014),
    ]),
    seat(hips, cloth(DYES.pine), 0.5),
    {
      shape: ragged(
        skirt({
          top: waist + 0.02,
          hem: 0.38,
          waist: 0.16,
          flare: 0.255,
          oval: 0.88,
          folds: 7,
          depth: 0.016,
          open: 0.26,
        }),
        0.38,
        0.05,
        24,
      ),
      paint: carpet,
      carry: hips,
    },
    vest(body, carpet, waist - 0.01, neck + 0.02, 0.024, 0.026, 0.16),
    {
      shape: textured(
        melt(
          0.05,
          egg([0, neck + 0.015, -0.03], [0.16, 0.05, 0.115]),
          egg([0.14, neck, -0.02], [0.08, 0.055, 0.09]),
          egg([-0.14, neck, -0.02], [0.08, 0.055, 0.09]),
        ),
        fleece,
        0.01,
      ),
      paint: cloth(DYES.walnut),
      carry: carryShoulders(skeleton),
    },
    ...sash(skeleton, body, hips, cloth(DYES.saffron), waist, 0.05, -0.2),
    // A short sabre's sheath and a water skin at the back.
    {
      shape: melt(
        0.006,
        limb([0.15, waist - 0.04, 0.02], [0.27, waist - 0.2, -0.13], 0.019, 0.015),
        limb([0.15, waist - 0.04, 0.02], [0.135, waist - 0.015, 0.045], 0.013),
      ),
      paint: COPPER,
      carry: hips,
    },
    { shape: egg([-0.13, waist - 0.09, -0.09], [0.05, 0.075, 0.05]), paint: hide(DYES.leather), carry: hips },
  ];
  const put = onHead(skeleton, 1.2);
  const head = rigid(skeleton, "Head");
  // The ear flaps are given for one side and mirrored by both, while the lump behind fills the
  // back of the head. The fleece is 1.5 times as deep as on the shoulders, and the last argument
  // rises with it, from 0.01 to 0.016.
  const hat = textured(
    melt(
      0.03,
      egg([0, 0.2, -0.012], [0.142, 0.082, 0.145]),
      both(
        rope(
          [
            [0.105, 0.16, -0.01],
            [0.128, 0.08, -0.01],
            [0.118, 0.005, 0],
          ],
          [0.04, 0.038, 0.024],
        ),
      ),
      egg([0, 0.13, -0.09], [0.1, 0.08, 0.055]),
    ),
    (x, y, z) => 1.5 * fleece(x, y, z),
    0.016,
  );
  const mask = within(
    melt(0.04, egg([0, 0.04, 0.03], [0.086, 0.09, 0.1]), limb([0, 0.075, 0.108], [0, 0, 0.09], 0.026, 0.03)),
    {
      // The top edge rises slightly forward, from 0.068 at z = 0 to 0.078 at z = 0.1, where it
      // crosses the nose. The lower edge is a point: -0.085 in the middle and -0.04 at x = 0.05,
      // like a cloth folded to a triangle.
      distance: (x, y, z) => Math.max(y - 0.078 + 0.1 * (0.1 - z), -0.085 + Math.abs(x) * 0.9 - y),
      box: { min: [-1, -0.1, -1], max: [1, 0.11, 1] },
    },
    0.01,
  );
  // The scale of 1.2 given to face is the same one put uses; if they differ, kerchief and hat no
  // longer fit the head beneath.
  return being("steppe_bandit", skeleton, [
    { name: "body", parts, grain: 0.0088, triangles: 5200 },
    {
      name: "head",
      grain: 0.0056,
      triangles: 2400,
      sharpness: 1.4,
      parts: [
        ...face(skeleton, 1.2, { skin, hair: DYES.darkHair, iris: DYES.walnut, nose: 1.25, brows: 1.5, stern: 14 }),
        { shape: creased(put(mask), { depth: 0.004 }), paint: cloth(DYES.saffron), carry: head },
        { shape: put(hat), paint: cloth(dye("#24140e", "#5c3a24", "#a1744a"), { rough: 0.96 }), carry: head },
        {
          shape: put(egg([0, 0.262, -0.01], [0.07, 0.035, 0.07])),
          paint: cloth(DYES.madder),
          carry: head,
          melt: 0.006,
        },
      ],
    },
    ...fists(skeleton, body, skin, 1.14),
  ]);
}
