/** The fire lizard of the ash fields: low, broad, with a frill, a sail of thorns and a heavy tail. */

import type { Figure } from "../../kit/file/figure";
import { DYES, dye, hide, type Paint } from "../../kit/paint/dyes";
import { noise } from "../../kit/paint/solid-noise";
import { blended, rigid } from "../../kit/rig/weights";
import type { Part } from "../../kit/sculpt/sculpture";
import { ball, egg, limb, rope, type Shape } from "../../kit/sculpt/shapes";
import { smoothstep, type Vec3 } from "../../kit/vector";
import { Clay, claws, type Girth, testBend } from "../build";
import { flesh, ramp } from "../flesh";
import { prowl, TROT_FALLS } from "../prowl";
import { type BodyPlan, LEGS, quadrupedSkeleton } from "../quadruped";

/**
 * The ankles stand far outside the roots, 0.37 against 0.12 in front, and the knee vectors point
 * mostly upwards, which gives the sprawling stance. The fore bones add up to 0.38 for a distance
 * of about 0.33, so the leg has slack to bend. As with the hound, ankle height and sole offset
 * cancel to 0.
 */
export const LIZARD_PLAN: BodyPlan = {
  hips: [0, 0.25, -0.26],
  middle: [0, 0.26, 0],
  chest: [0, 0.27, 0.24],
  neck: [[0, 0.33, 0.4]],
  head: [0, 0.4, 0.52],
  jaw: [0, 0.37, 0.58],
  tail: [
    [0, 0.24, -0.42],
    [0, 0.19, -0.6],
    [0, 0.13, -0.78],
    [0, 0.1, -0.95],
    [0, 0.12, -1.14],
  ],
  fore: {
    root: [0.12, 0.25, 0.22],
    ankle: [0.37, 0.045, 0.28],
    bones: [0.15, 0.16, 0.07],
    sole: [0.01, -0.045, 0.03],
    knee: [0.3, 1, -0.5],
    axis: [0, 0, 1],
  },
  hind: {
    root: [0.11, 0.24, -0.25],
    ankle: [0.39, 0.045, -0.27],
    bones: [0.17, 0.18, 0.08],
    sole: [0.01, -0.045, 0.03],
    knee: [0.3, 1, 0.6],
    axis: [0, 0, 1],
  },
};

/**
 * Each trunk girth is wider than it is high and the waist is the widest at 0.175, so the belly
 * bulges sideways.
 */
const GIRTH: Girth = {
  hips: [0.14, 0.115],
  waist: [0.175, 0.125],
  chest: [0.165, 0.135],
  neck: [0.13, 0.115, 0.09],
  tail: [0.11, 0.1, 0.08, 0.06, 0.04, 0.008],
  fore: [0.075, 0.058, 0.045, 0.042],
  hind: [0.09, 0.066, 0.048, 0.044],
  paw: [0.062, 0.032, 0.07],
  melt: 0.05,
};

export const LIZARD_CLIPS = prowl({
  leg: 0.32,
  pace: { speed: 2.7, seconds: 0.4, ground: 0.4, falls: TROT_FALLS, lift: 0.1, fold: 34 },
  bounds: true,
  tail: [0, 13],
  tailBones: 4,
  neck: 3,
  weight: 0,
  side: 0.13,
  breath: 2.8,
});

export function lizard(): Figure {
  const skeleton = quadrupedSkeleton(LIZARD_PLAN);
  const clay = new Clay(LIZARD_PLAN, skeleton, 0.06).body(GIRTH);
  const { head, spine, tail } = clay;
  // The change from skull to jaw lies in a thin layer: at full z share a point at y 0.383 stays
  // with the head, one at 0.3765 goes half with the jaw, and one at 0.37 goes wholly. Moving the
  // mouth means moving these edges and the two muzzle eggs together.
  const jaw = blended(
    head,
    rigid(skeleton, "jaw"),
    (_x, y, z) => smoothstep(0.55, 0.62, z) * smoothstep(0.383, 0.37, y),
  );

  clay.add(egg([0, 0.42, 0.56], [0.105, 0.075, 0.11]), head, 0.04);
  clay.add(egg([0, 0.41, 0.68], [0.075, 0.05, 0.12]), head, 0.035);
  // The small melt of 0.008 keeps the mouth line between this lower jaw and the snout above it.
  clay.add(egg([0, 0.365, 0.665], [0.07, 0.03, 0.125]), jaw, 0.008);
  // Mirrored ridges above the eyes, and a small bump on each side of the snout's tip.
  for (const s of [1, -1]) {
    clay.add(
      rope(
        [
          [0.05 * s, 0.465, 0.66],
          [0.082 * s, 0.48, 0.61],
          [0.095 * s, 0.475, 0.54],
        ],
        [0.018, 0.026, 0.014],
      ),
      head,
      0.016,
    );
    clay.add(ball([0.034 * s, 0.445, 0.775], 0.018), head, 0.02);
  }

  const parts: Part[] = [flesh(clay.muscles, scales())];
  const put = (shape: Shape, paint: Paint, carry = head, soft?: number) =>
    parts.push({ shape, paint, carry, ...(soft === undefined ? {} : { melt: soft }) });
  // One horn paint serves the crown, the thorns and the claws.
  const horn = hide(dye("#2e2017", "#8c7250", "#e0c594"), { rough: 0.45 });
  // A crown of horns over the neck, then thorns down to the tail, tall over the shoulders.
  for (const s of [1, -1])
    for (const [i, [x, y, long]] of (
      [
        [0.045, 0.48, 0.13],
        [0.085, 0.445, 0.15],
        [0.1, 0.395, 0.13],
      ] as const
    ).entries())
      put(
        rope(
          [
            [x * s, y, 0.52],
            [x * 1.6 * s, y + 0.03 - i * 0.02, 0.47],
            [x * 2 * s, y + 0.05 - i * 0.035, 0.5 - long],
          ],
          [0.028, 0.022, 0.004],
        ),
        horn,
        head,
        0.012,
      );
  // Feet of the thorns from neck to tail. Their number is tied to the height curve below, which
  // divides by 14.
  const back: readonly Vec3[] = [
    [0, 0.42, 0.41],
    [0, 0.4, 0.31],
    [0, 0.385, 0.2],
    [0, 0.375, 0.09],
    [0, 0.36, -0.02],
    [0, 0.35, -0.13],
    [0, 0.34, -0.24],
    [0, 0.32, -0.36],
    [0, 0.27, -0.48],
    [0, 0.23, -0.59],
    [0, 0.2, -0.69],
    [0, 0.17, -0.79],
  ];
  // Thorns behind z -0.3 ride on the tail, here from the eighth point at -0.36 on, and the others
  // on the spine. Each foot starts 0.02 below its point so that it is sunk in the skin, and the
  // tip leans back by 0.075.
  back.forEach((at, i) => {
    // Heights run from about 0.07 at the first thorn to 0.17 at the sixth and 0.03 at the last.
    // The angle must stay below half a turn: a thirteenth point would make the sine negative, and
    // a negative number to the power 1.5 is NaN.
    const tall = 0.15 * Math.sin(((i + 2.2) / 14) * Math.PI) ** 1.5 + 0.02;
    put(
      rope(
        [
          [0, at[1] - 0.02, at[2] + 0.02],
          [0.006 * (i % 2 ? 1 : -1), at[1] + tall * 0.6, at[2] - 0.015],
          [0, at[1] + tall, at[2] - 0.075],
        ],
        [0.03, 0.02, 0.004],
      ),
      horn,
      at[2] < -0.3 ? tail : spine,
      0.01,
    );
  });
  for (const s of [1, -1]) {
    const slit = hide(dye("#120808", "#1c0e0c", "#3a2018"), { brush: 0, rough: 0.1 });
    put(
      ball([0.074 * s, 0.45, 0.62], 0.022),
      hide(dye("#8a3c0c", "#f2a22c", "#ffe88a"), {
        glow: 0.8,
        rough: 0.15,
        brush: 0,
        // The test looks at z alone, so the dark band runs from top to bottom of the eye as a slit
        // 0.009 wide.
        over: (_x, _y, z) => (Math.abs(z - 0.628) < 0.0045 ? slit : null),
      }),
    );
    // Upper teeth follow the narrowing snout: x goes from 0.062 down to 0.035 while z goes from
    // 0.66 to 0.762.
    for (let i = 0; i < 4; i++)
      put(
        limb(
          [(0.062 - i * 0.009) * s, 0.388, 0.66 + i * 0.034],
          [(0.064 - i * 0.009) * s, 0.365, 0.664 + i * 0.034],
          0.0085,
          0.002,
        ),
        hide(DYES.bone, { rough: 0.35 }),
      );
  }
  for (const id of LEGS)
    for (const claw of claws(LIZARD_PLAN, id, GIRTH.paw, 0.04)) put(claw, horn, rigid(skeleton, `foot_${id}`));

  return {
    name: "lizard",
    skeleton,
    pieces: [{ name: "lizard", parts, grain: 0.0086, triangles: 7500 }],
    testPose: testBend(LIZARD_PLAN),
    height: 0.54,
  };
}

/** Height of round overlapping scales; larger along the back. */
export const scaleRelief =
  (size: number, deep: number) =>
  (x: number, y: number, z: number): number => {
    // Rows of scales follow z and slant with height. One unit of u is one row.
    const u = (z + 0.35 * y) / size;
    // The angle round the body times 0.16 stands in for a length, so size 0.032 gives five scales
    // per radian. The floor of 0.02 keeps the second argument above zero, so the angle does not
    // jump at y 0. Odd rows shift by half a scale like bricks, and this also holds for negative
    // rows, where the remainder is -1 and still counts as true.
    const v = Math.atan2(x, Math.max(0.02, Math.abs(y) * 0.5)) * (0.16 / size) + (Math.floor(u) % 2 ? 0.5 : 0);
    const a = u - Math.floor(u) - 0.5,
      b = v - Math.floor(v) - 0.5;
    // With a and b measured from the middle of a scale, the height is the full depth there and
    // falls to -0.1 of it at the corners, before the noise.
    return deep * (1 - 2.2 * (a * a + b * b)) + deep * 0.25 * noise(x * 40, y * 40, z * 40);
  };

/** Pale and warm, because the client lays the skin's colour over it: dark plates above, a light belly below. */
export function scales(light = 0): Paint {
  const relief = scaleRelief(0.032, 0.0018);
  const middle = hide(dye("#1e1512", "#6a5542", "#b89c7e"), { rough: 0.5, relief });
  const toBack = ramp(middle, hide(dye("#0c0807", "#2a201a", "#64523f"), { rough: 0.45 }));
  const toBelly = ramp(middle, hide(dye("#4a3a2c", "#a68c68", "#e0c69c"), { rough: 0.6 }));
  return {
    ...middle,
    over: (x, y, z) => {
      const ragged = 0.03 * noise(x * 18, y * 18, z * 18);
      // Cross bands about 0.15 apart along z; the noise inside the sine bends them so they don't
      // look ruled.
      const band = 0.5 + 0.5 * Math.sin(z * 42 + 5 * noise(x * 6, y * 6, z * 6));
      const aside = Math.abs(x);
      // The tail sinks towards the ground, so its height is lifted for this test: at z -0.95 by
      // 0.27, which lets its upper side still count as back. The bands weaken the dark to 0.55 at
      // most, so it never breaks up fully.
      const top =
        smoothstep(0.28, 0.38, y + ragged - aside * 0.25 + Math.max(0, -0.35 - z) * 0.45) * (0.55 + 0.45 * band);
      // The test uses the share before light is taken off, so light changes how dark the plates
      // are but not where they end.
      if (top > 0.04) return toBack(top - light);
      // The raised head is lowered for this test: at z 0.6 a throat at y 0.34 counts as 0.20 and
      // so still gets some of the pale belly.
      return toBelly(
        smoothstep(0.22, 0.16, y + ragged - Math.max(0, z - 0.4) * 0.7 + Math.max(0, -0.35 - z) * 0.3) *
          smoothstep(0.16, 0.1, aside),
      );
    },
  };
}
