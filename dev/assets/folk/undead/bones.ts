/** A body of bones: ribs, a spine with its knobs, long bones that end in knuckles. */

import { SIDES } from "../../bodies/human";
import { dye, hide, type Paint } from "../../kit/paint/dyes";
import { noise } from "../../kit/paint/solid-noise";
import type { Skeleton } from "../../kit/rig/skeleton";
import { along, rigid } from "../../kit/rig/weights";
import type { Part } from "../../kit/sculpt/sculpture";
import { ball, egg, limb, melt, rope, type Shape } from "../../kit/sculpt/shapes";
import { add, lerp, mix, type Vec3 } from "../../kit/vector";
import { both, paw } from "../beings";

/**
 * Supplies the bone paint and a function that turns a skeleton's joints into a set of bone parts.
 * Positions start from the joints, with small fixed offsets for thickness and curve, so the bones
 * adapt to taller or broader figures. The rib cage and spine, the pelvis and the limbs are
 * separate parts because they follow different joints. Feet are included; hands are left to the
 * caller.
 */
export const BONE: Paint = hide(dye("#6b4c2c", "#d3b98a", "#fbecc8"), {
  rough: 0.75,
  // The noise runs slower along y, 25 against 70, so the marks are 2.8 times longer in height than
  // across and read as grain.
  relief: (x, y, z) => 0.0016 * noise(x * 70, y * 25, z * 70),
});

/**
 * The factor wide stretches the ribs sideways and leaves spine, pelvis and limbs as they are. At
 * 1.08 the ribs sit 8 percent further out.
 */
export function bones(skeleton: Skeleton, wide = 1): Part[] {
  const joint = (name: string) => skeleton.sculptedJoint(name);
  // The cast fixes the length that map loses, so the names must stay in the same order as the
  // variables on the left.
  const [pelvis, low, ribs, neck] = ["pelvis", "spine_01", "spine_02", "neck_01"].map(joint) as [
    Vec3,
    Vec3,
    Vec3,
    Vec3,
  ];
  const trunk = along(skeleton, ["pelvis", "spine_01", "spine_02", "neck_01"], 0.05);
  const top = joint("upperarm_l")[1];
  // Half hoops on the positive x side, mirrored later by both. They are 0.043 apart, and the sine
  // makes the cage swell and narrow again: radii of about 0.117, 0.128, 0.129, 0.120 and 0.104
  // from top to bottom when wide is 1.
  const hoops = [0, 1, 2, 3, 4].map((i) => {
    const y = top - 0.035 - i * 0.043;
    const r = (0.108 + 0.022 * Math.sin((i + 0.6) * 0.72)) * wide;
    return rope(
      [
        [0, y + 0.016, -0.085],
        [r, y + 0.012, -0.055],
        [r * 1.1, y - 0.012, 0.03],
        [r * 0.62, y - 0.03, 0.1],
        [0.014, y - 0.022, 0.112],
      ],
      [0.0115, 0.0125, 0.0125, 0.0115, 0.0105],
    );
  });
  // Knobs are spread evenly with both ends included, since i / 3 runs from 0 to 1. Their radius of
  // 0.029 exceeds the spine's 0.022 at its thickest, so they stand out.
  const column = melt(
    0.012,
    rope(
      [
        [0, pelvis[1], -0.03],
        [0, low[1], -0.02],
        [0, ribs[1], -0.05],
        [0, top, -0.07],
        [0, neck[1] + 0.05, neck[2]],
      ],
      [0.022, 0.0185, 0.02, 0.02, 0.0185],
    ),
    ...[0, 1, 2, 3].map((i) => ball([0, lerp(pelvis[1] + 0.05, ribs[1], i / 3), -0.026], 0.029)),
  );
  const basin = melt(
    0.02,
    both(
      melt(
        0.02,
        egg([0.062, pelvis[1] + 0.02, -0.01], [0.06, 0.058, 0.045]),
        ball([0.07, pelvis[1] - 0.04, 0.01], 0.034),
      ),
    ),
    egg([0, pelvis[1] + 0.005, -0.045], [0.04, 0.055, 0.03]),
  );
  // The ends are thicker than the shaft, which gives the knuckles. For r = 0.026 the shaft is
  // 0.0187 and the ends are 0.0325 and 0.0312.
  const long = (a: Vec3, b: Vec3, r: number): Shape =>
    melt(0.02, limb(a, b, r * 0.72), ball(a, r * 1.25), ball(b, r * 1.2));
  return [
    {
      shape: melt(0.008, ...hoops.map(both), column, limb([0, top - 0.02, 0.11], [0, top - 0.16, 0.118], 0.017, 0.012)),
      paint: BONE,
      carry: trunk,
    },
    { shape: basin, paint: BONE, carry: rigid(skeleton, "pelvis"), melt: 0.02 },
    ...SIDES.flatMap((side): Part[] => {
      const [c, s, e, w] = ["clavicle", "upperarm", "lowerarm", "hand"].map((n) => joint(`${n}_${side}`)) as [
        Vec3,
        Vec3,
        Vec3,
        Vec3,
      ];
      const [h, k, f] = ["thigh", "calf", "foot"].map((n) => joint(`${n}_${side}`)) as [Vec3, Vec3, Vec3];
      // Joint positions already lie on the proper side; the sign is needed for offsets across the
      // body, here the thin second shin bone, which must stay on the outer side of both legs.
      const o = side === "l" ? 1 : -1;
      const arm = along(skeleton, [`clavicle_${side}`, `upperarm_${side}`, `lowerarm_${side}`, `hand_${side}`], 0.02);
      const leg = along(skeleton, [`thigh_${side}`, `calf_${side}`, `foot_${side}`], 0.02);
      // The forearm's two rods are about 0.03 apart at the elbow, with radii of 0.0135. A small
      // melt of 0.006 keeps the groove between them; a larger one would fuse them into a single
      // bone.
      return [
        {
          shape: melt(
            0.012,
            rope([add(c, [0, 0, 0.08]), add(mix(c, s, 0.5), [0, 0.016, 0.06]), s], [0.013, 0.0125, 0.016]),
            egg(add(mix(c, s, 0.45), [0, -0.05, -0.065]), [0.05, 0.062, 0.016]),
          ),
          paint: BONE,
          carry: arm,
        },
        { shape: long(s, e, 0.026), paint: BONE, carry: arm },
        {
          shape: melt(
            0.006,
            limb(add(e, [0, 0.012, 0.008]), add(w, [0, 0.01, 0.012]), 0.0135),
            limb(add(e, [0, -0.012, -0.01]), add(w, [0, -0.01, -0.012]), 0.0135),
            ball(w, 0.026),
          ),
          paint: BONE,
          carry: arm,
          melt: 0.006,
        },
        { shape: long(h, k, 0.03), paint: BONE, carry: leg },
        {
          shape: melt(
            0.012,
            limb(k, f, 0.021, 0.018),
            ball(add(k, [0, 0.004, 0.016]), 0.033),
            limb(add(k, [o * 0.022, -0.03, -0.01]), add(f, [o * 0.016, 0.02, -0.006]), 0.0095),
          ),
          paint: BONE,
          carry: leg,
        },
        ...paw(skeleton, side, BONE, BONE, 0.86),
      ];
    }),
  ];
}
