/** The sand scorpion: shears before it, plates over its back, and the sting held high above. */

import type { Figure } from "../../kit/file/figure";
import { dye, hide, type Paint } from "../../kit/paint/dyes";
import { noise } from "../../kit/paint/solid-noise";
import { along, rigid } from "../../kit/rig/weights";
import type { Part } from "../../kit/sculpt/sculpture";
import { ball, egg, limb, rope, type Shape } from "../../kit/sculpt/shapes";
import { mirrorX, smoothstep, type Vec3 } from "../../kit/vector";
import { type CrawlerPlan, crawl, crawlerJoints, crawlerSkeleton, legCarry } from "../crawler";
import { flesh, type Muscle, ramp } from "../flesh";

/**
 * Six points make five stretches. The first five are bone joints, and the last only marks where
 * the fifth stretch ends.
 */
const TAIL: readonly Vec3[] = [
  [0, 0.32, -0.4],
  [0, 0.46, -0.58],
  [0, 0.66, -0.64],
  [0, 0.85, -0.56],
  [0, 0.95, -0.38],
  [0, 0.93, -0.2],
];
/**
 * Only the arm at positive x is written down; the plan and the shapes mirror it.
 */
const ARM: readonly Vec3[] = [
  [0.13, 0.25, 0.3],
  [0.36, 0.3, 0.42],
  [0.35, 0.28, 0.64],
];

/**
 * The extra bones form chains: the first link of the tail and of each arm hangs on the pelvis and
 * each later one on the link before. The fourth arm joint lies in the middle of the hand and turns
 * the inner finger. Bone names are rebuilt as strings in scorpion() and in the clips, so rename
 * them in all three places. The leg bones are longer than the way to the foot, 0.62 for about 0.44
 * on the first leg, which leaves room for a bent knee.
 */
export const SCORPION_PLAN: CrawlerPlan = {
  body: [0, 0.26, 0],
  legs: [
    { root: [0.14, 0.24, 0.2], foot: [0.5, 0, 0.3], bones: [0.25, 0.37] },
    { root: [0.16, 0.24, 0.08], foot: [0.56, 0, 0.08], bones: [0.26, 0.39] },
    { root: [0.16, 0.24, -0.05], foot: [0.56, 0, -0.16], bones: [0.26, 0.4] },
    { root: [0.14, 0.24, -0.18], foot: [0.48, 0, -0.42], bones: [0.27, 0.4] },
  ],
  more: [
    ...TAIL.slice(0, 5).map((joint, i) => ({ name: `tail_${i + 1}`, parent: i ? `tail_${i}` : "pelvis", joint })),
    ...(["l", "r"] as const).flatMap((side) =>
      [...ARM, [0.35, 0.3, 0.74] as Vec3].map((joint, i) => ({
        name: `arm_${i + 1}_${side}`,
        parent: i ? `arm_${i}_${side}` : "pelvis",
        joint: side === "l" ? joint : mirrorX(joint),
      })),
    ),
  ],
};

/**
 * Shapes are gathered as muscles with their bones and melt widths, then flesh() turns them into
 * one shell. The stinger, the eyes and the mouthparts follow as separate parts with their own
 * paints.
 */
export function scorpion(): Figure {
  const skeleton = crawlerSkeleton(SCORPION_PLAN);
  const trunk = rigid(skeleton, "pelvis");
  // The order of the names is the order of the chain from trunk to tip. The tail beads share this
  // carry, while the bulb and the stinger hang on the last bone alone and stay stiff.
  const tail = along(skeleton, ["pelvis", "tail_1", "tail_2", "tail_3", "tail_4", "tail_5"], 0.03);
  const muscles: Muscle[] = [{ shape: egg([0, 0.25, 0.24], [0.165, 0.085, 0.17]), carry: trunk, melt: 0 }];
  // Plates overlap from the head to the tail.
  for (let i = 0; i < 6; i++)
    muscles.push({
      shape: egg(
        [0, 0.265 + 0.012 * Math.sin(i), 0.16 - i * 0.095],
        [0.205 - Math.abs(i - 2) * 0.016, 0.1 - i * 0.003, 0.078],
      ),
      carry: trunk,
      melt: 0.012,
    });
  // Each bead fills its stretch from 34 to 72 per cent and widens towards the far end, so the tail
  // narrows around the joints. The loop reads the point after its own, so it has to stop one short
  // of the length of TAIL.
  for (let i = 0; i < 5; i++) {
    const a = TAIL[i]!,
      b = TAIL[i + 1]!;
    // x is fixed at 0 because the tail stands in the middle plane.
    const at = (t: number): Vec3 => [0, a[1] + (b[1] - a[1]) * t, a[2] + (b[2] - a[2]) * t];
    muscles.push({ shape: limb(at(0.34), at(0.72), 0.084 - i * 0.004, 0.096 - i * 0.005), carry: tail, melt: 0.01 });
  }
  const sting = rigid(skeleton, "tail_5");
  muscles.push({ shape: egg([0, 0.92, -0.15], [0.08, 0.082, 0.1]), carry: sting, melt: 0.02 });
  // The index picks the leg's bones in legCarry, so it must stay the position in the plan. Each
  // entry yields a left and a right leg.
  SCORPION_PLAN.legs.forEach((leg, i) => {
    for (const right of [false, true]) {
      const [root, knee, foot] = crawlerJoints(leg, right);
      const carry = legCarry(skeleton, i, right);
      muscles.push({ shape: limb(root, knee, 0.045, 0.038), carry, melt: 0.016 });
      // The middle point lies 65 per cent of the way to the foot. A straight line to a foot at y 0
      // would be at 35 per cent of the knee's height there; 42 per cent bows the shin slightly
      // outwards.
      muscles.push({
        shape: rope(
          [knee, [knee[0] * 0.35 + foot[0] * 0.65, knee[1] * 0.42, knee[2] * 0.35 + foot[2] * 0.65], foot],
          [0.042, 0.03, 0.006],
        ),
        carry,
        melt: 0.012,
      });
    }
  });
  // Positive x is the side named "l", the same as in the plan. Swapping the two would tie each arm
  // to the bones of the other.
  for (const s of [1, -1]) {
    const side = s > 0 ? "l" : "r";
    const at = ([x, y, z]: Vec3): Vec3 => [x * s, y, z];
    // This scales thickness and not position, so the left shear is about a fifth stouter than the
    // right but just as long in its middle line.
    const big = s > 0 ? 1.12 : 0.94;
    // The arm bends over the chain, the hand and the outer finger sit stiffly on the third bone,
    // and the inner finger has the fourth to itself so that the shear can open.
    const carry = along(skeleton, ["pelvis", `arm_1_${side}`, `arm_2_${side}`, `arm_3_${side}`], 0.03);
    const hand = rigid(skeleton, `arm_3_${side}`);
    muscles.push({ shape: limb(at(ARM[0]!), at(ARM[1]!), 0.05, 0.055), carry, melt: 0.014 });
    muscles.push({ shape: limb(at(ARM[1]!), at(ARM[2]!), 0.056, 0.055), carry, melt: 0.014 });
    muscles.push({
      shape: egg(at([0.35, 0.29, 0.74]), [0.095 * big, 0.08 * big, 0.115 * big]),
      carry: hand,
      melt: 0.014,
    });
    muscles.push({
      shape: rope(
        [at([0.41, 0.29, 0.8]), at([0.43, 0.3, 0.92]), at([0.345, 0.29, 1.03])],
        [0.052 * big, 0.04 * big, 0.006],
      ),
      carry: hand,
      melt: 0.02,
    });
    // A melt of 0.008 against 0.02 for the outer finger keeps the moving one more clearly apart
    // from the hand.
    muscles.push({
      shape: rope(
        [at([0.29, 0.29, 0.8]), at([0.265, 0.3, 0.89]), at([0.315, 0.29, 0.985])],
        [0.042 * big, 0.032 * big, 0.006],
      ),
      carry: rigid(skeleton, `arm_4_${side}`),
      melt: 0.008,
    });
  }

  const parts: Part[] = [flesh(muscles, shell())];
  const put = (shape: Shape, paint: Paint, carry = trunk, melt?: number) =>
    parts.push({ shape, paint, carry, ...(melt === undefined ? {} : { melt }) });
  // The stinger starts inside the bulb, runs forwards and hooks down from y 0.95 to 0.87.
  put(
    rope(
      [
        [0, 0.94, -0.08],
        [0, 0.95, 0.03],
        [0, 0.87, 0.11],
      ],
      [0.042, 0.026, 0.004],
    ),
    hide(dye("#2c0d0a", "#7c2418", "#e0683c"), { rough: 0.2 }),
    sting,
    0.016,
  );
  const eye = hide(dye("#140a0a", "#2e1612", "#7a4a34"), { rough: 0.08, brush: 0 });
  // Each side has a larger eye near the middle, a smaller one further out and a short mouthpart
  // pointing down and forwards.
  for (const s of [1, -1]) {
    put(ball([0.04 * s, 0.33, 0.3], 0.022), eye);
    put(ball([0.1 * s, 0.3, 0.345], 0.014), eye);
    put(
      limb([0.035 * s, 0.22, 0.39], [0.024 * s, 0.19, 0.45], 0.032, 0.012),
      hide(dye("#4a1c10", "#a85028", "#f0a060"), { rough: 0.35 }),
      trunk,
      0.01,
    );
  }
  return {
    name: "scorpion",
    skeleton,
    pieces: [{ name: "scorpion", parts, grain: 0.0086, triangles: 8000 }],
    testPose: {},
    height: 1.02,
  };
}

/** Amber shell with dark seams and rust at the joints, the shears and the sting. */
function shell(): Paint {
  const relief = (x: number, y: number, z: number) => 0.0012 * noise(x * 45, y * 45, z * 45);
  const middle = hide(dye("#5a2c12", "#c07c38", "#f8cc84"), { rough: 0.36, relief });
  const rust = ramp(middle, hide(dye("#3a100c", "#96341e", "#e4784a"), { rough: 0.32 }));
  const pale = ramp(middle, hide(dye("#9a703c", "#f0d4a0", "#fff4d6"), { rough: 0.5 }));
  return {
    ...middle,
    // The regions are told apart by place, and the first test that fits wins: shears by z, then
    // tail by height, then the plates, then what is left. New shapes that reach past z 0.62 or
    // above y 0.4 would take on the rust of the shears or tail.
    over: (x, y, z) => {
      const aside = Math.abs(x);
      const speckle = 0.25 * noise(x * 30, y * 30, z * 30);
      // Rust begins at z 0.66 and is half at 0.78, so between 0.62 and 0.66 there is speckle
      // alone.
      if (z > 0.62) return rust(smoothstep(0.66, 0.9, z) + speckle * 0.6);
      if (y > 0.4) return rust(smoothstep(0.6, 0.95, y) + speckle * 0.5);
      // A seam along the middle line, full within 0.03 of it, plus a weaker tint on the highest
      // parts. Together they reach at most 0.945 before the speckle.
      if (aside < 0.2 && y > 0.28)
        return rust((smoothstep(0.07, 0.03, aside) + smoothstep(0.3, 0.34, y) * 0.35) * 0.7 + speckle * 0.5);
      // Legs and underside grow paler towards the ground, up to a share of 0.7 at y 0.08 and
      // below.
      return pale(smoothstep(0.18, 0.08, y) * 0.7);
    },
  };
}

/** The tail shoots over the head and straightens: degrees by bone. */
const STAB = [34, 27, 6, -18, -20];

/**
 * Attack and HitReact begin and end on this, so they join the other clips without a jump; Death
 * stays down.
 */
const REST = { body: [0, 0, 0], turn: [0, 0, 0], front: [0, 0, 0], curl: [0] } as const;
/**
 * A single bump: 0 up to from, 1 at top, 0 again after to. For the draw of the attack (0.05, 0.36,
 * 0.5) it gives one half at t 0.43.
 */
const beat = (t: number, from: number, top: number, to: number): number =>
  smoothstep(from, top, t) * (1 - smoothstep(top, to, t));

export const SCORPION_CLIPS = crawl({
  size: 0.55,
  pace: { stride: 0.42, seconds: 0.32 },
  // Adds the turns of tail and arms, while acts below moves the body. The two are timed by hand to
  // match: draw peaks at 0.36 and stab at 0.54, the same moments as the Attack keys, so shift them
  // together.
  more: (clip, t) => {
    // One full turn over the clip, so the sways built on it end where they began and a loop has no
    // seam.
    const turn = Math.PI * 2 * t;
    const draw = clip === "Attack" ? beat(t, 0.05, 0.36, 0.5) : 0;
    const stab = clip === "Attack" ? beat(t, 0.38, 0.54, 0.88) : 0;
    const slack = clip === "Death" ? smoothstep(0.25, 0.9, t) : 0;
    const flinch = clip === "HitReact" ? beat(t, 0, 0.25, 0.9) : 0;
    // The same bend goes to all five tail bones, so it adds up: drawing back by 9 degrees each
    // makes 45 over the tail.
    const bend = -9 * draw - 22 * slack - 7 * flinch;
    // In Idle the fingers open between 0 and 18 degrees twice per loop. In Attack they stand at 36
    // when fully drawn and at 0 when the stab peaks, so the shears shut as the sting lands.
    const pinch = clip === "Idle" ? 9 + 9 * Math.sin(turn * 2) : 10 + 26 * draw - 10 * stab;
    // The sign is turned round for the right side so that both arms spread outwards. The second
    // arm bone turns back by 0.6 of it: 14 degrees out at the root go with 8.4 back at the elbow.
    const wide = 14 * draw + 16 * flinch - 12 * stab;
    const reach = -8 * stab + 3 * Math.sin(turn);
    // The sway reaches each tail bone 0.7 radians later than the one before, so it runs from root
    // to tip like a wave. STAB counts from 0 but the bones from 1. The right arm reaches less and
    // sits 2 degrees off, which keeps the pair from moving as a mirror image.
    return {
      ...Object.fromEntries(
        [1, 2, 3, 4, 5].map((i) => [
          `tail_${i}`,
          [bend + STAB[i - 1]! * stab + 2.2 * Math.sin(turn - i * 0.7), 2.5 * Math.sin(turn - i * 0.5), 0] as Vec3,
        ]),
      ),
      arm_1_l: [reach, wide, 0],
      arm_1_r: [reach * 0.7 - 2, -wide, 0],
      arm_2_l: [-4 * Math.sin(turn + 1), -wide * 0.6, 0],
      arm_2_r: [4 * Math.sin(turn + 1), wide * 0.6, 0],
      arm_4_l: [0, -pinch, 0],
      arm_4_r: [0, pinch, 0],
    };
  },
  acts: {
    Attack: {
      seconds: 1,
      keys: [
        { at: 0, set: REST },
        { at: 0.36, set: { body: [0, -0.05, -0.14], turn: [-7, 0, 0] } },
        { at: 0.54, set: { body: [0, 0.07, 0.2], turn: [11, 0, 0], front: [0, 0, 0.08] } },
        { at: 0.7, set: { body: [0, 0.02, 0.14], turn: [6, 0, 0], front: [0, 0, 0.05] } },
        { at: 1, set: REST },
      ],
    },
    HitReact: {
      seconds: 0.45,
      keys: [
        { at: 0, set: REST },
        { at: 0.25, set: { body: [0.04, -0.08, -0.1], turn: [-8, 10, -7] } },
        { at: 1, set: REST },
      ],
    },
    Death: {
      seconds: 1.1,
      keys: [
        { at: 0, set: REST },
        { at: 0.22, set: { body: [0, 0.08, -0.04], turn: [-10, 6, 6], curl: [0] } },
        { at: 0.65, set: { body: [0, -0.13, 0], turn: [4, 10, 5], curl: [0.25] } },
        { at: 1, set: { body: [0, -0.15, 0], turn: [2, 12, 4], curl: [0.4] } },
      ],
    },
  },
});
