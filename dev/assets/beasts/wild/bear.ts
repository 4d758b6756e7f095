/** The old bear of the mountains: a hill of shoulders, small eyes, paws like bread shovels. */

import type { Figure } from "../../kit/file/figure";
import { DYES, dye, hide, type Paint } from "../../kit/paint/dyes";
import { noise } from "../../kit/paint/solid-noise";
import { blended, rigid } from "../../kit/rig/weights";
import type { Part } from "../../kit/sculpt/sculpture";
import { ball, egg, limb, rope, type Shape } from "../../kit/sculpt/shapes";
import { smoothstep, type Vec3 } from "../../kit/vector";
import { Clay, claws, type Girth, testBend } from "../build";
import { flesh, ramp } from "../flesh";
import { BOUND_FALLS, prowl } from "../prowl";
import { type BodyPlan, LEGS, quadrupedSkeleton } from "../quadruped";

export const BEAR_PLAN: BodyPlan = {
  hips: [0, 0.8, -0.38],
  middle: [0, 0.86, -0.02],
  chest: [0, 0.9, 0.3],
  neck: [[0, 1.04, 0.5]],
  head: [0, 1.13, 0.64],
  jaw: [0, 1.07, 0.76],
  tail: [
    [0, 0.9, -0.6],
    [0, 0.84, -0.69],
  ],
  fore: {
    root: [0.22, 0.82, 0.3],
    ankle: [0.25, 0.1, 0.33],
    bones: [0.26, 0.28, 0.2],
    sole: [0, -0.1, 0.06],
    knee: [0, 0, -1],
  },
  hind: {
    root: [0.2, 0.78, -0.4],
    ankle: [0.235, 0.1, -0.47],
    bones: [0.28, 0.27, 0.18],
    sole: [0, -0.1, 0.06],
    knee: [0, 0, 1],
  },
};

const GIRTH: Girth = {
  hips: [0.28, 0.3],
  waist: [0.29, 0.3],
  chest: [0.3, 0.33],
  neck: [0.29, 0.26, 0.2],
  tail: [0.1, 0.06, 0.045],
  fore: [0.17, 0.14, 0.115, 0.11],
  hind: [0.21, 0.155, 0.115, 0.11],
  paw: [0.125, 0.072, 0.155],
  melt: 0.09,
};

export const BEAR_CLIPS = prowl({
  leg: 0.8,
  pace: { speed: 2.3, seconds: 0.76, ground: 0.38, falls: BOUND_FALLS, lift: 0.16, fold: 44 },
  bounds: true,
  tail: [0, 6],
  tailBones: 1,
  neck: 10,
  weight: 1,
  side: 0.3,
  breath: 3.4,
});

export function bear(): Figure {
  const skeleton = quadrupedSkeleton(BEAR_PLAN);
  const clay = new Clay(BEAR_PLAN, skeleton, 0.1).body(GIRTH);
  const { head, spine } = clay;
  const jaw = blended(
    head,
    rigid(skeleton, "jaw"),
    (_x, y, z) => smoothstep(0.76, 0.86, z) * smoothstep(1.075, 1.05, y),
  );

  clay.add(egg([0, 1.14, 0.24], [0.2, 0.17, 0.26]), spine, 0.12);
  clay.add(egg([0, 0.66, 0.02], [0.25, 0.16, 0.4]), spine, 0.1);
  clay.add(egg([0, 1.18, 0.73], [0.18, 0.165, 0.175]), head, 0.07);
  clay.add(limb([0, 1.145, 0.82], [0, 1.105, 0.99], 0.096, 0.074), head, 0.05);
  clay.add(limb([0, 1.06, 0.78], [0, 1.035, 0.945], 0.07, 0.05), jaw, 0.016);
  for (const s of [1, -1]) {
    clay.add(egg([0.12 * s, 1.13, 0.71], [0.085, 0.1, 0.1]), head, 0.05);
    clay.add(
      rope(
        [
          [0.04 * s, 1.235, 0.885],
          [0.09 * s, 1.25, 0.85],
          [0.135 * s, 1.215, 0.79],
        ],
        [0.022, 0.032, 0.02],
      ),
      head,
      0.025,
    );
    clay.add(egg([0.145 * s, 1.32, 0.67], [0.058, 0.066, 0.034]), head, 0.02);
  }
  // Shag: locks that hang from the flanks, the elbows, the cheeks and the hump.
  const lock = (from: Vec3, way: Vec3, thick: number, carry = spine) => {
    const mid: Vec3 = [from[0] + way[0] * 0.55, from[1] + way[1] * 0.5, from[2] + way[2] * 0.5];
    clay.add(
      rope([from, mid, [from[0] + way[0] * 0.9, from[1] + way[1], from[2] + way[2]]], [thick, thick * 0.8, 0.008]),
      carry,
      0.03,
    );
  };
  for (const s of [1, -1]) {
    for (let i = 0; i < 6; i++)
      lock([0.235 * s, 0.72 - 0.02 * (i % 2), 0.22 - i * 0.115], [0.035 * s, -0.2 - 0.03 * (i % 3), -0.07], 0.07);
    for (let i = 0; i < 4; i++) lock([0.2 * s, 1.08 - i * 0.075, 0.55 + 0.015 * i], [0.07 * s, -0.13, -0.13], 0.07);
    lock([0.15 * s, 1.13, 0.7], [0.09 * s, -0.13, -0.05], 0.058, head);
    lock([0.26 * s, 0.5, 0.24], [0.02 * s, -0.12, -0.11], 0.07, clay.legCarry(s > 0 ? "fl" : "fr"));
    lock([0.24 * s, 0.55, -0.52], [0.02 * s, -0.15, -0.1], 0.08, clay.legCarry(s > 0 ? "hl" : "hr"));
  }
  for (let i = 0; i < 4; i++)
    lock([0.04 * (i % 2 ? 1 : -1), 1.25 - i * 0.045, 0.3 - i * 0.12], [0, 0.035, -0.17], 0.075);

  const parts: Part[] = [flesh(clay.muscles, fur())];
  const put = (shape: Shape, paint: Paint, carry = head, soft?: number) =>
    parts.push({ shape, paint, carry, ...(soft === undefined ? {} : { melt: soft }) });
  put(
    egg([0, 1.128, 1.055], [0.05, 0.038, 0.03]),
    hide(dye("#120c0d", "#2c1d1c", "#6a4a42"), { rough: 0.25 }),
    head,
    0.006,
  );
  for (const s of [1, -1]) {
    const pupil = hide(dye("#120808", "#1c0e0c", "#3a2018"), { brush: 0, rough: 0.1 });
    put(
      ball([0.078 * s, 1.2, 0.88], 0.026),
      hide(dye("#5a2608", "#c8701c", "#ffc860"), {
        rough: 0.15,
        brush: 0,
        over: (x, y, z) => (Math.hypot(Math.abs(x) - 0.08, y - 1.202, z - 0.905) < 0.014 ? pupil : null),
      }),
    );
    for (const [z, long] of [
      [0.985, 0.055],
      [0.93, 0.03],
    ] as const)
      put(
        limb([0.046 * s, 1.085, z], [0.048 * s, 1.085 - long, z + 0.006], 0.014, 0.004),
        hide(DYES.bone, { rough: 0.35 }),
      );
  }
  const horn = hide(dye("#2c1d14", "#7a5c40", "#d8b98c"), { rough: 0.4 });
  for (const id of LEGS)
    for (const claw of claws(BEAR_PLAN, id, GIRTH.paw, id[0] === "f" ? 0.095 : 0.07))
      put(claw, horn, rigid(skeleton, `foot_${id}`));

  return {
    name: "bear",
    skeleton,
    pieces: [{ name: "bear", parts, grain: 0.0112, triangles: 8500 }],
    testPose: testBend(BEAR_PLAN),
    height: 1.386,
  };
}

/** Walnut brown, honey on the hump and the brow, darker legs, a pale collar as mountain bears wear it. */
function fur(): Paint {
  const relief = (x: number, y: number, z: number) => 0.0016 * noise(x * 70, y * 34, z * 40);
  const middle = hide(dye("#2e1a10", "#74482a", "#bd854e"), { rough: 0.88, relief });
  const toLegs = ramp(middle, hide(dye("#190e0c", "#3c251a", "#7a5438"), { rough: 0.88 }));
  const toHoney = ramp(middle, hide(dye("#6a4018", "#bb833f", "#f2c888"), { rough: 0.88 }));
  return {
    ...middle,
    over: (x, y, z) => {
      const ragged = 0.05 * noise(x * 20, y * 20, z * 14);
      const collar =
        z > 0.3
          ? smoothstep(0.055, 0.03, Math.abs(y - 0.82 - x * x * 2.6 + ragged * 0.3)) *
            smoothstep(0.27, 0.2, Math.abs(x))
          : 0;
      const muzzle = smoothstep(0.82, 0.94, z);
      const hump = smoothstep(1.1, 1.3, y + ragged) * 0.7;
      const light = Math.max(collar, muzzle, hump);
      if (light > 0.04) return toHoney(light);
      return toLegs(smoothstep(0.62, 0.3, y + ragged));
    },
  };
}
