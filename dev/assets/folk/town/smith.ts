/** The smith: forearms like anvils, a beard tied out of the fire's way. */

import { bareSkin, face, onHead, strands } from "../../bodies/anatomy";
import { cuff } from "../../bodies/armour";
import { carrySkirt, skirt } from "../../bodies/drape";
import { boot, seat, sleeve, trousers } from "../../bodies/garments";
import { SIDES } from "../../bodies/human";
import type { Figure } from "../../kit/file/figure";
import { cloth, DYES, dye, hide, type Paint } from "../../kit/paint/dyes";
import { rigid } from "../../kit/rig/weights";
import { creased } from "../../kit/sculpt/creases";
import type { Part } from "../../kit/sculpt/sculpture";
import {
  ball,
  block,
  egg,
  layer,
  limb,
  melt,
  placed,
  ring,
  rope,
  type Shape,
  softMax,
  thicker,
  within,
} from "../../kit/sculpt/shapes";
import { euler } from "../../kit/vector";
import { being, beingSkeleton, both, brawny, COPPER, fists, IRON } from "../beings";
import { held, TOWN_HEIGHT, WOOD } from "./held";

/**
 * Builds the smith from shapes given as distances, negative inside and positive outside, and hands
 * them to being in named groups. The skeleton comes first and a body is fitted to it; joint
 * heights read back from the skeleton then place belt, bib and straps, so these follow a change in
 * proportions. A part joins a shape to a paint and to a carry, the weights that tie it to bones.
 * Body and head get separate grain and triangle budgets, and the fists and hammer are appended as
 * further entries.
 */
export function smith(): Figure {
  const skeleton = beingSkeleton({ shoulders: 0.232, trunk: 0.45, arm: 0.47, legs: 0.94, stride: 1.15 });
  const body = brawny(skeleton, { chest: 1.32, belly: 1.28, upperArm: 1.26, forearm: 1.62, thigh: 1.1, shin: 1.08 });
  const waist = skeleton.sculptedJoint("spine_01")[1] - 0.02;
  const neck = skeleton.sculptedJoint("neck_01")[1];
  // Seat, apron and tongs share these weights, so they swing together when the legs move. Giving
  // one of them the trunk's weights would let it slide against the others.
  const hips = carrySkirt(skeleton, body, waist, 0.15);
  const skin = bareSkin(dye("#7c3320", "#c97a4a", "#f2b282"));
  // Two upright seams at x = ±0.115 and a level one at y = 0.46, each 0.012 wide, are painted in
  // bone cloth; null leaves the leather showing. Bib and apron both use this paint, so the upright
  // seams line up across the belt.
  const scorched: Paint = hide(DYES.leather, {
    over: (x, y) => (Math.abs(Math.abs(x) - 0.115) < 0.006 || Math.abs(y - 0.46) < 0.006 ? cloth(DYES.bone) : null),
  });
  // A mask that is later intersected with the thickened trunk. The top edge lies at neck - 0.11
  // with a half-width of 0.1, and below neck - 0.12 the sides spread by 0.35 per unit: 0.2 further
  // down the half-width is 0.17. The z term keeps it to the front, and the lower edge at waist -
  // 0.05 ends behind the belt and apron.
  const bib: Shape = {
    distance: (x, y, z) =>
      softMax(
        softMax(Math.abs(x) - 0.1 - 0.35 * Math.max(0, neck - 0.12 - y), y - neck + 0.11, 0.02),
        Math.max(waist - 0.05 - y, 0.02 - z),
        0.01,
      ),
    box: { min: [-0.3, waist - 0.06, 0], max: [0.3, neck, 9] },
  };
  // Folding x with the inner Math.abs gives two bands from one formula, each 0.028 wide and
  // centred on |x| = 0.088 at neck height, 0.103 at their lower end. They stop at neck - 0.15,
  // which is 0.04 below the bib's top edge, so no gap shows where they meet. Having no z term,
  // they run over the back as well.
  const straps: Shape = {
    distance: (x, y) => Math.max(Math.abs(Math.abs(x) - 0.088 - 0.1 * (neck - y)) - 0.014, neck - 0.15 - y),
    box: { min: [-9, neck - 0.16, -9], max: [9, 9, 9] },
  };
  // Open at the back, where the fire is not.
  const apron = placed(
    skirt({ top: waist + 0.02, hem: 0.3, waist: 0.182, flare: 0.25, oval: 0.88, folds: 5, depth: 0.01, open: 1.5 }),
    { turn: euler(0, 180, 0), at: [0, 0, 0] },
  );
  // Layers over the trunk are kept apart by their thickness: straps 0.02, bib 0.024, belt 0.036.
  // Equal values would make surfaces coincide and the paints fight. Shirt and trouser top are one
  // shape whose colour changes at waist - 0.02, a line the belt hides because it spans waist ±
  // 0.025.
  const parts: Part[] = [
    {
      shape: creased(body.trunk),
      paint: cloth(DYES.madder, { over: (_x, y) => (y < waist - 0.02 ? cloth(DYES.indigo) : null) }),
      carry: body.carry.trunk,
    },
    ...SIDES.flatMap((side): Part[] => [
      trousers(body, side, cloth(DYES.indigo), 0.26),
      ...boot(skeleton, body, side, hide(DYES.walnut), 0.3, 0.3),
      { shape: body.arm[side], paint: skin, carry: body.carry.arm[side] },
      sleeve(skeleton, body, side, cloth(DYES.madder), 0.62, 0.018),
      cuff(skeleton, body, side, hide(DYES.walnut), 0.7, 0.97, 0.01),
    ]),
    seat(hips, cloth(DYES.indigo), 0.55),
    { shape: within(thicker(body.trunk, 0.02), straps, 0.008), paint: hide(DYES.walnut), carry: body.carry.trunk },
    { shape: within(thicker(body.trunk, 0.024), bib, 0.01), paint: scorched, carry: body.carry.trunk },
    { shape: apron, paint: scorched, carry: hips },
    {
      shape: within(thicker(body.trunk, 0.036), layer(waist - 0.025, waist + 0.025), 0.01),
      paint: hide(DYES.walnut),
      carry: body.carry.trunk,
    },
    { shape: block([0.02, waist, 0.182], [0.034, 0.03, 0.014], 0.008), paint: COPPER, carry: body.carry.trunk },
    // Tongs in the belt.
    {
      shape: melt(
        0.004,
        limb([0.19, waist + 0.09, 0.03], [0.215, waist - 0.2, 0.05], 0.0095),
        limb([0.2, waist + 0.09, 0.055], [0.21, waist - 0.2, 0.015], 0.0095),
      ),
      paint: IRON,
      carry: hips,
    },
  ];
  // The 1.18 must equal the scale passed to face below, or beard, moustache and headband would no
  // longer fit the head.
  const put = onHead(skeleton, 1.18);
  const head = rigid(skeleton, "Head");
  const hair = strands(dye("#2a120b", "#7a3c1c", "#c57b3d"));
  // The braid is two ropes, one ending at y = -0.085 and the next starting at -0.1; the copper
  // ring at -0.092 covers that join. Moving either end means moving the ring too.
  const beard = melt(
    0.014,
    egg([0, 0.01, 0.07], [0.062, 0.05, 0.045]),
    both(
      rope(
        [
          [0.08, 0.09, 0],
          [0.078, 0.035, 0.035],
          [0.04, -0.01, 0.07],
        ],
        [0.016, 0.028, 0.034],
      ),
    ),
    rope(
      [
        [0, -0.02, 0.09],
        [0, -0.085, 0.115],
      ],
      [0.044, 0.026],
    ),
    rope(
      [
        [0, -0.1, 0.118],
        [0, -0.16, 0.118],
        [0.004, -0.2, 0.11],
      ],
      [0.026, 0.026, 0.005],
    ),
  );
  // The knot sits where the ring passes behind the head: 0.1 * 1.12 = 0.112 back from z = -0.006
  // gives -0.118. The tails are not mirrored, so they hang to one side.
  const band = melt(
    0.004,
    ring([0, 0.156, -0.006], 0.1, 0.017, 1.12),
    rope(
      [
        [-0.03, 0.155, -0.118],
        [-0.05, 0.1, -0.15],
        [-0.045, 0.03, -0.145],
      ],
      [0.014, 0.018, 0.02],
    ),
    ball([-0.02, 0.155, -0.118], 0.022),
  );
  // Modelled around its own origin, with the haft running from -0.14 to 0.26 along y, and placed
  // in the right hand by held. The 1.26 given there matches the fists, so grip and haft stay in
  // proportion.
  const hammer = [
    { shape: limb([0, -0.14, 0], [0, 0.26, 0], 0.0165, 0.0145), paint: WOOD },
    {
      shape: melt(
        0.006,
        block([0, 0.29, 0.005], [0.04, 0.042, 0.085], 0.012),
        block([0, 0.29, 0.085], [0.046, 0.048, 0.014], 0.008),
      ),
      paint: IRON,
    },
    { shape: ring([0, 0.243, 0], 0.016, 0.007), paint: COPPER },
  ];
  return being(
    "smith",
    skeleton,
    [
      { name: "body", parts, grain: 0.0088, triangles: 5200 },
      {
        name: "head",
        grain: 0.0052,
        triangles: 2800,
        sharpness: 1.5,
        parts: [
          ...face(skeleton, 1.18, {
            skin,
            hair: dye("#2a120b", "#7a3c1c", "#c57b3d"),
            iris: DYES.walnut,
            nose: 1.3,
            brows: 1.6,
            stern: 6,
          }),
          { shape: put(beard), paint: hair, carry: head, melt: 0.004 },
          {
            shape: put(
              both(
                rope(
                  [
                    [0.002, 0.048, 0.119],
                    [0.034, 0.04, 0.113],
                    [0.066, 0.012, 0.088],
                  ],
                  [0.013, 0.017, 0.006],
                ),
              ),
            ),
            paint: hair,
            carry: head,
          },
          { shape: put(ring([0, -0.092, 0.117], 0.02, 0.0085)), paint: COPPER, carry: head },
          { shape: put(band), paint: cloth(DYES.ochre), carry: head },
        ],
      },
      ...fists(skeleton, body, skin, 1.26),
      held(skeleton, "r", hammer, 1.26, "hammer", 420),
    ],
    TOWN_HEIGHT,
  );
}
