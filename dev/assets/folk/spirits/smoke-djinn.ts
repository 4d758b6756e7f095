/** A djinn: a lord above, smoke below. Gold rings that someone once forged to hold him. */

import { onHead, strands } from "../../bodies/anatomy";
import { cuff } from "../../bodies/armour";
import { carrySkirt } from "../../bodies/drape";
import { sash, turban } from "../../bodies/garments";
import { SIDES } from "../../bodies/human";
import type { Figure } from "../../kit/file/figure";
import { cloth, DYES, dye, hide, metal } from "../../kit/paint/dyes";
import type { Skeleton } from "../../kit/rig/skeleton";
import { rigid } from "../../kit/rig/weights";
import type { Part } from "../../kit/sculpt/sculpture";
import { egg, placed, ring, rope, softMax, solid, thicker, within } from "../../kit/sculpt/shapes";
import { clamp, euler, lerp, smoothstep, type Vec3 } from "../../kit/vector";
import { being, beingSkeleton, both, brawny, fists, GOLD } from "../beings";
import { ogreHead, SPIRIT } from "../heads";

/**
 * Builds the djinn as one figure: a broad trunk with banded arms, standing on a column of smoke
 * where legs would be. The skeleton comes first, and the body, the waist and neck heights and the
 * weights for the smoke are read from it. Solids, paints and weights are then paired into body
 * parts and head parts, which go to being together with the fists. The smoke's shape and its paint
 * each compute the same twist by height, so the two have to be changed together.
 */
export function smokeDjinn(): Figure {
  const skeleton = beingSkeleton({ shoulders: 0.246, trunk: 0.48, arm: 0.52, legs: 1 });
  // Thigh and shin are sized though no part draws a leg; body still goes on to carrySkirt, sash
  // and fists.
  const body = brawny(skeleton, { chest: 1.36, belly: 0.94, upperArm: 1.25, forearm: 1.35, thigh: 0.8, shin: 0.7 });
  const waist = skeleton.sculptedJoint("spine_01")[1] - 0.02;
  const neck = skeleton.sculptedJoint("neck_01")[1];
  const skin = hide(dye("#173450", "#4a8ca6", "#aee3d8"), { rough: 0.5 });
  // The smoke turns as it rises, and hangs together by its own weight.
  const top = waist + 0.02;
  const cloud = solid(
    (x, y, z) => {
      const t = clamp((top - y) / top);
      // Both offsets shrink to nothing with t, so the column leaves the waist dead centre and can
      // stray further as it goes down. At the ground, t = 1, its centre lies near x = -0.04, z =
      // -0.065.
      const cx = 0.085 * Math.sin(t * 5.8) * t,
        cz = 0.05 * Math.cos(t * 4.4) * t - 0.05 * t;
      const px = x - cx,
        pz = z - cz;
      const around = Math.atan2(px, pz);
      // Three ridges run round the column, and the 9 turns them by 3 radians, nearly half a turn,
      // between top and ground.
      const swirl = Math.cos(around * 3 + t * 9);
      // Without the swirl the radius is 0.15 at the top, 0.215 by t = 0.26, 0.075 at t = 0.84 and
      // 0.225 at the ground. The swirl fades in from zero so the upper rim stays even where it
      // meets the trunk. At the narrowest point it takes off about 0.024, which leaves roughly
      // 0.05 of smoke.
      const radius =
        lerp(0.15, 0.215, smoothstep(0, 0.26, t)) -
        0.14 * smoothstep(0.3, 0.84, t) +
        (0.034 - 0.012 * t) * swirl * smoothstep(0, 0.16, t) +
        0.15 * smoothstep(0.84, 1, t) ** 2;
      // Ridges and flare make this value change faster than true distance, which the 0.6 tempers.
      return softMax((Math.hypot(px, pz / 0.92) - radius) * 0.6, Math.max(0.004 - y, y - top), 0.02);
    },
    [-0.32, 0, -0.34],
    [0.32, top + 0.01, 0.3],
  );
  const smoke = cloth(dye("#1b2450", "#4b6ea0", "#a9d8d4"), {
    rough: 0.9,
    over: (x, y, z) => {
      const t = (top - y) / top;
      // The angle is taken about the upright axis, not the swaying centre, so streaks keep beside
      // the ridges near the top and drift from them lower down.
      const line = Math.sin(Math.atan2(x, z) * 3 + t * 9 + 1.2);
      const mist = cloth(dye("#2a4a74", "#78a9bd", "#d2efe2"), { rough: 0.9 });
      // The glow has to be tested first, since a line above 0.93 also passes 0.62. Null keeps the
      // base cloth.
      return line > 0.93 ? { ...SPIRIT, glow: 0.5 } : t > 0.86 + 0.05 * line || line > 0.62 ? mist : null;
    },
  });
  const legs = carrySkirt(skeleton, body, waist, 0.9);
  const parts: Part[] = [
    { shape: body.trunk, paint: skin, carry: body.carry.trunk },
    ...SIDES.flatMap((side): Part[] => [
      { shape: body.arm[side], paint: skin, carry: body.carry.arm[side], melt: 0.04 },
      cuff(skeleton, body, side, GOLD, 0.5, 0.98, 0.014),
      cuff(skeleton, body, side, metal(DYES.turquoise, { metal: 0.2, rough: 0.3 }), 0.64, 0.84, 0.02),
      {
        shape: within(
          thicker(body.arm[side], 0.012),
          {
            // A ball of radius 0.085 round the middle of the upper arm cuts a short shell out of
            // the thickened arm.
            distance: (x, y, z) =>
              Math.hypot(
                x - armpoint(skeleton, side)[0],
                y - armpoint(skeleton, side)[1],
                z - armpoint(skeleton, side)[2],
              ) - 0.085,
            box: thicker(body.arm[side], 0).box,
          },
          0.01,
        ),
        paint: {
          ...GOLD,
          // The factors 0.64 and -0.77 form nearly a unit vector, so this measures distance from a
          // slanted plane: 0.03 straight up gives 0.019 and stays gold, 0.04 gives 0.026 and turns
          // to skin. Using |x| mirrors the slant on the other arm.
          over: (x, y) =>
            Math.abs(
              (y - armpoint(skeleton, side)[1]) * 0.64 + (Math.abs(x) - Math.abs(armpoint(skeleton, side)[0])) * -0.77,
            ) > 0.022
              ? skin
              : null,
        },
        carry: body.carry.arm[side],
      },
    ]),
    { shape: cloud, paint: smoke, carry: legs, melt: 0.03 },
    ...sash(skeleton, body, legs, cloth(DYES.madder), waist, 0.055, -0.26),
    {
      shape: placed(ring([0, 0, 0], 0.118, 0.02, 0.86), { turn: euler(18, 0, 0), at: [0, neck - 0.04, 0.006] }),
      paint: GOLD,
      carry: body.carry.trunk,
    },
    {
      shape: egg([0, neck - 0.14, 0.135], [0.034, 0.042, 0.02]),
      paint: { ...SPIRIT, glow: 0.8 },
      carry: body.carry.trunk,
    },
  ];
  // The same 1.12 goes to ogreHead; if they differ, beard and turban no longer fit the head.
  const put = onHead(skeleton, 1.12);
  const head = rigid(skeleton, "Head");
  const beard = rope(
    [
      [0, -0.01, 0.1],
      [0.004, -0.08, 0.125],
      [0.012, -0.15, 0.115],
      [0, -0.19, 0.15],
    ],
    [0.034, 0.028, 0.018, 0.003],
  );
  const tail = rope(
    [
      [0, 0.26, -0.01],
      [0, 0.33, -0.02],
      [0.01, 0.37, -0.09],
      [0.02, 0.29, -0.17],
      [0.01, 0.17, -0.19],
    ],
    [0.03, 0.024, 0.034, 0.03, 0.004],
  );
  return being("smoke_djinn", skeleton, [
    { name: "body", parts, grain: 0.0092, triangles: 4800 },
    {
      name: "head",
      grain: 0.0056,
      triangles: 2500,
      sharpness: 1.4,
      parts: [
        ...ogreHead(skeleton, 1.12, { skin, eye: SPIRIT, jaw: 0.95, tusks: 0.25, ears: 0.9, nose: 1.15 }),
        { shape: put(beard), paint: strands(dye("#14152e", "#2d3460", "#5e79a8"), 160), carry: head },
        {
          shape: put(
            both(
              rope(
                [
                  [0.004, 0.044, 0.118],
                  [0.05, 0.03, 0.105],
                  [0.095, 0.062, 0.09],
                ],
                [0.01, 0.012, 0.003],
              ),
            ),
          ),
          paint: strands(dye("#14152e", "#2d3460", "#5e79a8"), 160),
          carry: head,
        },
        { shape: put(turban([0, 0.19, -0.008], [0.125, 0.07, 0.13], 5)), paint: cloth(DYES.saffron), carry: head },
        { shape: put(egg([0, 0.2, 0.125], [0.02, 0.027, 0.014])), paint: { ...SPIRIT, glow: 0.8 }, carry: head },
        { shape: put(tail), paint: strands(dye("#14152e", "#2d3460", "#5e79a8"), 160), carry: head },
        { shape: put(ring([0, 0.285, -0.012], 0.03, 0.012)), paint: GOLD, carry: head },
      ],
    },
    ...fists(skeleton, body, skin, 1.2),
  ]);
}

/**
 * Halfway between shoulder and elbow joints. It may stand below smokeDjinn because it is read only
 * when that function runs.
 */
const armpoint = (skeleton: Skeleton, side: "l" | "r"): Vec3 => {
  const a = skeleton.sculptedJoint(`upperarm_${side}`),
    b = skeleton.sculptedJoint(`lowerarm_${side}`);
  return [lerp(a[0], b[0], 0.5), lerp(a[1], b[1], 0.5), lerp(a[2], b[2], 0.5)];
};
