/** A stone man of the steppe graves, cup in hand for a thousand years, until someone woke him. */

import { onHead } from "../../bodies/anatomy";
import { SIDES } from "../../bodies/human";
import type { Figure } from "../../kit/file/figure";
import { cloth, dye, hide, type Paint } from "../../kit/paint/dyes";
import { seljukStar } from "../../kit/paint/ornaments";
import { noise } from "../../kit/paint/solid-noise";
import { rigid } from "../../kit/rig/weights";
import type { Part } from "../../kit/sculpt/sculpture";
import { block, cut, egg, layer, limb, melt, placed, rope, type Shape, textured } from "../../kit/sculpt/shapes";
import { add, euler, mix, type Vec3 } from "../../kit/vector";
import { being, beingSkeleton, both, brawny, fists } from "../beings";

/**
 * Assembles the stone_man figure out of separate rough stones, most of them placed by joint
 * positions of one skeleton and each tied to a single bone. One stone paint covers nearly all of
 * it and works by position, adding a glowing star, glowing cracks and moss. Paint and shape
 * helpers come first, then the body list, then the head in its own coordinates, and last the
 * fists.
 */
export function stoneMan(): Figure {
  const skeleton = beingSkeleton({
    shoulders: 0.285,
    trunk: 0.46,
    arm: 0.54,
    legs: 0.76,
    stride: 1.45,
    stoop: [0, -0.1, 0.04],
  });
  // Only the fists use this body; trunk and limbs are stones of their own.
  const person = brawny(skeleton, {});
  const joint = (name: string) => skeleton.sculptedJoint(name);
  const neck = joint("upperarm_l")[1];
  const light: Paint = { dye: dye("#c25f12", "#ffb347", "#fff0b0"), rough: 0.5, metal: 0, glow: 1, brush: 0.2 };
  const moss = cloth(dye("#37351f", "#787342", "#b8a96c"), { rough: 1 });
  const middle: Vec3 = [0, neck - 0.14, 0];
  // Noise close to zero forms thin winding sheets, which show as lines on a surface. The second,
  // coarser noise keeps them to some patches.
  const crack = (x: number, y: number, z: number) =>
    Math.abs(noise(x * 9 + 3, y * 9, z * 9)) < 0.022 && noise(x * 3, y * 3 + 7, z * 3) > 0.12;
  const stone: Paint = hide(dye("#4c3a33", "#a08a74", "#e6d5b6"), {
    rough: 0.92,
    relief: (x, y, z) => 0.0012 * noise(x * 60, y * 60, z * 60) + 0.0015 * noise(x * 24, y * 24, z * 24),
    // The first match wins: star, crack, moss, then bare stone for null. The star shows only in
    // front of z 0.1, as an outline and a disc of radius 0.03. Moss needs noise above 0.84 at y
    // 0.75, above 0.42 at 1.05 and above 0 at 1.35, so it gathers on the upper parts.
    over: (x, y, z) => {
      if (z > 0.1 && Math.hypot(x, y - middle[1]) < 0.125) {
        const star = seljukStar(x, y - middle[1], 0.1);
        if (Math.abs(star) < 0.009 || Math.hypot(x, y - middle[1]) < 0.03) return light;
      }
      if (crack(x, y, z)) return light;
      return noise(x * 7, y * 7 + 3, z * 7) + (y - 1.05) * 1.4 > 0.42 ? moss : null;
    },
  });
  // The noise is read after a stone has been placed, so stones of the same shape still get bumps
  // of their own.
  const rough = (shape: Shape): Shape =>
    textured(shape, (x, y, z) => 0.011 * noise(x * 9, y * 9, z * 9) + 0.002 * noise(x * 30, y * 30, z * 30), 0.02);
  // The block is turned about its own centre, in degrees, and only then moved to its place; half
  // gives half the length of its sides.
  const boulder = (at: Vec3, half: Vec3, turn: Vec3, soft = 0.045): Shape =>
    rough(placed(block([0, 0, 0], half, soft), { turn: euler(...turn), at }));
  const parts: Part[] = [
    {
      shape: boulder([0, neck - 0.12, -0.01], [0.27, 0.19, 0.17], [4, 0, 3], 0.075),
      paint: stone,
      carry: rigid(skeleton, "spine_02"),
    },
    {
      shape: boulder([0, joint("spine_01")[1] + 0.02, 0], [0.17, 0.1, 0.13], [0, 8, -4]),
      paint: stone,
      carry: rigid(skeleton, "spine_01"),
    },
    {
      shape: boulder([0, joint("pelvis")[1] - 0.01, 0], [0.2, 0.095, 0.145], [0, -6, 3]),
      paint: stone,
      carry: rigid(skeleton, "pelvis"),
    },
    ...SIDES.flatMap((side): Part[] => {
      // Mirrors a side: left is +1. Turns about y and z change sign with it, while those about x
      // stay the same.
      const o = side === "l" ? 1 : -1;
      const [s, e, w] = [joint(`upperarm_${side}`), joint(`lowerarm_${side}`), joint(`hand_${side}`)];
      const [h, k, f] = [joint(`thigh_${side}`), joint(`calf_${side}`), joint(`foot_${side}`)];
      // Each stone follows one bone whole, so stones shift against each other at a joint and never
      // bend. The foot, before roughening, reaches down to 0.045 - 0.055 = -0.01, and the cut at
      // 0.002 gives it a flat sole.
      return [
        {
          shape: boulder(add(s, [o * 0.02, 0.03, 0]), [0.115, 0.1, 0.115], [8, 0, o * -22]),
          paint: stone,
          carry: rigid(skeleton, `upperarm_${side}`),
        },
        {
          shape: rough(limb(mix(s, e, 0.35), mix(s, e, 0.85), 0.07, 0.062)),
          paint: stone,
          carry: rigid(skeleton, `upperarm_${side}`),
        },
        {
          shape: boulder(mix(e, w, 0.52), [0.15, 0.092, 0.095], [0, o * 14, o * -50], 0.05),
          paint: stone,
          carry: rigid(skeleton, `lowerarm_${side}`),
        },
        {
          shape: rough(limb(mix(h, k, 0.15), mix(h, k, 0.8), 0.095, 0.085)),
          paint: stone,
          carry: rigid(skeleton, `thigh_${side}`),
        },
        {
          shape: boulder([k[0], (k[1] + f[1]) / 2 + 0.01, k[2]], [0.092, 0.13, 0.095], [0, o * 10, 0]),
          paint: stone,
          carry: rigid(skeleton, `calf_${side}`),
        },
        {
          shape: cut(boulder([f[0], 0.045, f[2] + 0.05], [0.1, 0.055, 0.15], [0, o * 8, 0], 0.035), layer(-1, 0.002)),
          paint: stone,
          carry: rigid(skeleton, `foot_${side}`),
        },
      ];
    }),
  ];
  const put = onHead(skeleton, 1.3);
  const head = rigid(skeleton, "Head");
  // Starts at x 0.003 with a radius of 0.012, so it crosses the middle and joins its mirror image.
  const whisker = rope(
    [
      [0.003, 0.048, 0.115],
      [0.045, 0.042, 0.108],
      [0.082, 0.062, 0.08],
    ],
    [0.012, 0.015, 0.004],
  );
  // The eyes are carved with the light paint, so their hollows glow. The fists keep the stone
  // paint but replace its over: cracks run on by the same function, while star and moss are left
  // out.
  return being("stone_man", skeleton, [
    { name: "body", parts, grain: 0.01, triangles: 4600 },
    {
      name: "head",
      grain: 0.0065,
      triangles: 1500,
      sharpness: 1.3,
      parts: [
        {
          shape: put(
            rough(
              melt(
                0.02,
                block([0, 0.085, 0], [0.095, 0.125, 0.1], 0.055),
                block([0, 0.2, -0.004], [0.102, 0.028, 0.106], 0.02),
              ),
            ),
          ),
          paint: stone,
          carry: head,
        },
        {
          shape: put(
            rope(
              [
                [-0.07, 0.124, 0.088],
                [0, 0.112, 0.108],
                [0.07, 0.124, 0.088],
              ],
              [0.013, 0.013, 0.013],
            ),
          ),
          paint: stone,
          carry: head,
          melt: 0.01,
        },
        { shape: put(limb([0, 0.11, 0.104], [0, 0.062, 0.118], 0.0105, 0.018)), paint: stone, carry: head, melt: 0.01 },
        {
          shape: put(both(egg([0.037, 0.094, 0.104], [0.021, 0.0105, 0.012]))),
          paint: light,
          carry: head,
          carve: true,
          melt: 0.003,
        },
        { shape: put(both(whisker)), paint: stone, carry: head, melt: 0.004 },
      ],
    },
    ...fists(skeleton, person, { ...stone, over: (x, y, z) => (crack(x, y, z) ? light : null) }, 1.62),
  ]);
}
