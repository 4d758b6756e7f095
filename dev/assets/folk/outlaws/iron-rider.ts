/** An iron rider: a face of metal with a moustache of metal, and a crest of horsehair. */

import { onHead, strands } from "../../bodies/anatomy";
import { cuff, mail, pauldron, plates } from "../../bodies/armour";
import { cape, carrySkirt, skirt } from "../../bodies/drape";
import { boot, sleeve } from "../../bodies/garments";
import { SIDES } from "../../bodies/human";
import type { Figure } from "../../kit/file/figure";
import { cloth, DYES, dye, hide, metal } from "../../kit/paint/dyes";
import { kilim, seljukStar } from "../../kit/paint/ornaments";
import { rigid } from "../../kit/rig/weights";
import type { Part } from "../../kit/sculpt/sculpture";
import { egg, layer, limb, melt, rope, textured, thicker, turned, within } from "../../kit/sculpt/shapes";
import { being, beingSkeleton, both, brawny, fists, GOLD } from "../beings";
import { EMBER } from "../heads";

/**
 * Builds an armoured figure from distance-field shapes, each paired with a paint and a carry that
 * ties it to the skeleton. The skeleton comes first, the body is fleshed out from it, and waist,
 * neck and hips are measured from those, so the armour follows a change of proportions. Body parts
 * are modelled in the figure's own space; head parts are modelled around the head joint and moved
 * there by put. Paint functions see figure coordinates in both cases. The body, head, cape and
 * fists go to being as separate pieces.
 */
export function ironRider(): Figure {
  const skeleton = beingSkeleton({ shoulders: 0.245, trunk: 0.47, arm: 0.48, legs: 0.98, stride: 1.15 });
  const body = brawny(skeleton, { chest: 1.42, belly: 1.2, upperArm: 1.15, forearm: 1.2, thigh: 1.12, shin: 1.15 });
  const waist = skeleton.sculptedJoint("spine_01")[1] - 0.01;
  const neck = skeleton.sculptedJoint("neck_01")[1];
  // Both skirts, the cloth one and the shorter one of plates, take this same carry, so the two
  // layers move together over the legs.
  const hips = carrySkirt(skeleton, body, waist, 0.15);
  const iron = metal(dye("#2c2228", "#84786e", "#e8dabd"), { rough: 0.46, metal: 0.65 });
  const scales = plates(iron, cloth(DYES.wine), 0.044, 0.052, 0.17);
  const border = { ground: cloth(DYES.wine), figure: GOLD, heart: cloth(DYES.turquoise), line: GOLD };
  const skirtCloth = cloth(DYES.wine, {
    // The angle times 0.25 gives a length along the cloth, and y - 0.3 counts up from the hem,
    // which is also 0.3. At y = 0.35 the border is read at half its height; from 0.4 up, null
    // leaves plain wine.
    over: (x, y, z) => (y < 0.4 ? kilim(border, Math.atan2(x, z) * 0.25, y - 0.3, 0.1) : null),
  });
  const parts: Part[] = [
    { shape: thicker(body.trunk, 0.018), paint: scales, carry: body.carry.trunk },
    ...SIDES.flatMap((side): Part[] => [
      { shape: thicker(body.leg[side], 0.012), paint: mail(DYES.iron), carry: body.carry.leg[side], melt: 0.03 },
      ...boot(skeleton, body, side, iron, 0.3, 0.2),
      {
        shape: within(
          thicker(body.leg[side], 0.03),
          {
            // Each term is negative on the side to keep and the largest one decides, so a point
            // must pass all three: above 0.13, in front of z = -0.01, and below an edge that
            // climbs from 0.4 at z = 0 to 0.43 at z = 0.1. That leaves a plate over the front of
            // the shin.
            distance: (_x, y, z) => Math.max(0.13 - y, y - 0.4 - 0.3 * z, -0.01 - z),
            box: { min: [-9, 0.12, -9], max: [9, 0.46, 9] },
          },
          0.01,
        ),
        paint: iron,
        carry: body.carry.leg[side],
      },
      { shape: body.arm[side], paint: mail(DYES.iron), carry: body.carry.arm[side] },
      sleeve(skeleton, body, side, mail(DYES.iron), 1.5, 0.014),
      ...[0.12, 0.36, 0.6, 0.84].map((t) => cuff(skeleton, body, side, iron, t, t + 0.2, 0.024 - 0.008 * t)),
      ...pauldron(skeleton, body, side, iron, 1.55, 3, GOLD),
    ]),
    {
      shape: skirt({
        top: waist + 0.02,
        hem: 0.3,
        waist: 0.175,
        flare: 0.31,
        oval: 0.88,
        folds: 8,
        depth: 0.016,
        open: 0.24,
      }),
      paint: skirtCloth,
      carry: hips,
    },
    {
      shape: skirt({
        top: waist + 0.03,
        hem: 0.48,
        waist: 0.196,
        flare: 0.3,
        oval: 0.9,
        folds: 6,
        depth: 0.004,
        open: 0.4,
      }),
      paint: scales,
      carry: hips,
    },
    {
      shape: within(thicker(body.trunk, 0.04), layer(waist - 0.032, waist + 0.032), 0.01),
      paint: {
        ...hide(DYES.walnut),
        // Adding 9 keeps the remainder positive for negative angles, since % takes the sign of its
        // left side. Taking off half of 0.075 centres a star in each tile. At the front the angle
        // is 0 and 9 is 120 whole tiles, so the middle of the belly falls between two stars.
        over: (x, y, z) =>
          seljukStar(((Math.atan2(x, z) * 0.19 + 9) % 0.075) - 0.0375, y - waist, 0.024) < 0 ? GOLD : null,
      },
      carry: body.carry.trunk,
    },
    {
      shape: within(
        thicker(limb([0, neck - 0.06, -0.01], [0, neck + 0.06, 0], 0.085), 0.01),
        layer(neck - 0.08, neck + 0.045),
        0.01,
      ),
      paint: iron,
      carry: body.carry.trunk,
    },
  ];
  const put = onHead(skeleton, 1.18);
  const head = rigid(skeleton, "Head");
  // Eye height in figure space, for the mask's paint. The 1.18 is the scale given to onHead and
  // must change with it, here and in that paint.
  const eyes = skeleton.sculptedJoint("Head")[1] + 0.092 * 1.18;
  const mask = within(
    melt(0.03, egg([0, 0.1, 0], [0.103, 0.12, 0.118]), egg([0, 0.03, 0.045], [0.075, 0.075, 0.082])),
    {
      distance: (_x, y, z) => Math.max(-0.05 - y, y - 0.17, -0.06 - z),
      box: { min: [-1, -0.05, -0.06], max: [1, 0.17, 1] },
    },
    0.01,
  );
  // Only the half on the +x side; both mirrors it. It starts at x = 0.003 with a radius of 0.01,
  // so the two halves run into each other under the nose.
  const whisker = rope(
    [
      [0.003, 0.046, 0.128],
      [0.044, 0.04, 0.12],
      [0.086, 0.07, 0.096],
    ],
    [0.01, 0.0135, 0.004],
  );
  const crest = textured(
    {
      distance: (x, y, z) => {
        const r = Math.hypot(y - 0.19, (z + 0.02) * 0.92);
        // A slab 0.038 thick, cut to an arch between radii 0.1 and 0.2 and kept above y = 0.05.
        // After scaling by 0.8, taking off 0.004 swells it by 0.005. Straight above the centre at
        // y = 0.38, r is 0.19, the largest term is -0.01 and the result is -0.012, which is
        // inside.
        return Math.max(Math.abs(x) - 0.019, r - 0.2, 0.1 - r, -0.2 - y * 0.4 + 0.04, -(y - 0.2) - 0.15) * 0.8 - 0.004;
      },
      box: { min: [-0.035, 0.04, -0.26], max: [0.035, 0.4, 0.21] },
    },
    (_x, y, z) => 0.003 * Math.cos(Math.atan2(y - 0.19, z + 0.02) * 46),
    0.004,
  );
  return being("iron_rider", skeleton, [
    { name: "body", parts, grain: 0.0092, triangles: 6000 },
    {
      name: "head",
      grain: 0.0058,
      triangles: 2600,
      sharpness: 1.4,
      parts: [
        {
          shape: put(
            turned(
              [0, 0, -0.006],
              [
                [0.112, 0.13],
                [0.113, 0.18],
                [0.1, 0.225],
                [0.066, 0.262],
                [0.02, 0.282],
              ],
              1.1,
              0.006,
            ),
          ),
          paint: iron,
          carry: head,
        },
        {
          shape: put(
            within(
              egg([0, 0.07, -0.03], [0.122, 0.15, 0.118]),
              {
                // Keeps only the back of the hood, up to z = 0.01. The mask begins at z = -0.06,
                // so the two overlap and no gap shows at the side of the head.
                distance: (_x, y, z) => Math.max(-0.07 - y, y - 0.15, z - 0.01),
                box: { min: [-1, -0.08, -1], max: [1, 0.15, 0.02] },
              },
              0.01,
            ),
          ),
          paint: mail(DYES.iron),
          carry: head,
        },
        {
          shape: put(mask),
          paint: metal(dye("#5b3418", "#b98a4c", "#f6dc9e"), {
            rough: 0.36,
            // Math.abs folds both eyes onto one test. Dividing by 1.18 returns to head units,
            // where each eye is an ellipse 0.037 from the middle, 0.019 in half width and, through
            // the factor 2.3, about 0.008 in half height. The z test keeps the glow off the back.
            over: (x, y, z) =>
              z > 0.05 && Math.hypot(Math.abs(x) / 1.18 - 0.037, ((y - eyes) / 1.18) * 2.3) < 0.019 ? EMBER : null,
          }),
          carry: head,
        },
        {
          shape: put(
            rope(
              [
                [-0.07, 0.116, 0.088],
                [-0.036, 0.126, 0.112],
                [0, 0.113, 0.12],
                [0.036, 0.126, 0.112],
                [0.07, 0.116, 0.088],
              ],
              [0.007, 0.01, 0.009, 0.01, 0.007],
            ),
          ),
          paint: GOLD,
          carry: head,
          melt: 0.004,
        },
        { shape: put(limb([0, 0.11, 0.116], [0, 0.064, 0.134], 0.009, 0.014)), paint: GOLD, carry: head, melt: 0.008 },
        { shape: put(both(whisker)), paint: GOLD, carry: head, melt: 0.002 },
        { shape: put(crest), paint: strands(DYES.madder, 150), carry: head },
      ],
    },
    cape(
      skeleton,
      cloth(DYES.madder, { over: (x, y) => (y < 0.42 ? kilim(border, x, y - 0.31, 0.11) : null) }),
      0.31,
      [0.17, 0.27],
      6,
      0.1,
    ),
    ...fists(skeleton, body, hide(DYES.walnut), 1.24),
  ]);
}
