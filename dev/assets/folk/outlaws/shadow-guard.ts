/** A guardsman who kept his watch after death: the folded hat, the long coat, nothing in between but two lights. */

import { onHead } from "../../bodies/anatomy";
import { cuff, mail, pauldron } from "../../bodies/armour";
import { carrySkirt, skirt } from "../../bodies/drape";
import { boot, fleece, sash, seat, sleeve, trousers } from "../../bodies/garments";
import { SIDES } from "../../bodies/human";
import type { Figure } from "../../kit/file/figure";
import { cloth, DYES, dye, hide, metal, type Paint } from "../../kit/paint/dyes";
import { kilim } from "../../kit/paint/ornaments";
import { rigid } from "../../kit/rig/weights";
import { creased } from "../../kit/sculpt/creases";
import type { Part } from "../../kit/sculpt/sculpture";
import { egg, layer, limb, melt, ring, rope, textured, thicker, turned, within } from "../../kit/sculpt/shapes";
import { being, beingSkeleton, both, brawny, fists, GOLD, ragged } from "../beings";
import { SPIRIT } from "../heads";

/**
 * Builds a tall figure in a long coat whose head has no face, only a veil of mail with two glowing
 * hollows under a felt hat. One night dye runs through trunk, sleeves and coat skirt, and each
 * adds its own ornament or none. Waist and neck heights read from the skeleton place the clothing,
 * and the head parts are modelled round the head joint and set in place by put. The body, head and
 * fists end up as separate pieces in being.
 */
export function shadowGuard(): Figure {
  const skeleton = beingSkeleton({ shoulders: 0.192, trunk: 0.46, arm: 0.5, legs: 1.08 });
  const body = brawny(skeleton, { chest: 1.05, belly: 0.86, upperArm: 0.86, forearm: 0.9, thigh: 0.84, shin: 0.84 });
  const waist = skeleton.sculptedJoint("spine_01")[1];
  const neck = skeleton.sculptedJoint("neck_01")[1];
  // Shared by the seat, the coat skirt and the sash, so that the clothing round the hips moves as
  // one.
  const hips = carrySkirt(skeleton, body, waist, 0.1);
  const night = dye("#141a2c", "#35486a", "#8097ac");
  const border = {
    ground: cloth(DYES.indigo),
    figure: cloth(DYES.turquoise),
    heart: GOLD,
    line: cloth(DYES.turquoise),
  };
  const coat = cloth(night, {
    // The border starts at the hem height of 0.18 and is 0.09 high, which is why the test stops at
    // 0.27. Moving the hem means changing all three, and the hem given to ragged as well.
    over: (x, y, z) => (y < 0.27 ? kilim(border, Math.atan2(x, z) * 0.24, y - 0.18, 0.09) : null),
  });
  const leather = hide(DYES.indigo, { rough: 0.5 });
  const frogs: Paint = {
    ...cloth(night),
    // Gold bars across the chest, 0.013 high in every 0.046. They reach 0.085 to each side at the
    // neck and shrink by 0.12 for each unit below it, so 0.3 lower they reach 0.049. The second
    // remainder keeps the result from 0 to 0.046 even where y is negative.
    over: (x, y, z) =>
      z > 0.05 && Math.abs(x) < 0.085 - (neck - y) * 0.12 && ((y % 0.046) + 0.046) % 0.046 < 0.013 ? GOLD : null,
  };
  // The pauldron stands outside the loop over SIDES and names "r", so one shoulder alone is
  // armoured. Trousers and seat share a cloth because the coat skirt is open and they show through
  // the gap.
  const parts: Part[] = [
    { shape: creased(thicker(body.trunk, 0.008)), paint: frogs, carry: body.carry.trunk },
    ...SIDES.flatMap((side): Part[] => [
      trousers(body, side, cloth(DYES.indigo), 0.36, 0.016),
      ...boot(skeleton, body, side, leather, 0.42, 0.6),
      { shape: body.arm[side], paint: cloth(night), carry: body.carry.arm[side] },
      sleeve(skeleton, body, side, cloth(night), 1.5, 0.016),
      cuff(skeleton, body, side, metal(DYES.iron), 0.25, 0.98, 0.018),
    ]),
    seat(hips, cloth(DYES.indigo), 0.66),
    {
      shape: ragged(
        skirt({
          top: waist + 0.02,
          hem: 0.18,
          waist: 0.15,
          flare: 0.285,
          oval: 0.9,
          folds: 8,
          depth: 0.02,
          open: 0.34,
          lift: 0.04,
        }),
        0.18,
        0.05,
        24,
      ),
      paint: coat,
      carry: hips,
    },
    ...sash(skeleton, body, hips, cloth(DYES.wine), waist, 0.05, 0.3),
    ...pauldron(skeleton, body, "r", metal(DYES.iron), 1.12, 2, GOLD),
    {
      shape: textured(
        within(
          thicker(melt(0.03, limb([0, neck - 0.04, -0.01], [0, neck + 0.05, 0], 0.06)), 0.022),
          layer(neck - 0.05, neck + 0.055),
        ),
        fleece,
        0.01,
      ),
      paint: cloth(DYES.walnut),
      carry: body.carry.trunk,
    },
  ];
  // Head parts below use units from before this scale of 1.12. The hat's falling end starts at y =
  // 0.3 with a radius of 0.085, so it reaches down to 0.215 and sinks into the standing wall,
  // which ends at 0.27.
  const put = onHead(skeleton, 1.12);
  const head = rigid(skeleton, "Head");
  // The felt stands up in front, breaks over, and falls down the back.
  const felt = melt(
    0.02,
    turned(
      [0, 0, -0.006],
      [
        [0.108, 0.14],
        [0.106, 0.2],
        [0.098, 0.27],
      ],
      1.08,
      0.007,
    ),
    rope(
      [
        [0, 0.3, -0.005],
        [0, 0.325, -0.08],
        [0, 0.25, -0.155],
        [0, 0.1, -0.17],
        [0, -0.04, -0.155],
      ],
      [0.085, 0.075, 0.06, 0.052, 0.045],
    ),
  );
  const veil = within(
    egg([0, 0.06, 0], [0.106, 0.15, 0.118]),
    {
      // The lower edge is a wave, between -0.04 in the middle of the face and -0.08 at x = 0.045,
      // repeating about every 0.09. The box goes down to -0.09 so that the deepest scallops are
      // not cut off. The upper edge at 0.145 is hidden by the gold ring, centred at 0.152 and
      // 0.0135 thick.
      distance: (x, y) => Math.max(-0.06 + 0.02 * Math.cos(x * 70) - y, y - 0.145),
      box: { min: [-1, -0.09, -1], max: [1, 0.15, 1] },
    },
    0.008,
  );
  // The eyes are marked carve, so they are sunk into the veil instead of standing out from it, and
  // the SPIRIT paint colours the hollows. Creases go on the felt after put, so their depth of
  // 0.005 is not enlarged by the head scale.
  return being("shadow_guard", skeleton, [
    { name: "body", parts, grain: 0.0088, triangles: 5400 },
    {
      name: "head",
      grain: 0.006,
      triangles: 2300,
      sharpness: 1.4,
      parts: [
        { shape: put(veil), paint: mail(dye("#22222e", "#66707c", "#c4c9be")), carry: head },
        {
          shape: put(both(egg([0.037, 0.094, 0.118], [0.02, 0.0085, 0.02]))),
          paint: SPIRIT,
          carry: head,
          carve: true,
          melt: 0.002,
        },
        {
          shape: creased(put(felt), { depth: 0.005 }),
          paint: cloth(dye("#5d6272", "#c3c6c0", "#fbf5e4"), { rough: 0.97 }),
          carry: head,
        },
        { shape: put(ring([0, 0.152, -0.006], 0.109, 0.0135, 1.08)), paint: GOLD, carry: head },
        {
          shape: put(
            melt(
              0.004,
              limb([0, 0.16, 0.118], [0, 0.27, 0.124], 0.014, 0.01),
              egg([0, 0.3, 0.128], [0.012, 0.04, 0.012]),
            ),
          ),
          paint: GOLD,
          carry: head,
        },
      ],
    },
    ...fists(skeleton, body, leather, 1.08),
  ]);
}
