/** The black spider of the caves: a great striped belly, eight hooked legs, eyes like coals. */

import type { Figure } from "../../kit/file/figure";
import { DYES, dye, hide, type Paint } from "../../kit/paint/dyes";
import { noise } from "../../kit/paint/solid-noise";
import { rigid } from "../../kit/rig/weights";
import type { Part } from "../../kit/sculpt/sculpture";
import { ball, egg, limb, rope, type Shape } from "../../kit/sculpt/shapes";
import { smoothstep, type Vec3 } from "../../kit/vector";
import { type CrawlerPlan, crawl, crawlerJoints, crawlerSkeleton, legCarry } from "../crawler";
import { flesh, type Muscle, ramp } from "../flesh";

export const SPIDER_PLAN: CrawlerPlan = {
  body: [0, 0.34, 0.08],
  legs: [
    { root: [0.1, 0.35, 0.2], foot: [0.42, 0, 0.68], bones: [0.45, 0.62] },
    { root: [0.13, 0.35, 0.12], foot: [0.66, 0, 0.33], bones: [0.45, 0.64] },
    { root: [0.13, 0.35, 0.03], foot: [0.68, 0, -0.14], bones: [0.44, 0.64] },
    { root: [0.1, 0.35, -0.05], foot: [0.46, 0, -0.6], bones: [0.46, 0.66] },
  ],
  more: [
    { name: "belly", parent: "pelvis", joint: [0, 0.36, -0.08] },
    { name: "fang_l", parent: "pelvis", joint: [0.05, 0.34, 0.3] },
    { name: "fang_r", parent: "pelvis", joint: [-0.05, 0.34, 0.3] },
  ],
};

const BELLY: Vec3 = [0, 0.47, -0.34];

export function spider(): Figure {
  const skeleton = crawlerSkeleton(SPIDER_PLAN);
  const trunk = rigid(skeleton, "pelvis");
  const belly = rigid(skeleton, "belly");
  const muscles: Muscle[] = [
    { shape: egg([0, 0.35, 0.12], [0.15, 0.1, 0.19]), carry: trunk, melt: 0 },
    { shape: egg([0, 0.385, 0.22], [0.105, 0.075, 0.1]), carry: trunk, melt: 0.05 },
    { shape: egg(BELLY, [0.235, 0.21, 0.29]), carry: belly, melt: 0.045 },
    { shape: limb([0, 0.4, -0.58], [0, 0.35, -0.66], 0.06, 0.02), carry: belly, melt: 0.05 },
  ];
  SPIDER_PLAN.legs.forEach((leg, i) => {
    for (const right of [false, true]) {
      const [root, knee, foot] = crawlerJoints(leg, right);
      const carry = legCarry(skeleton, i, right);
      muscles.push({ shape: limb(root, knee, 0.05, 0.042), carry, melt: 0.03 });
      muscles.push({ shape: ball(knee, 0.05), carry, melt: 0.02 });
      const middle: Vec3 = [
        knee[0] * 0.45 + foot[0] * 0.55 + (foot[0] > 0 ? 0.035 : -0.035),
        knee[1] * 0.45,
        knee[2] * 0.45 + foot[2] * 0.55,
      ];
      muscles.push({ shape: rope([knee, middle, foot], [0.042, 0.036, 0.007]), carry, melt: 0.02 });
    }
  });
  // Bristles stand up from the belly.
  for (let i = 0; i < 16; i++) {
    const a = i * 2.4,
      up = 0.15 + 0.75 * ((i * 0.37) % 1);
    const way: Vec3 = [Math.cos(a) * Math.sqrt(1 - up * up), up, Math.sin(a) * Math.sqrt(1 - up * up) - 0.3];
    const at = (k: number): Vec3 => [
      BELLY[0] + way[0] * 0.235 * k,
      BELLY[1] + way[1] * 0.21 * k,
      BELLY[2] + way[2] * 0.27 * k,
    ];
    muscles.push({ shape: limb(at(0.9), at(1.27), 0.022, 0.004), carry: belly, melt: 0.02 });
  }

  const face: Part[] = [];
  const put = (shape: Shape, paint: Paint, carry = trunk, melt?: number) =>
    face.push({ shape, paint, carry, ...(melt === undefined ? {} : { melt }) });
  const horn = hide(dye("#2a1210", "#74301f", "#d0764a"), { rough: 0.3 });
  const coal = hide(dye("#7a1408", "#e8481a", "#ffb04a"), { rough: 0.1, brush: 0, glow: 1 });
  for (const s of [1, -1]) {
    const fang = rigid(skeleton, s > 0 ? "fang_l" : "fang_r");
    put(egg([0.052 * s, 0.33, 0.315], [0.042, 0.052, 0.045]), horn, fang, 0.01);
    put(
      rope(
        [
          [0.055 * s, 0.3, 0.34],
          [0.064 * s, 0.23, 0.37],
          [0.036 * s, 0.17, 0.345],
        ],
        [0.026, 0.02, 0.004],
      ),
      hide(DYES.bone, { rough: 0.3 }),
      fang,
      0.008,
    );
    for (const [x, y, z, r] of [
      [0.036, 0.42, 0.305, 0.026],
      [0.082, 0.425, 0.265, 0.019],
      [0.03, 0.462, 0.262, 0.015],
      [0.07, 0.465, 0.222, 0.012],
    ] as const)
      put(ball([x * s, y, z], r), coal);
  }
  return {
    name: "spider",
    skeleton,
    pieces: [
      { name: "spider", parts: [flesh(muscles, fur())], grain: 0.0086, triangles: 6000 },
      { name: "face", parts: face, grain: 0.0047, triangles: 1800, sharpness: 1.4 },
    ],
    testPose: {},
    height: 0.78,
  };
}

/** Light enough for the client's dark tint to leave the stripes readable. */
function fur(): Paint {
  const relief = (x: number, y: number, z: number) => 0.0014 * noise(x * 80, y * 80, z * 50);
  const middle = hide(dye("#3a221c", "#8a5c46", "#dca27c"), { rough: 0.7, relief });
  const pale = ramp(middle, hide(dye("#a07850", "#f0d6a4", "#fffbe6"), { rough: 0.7 }));
  const red = hide(dye("#7a1408", "#f04a20", "#ffa060"), { rough: 0.5 });
  return {
    ...middle,
    over: (x, y, z) => {
      const aside = Math.abs(x);
      if (
        z < -0.1 &&
        aside < 0.25 &&
        y > 0.2 &&
        Math.hypot(x / 0.26, (y - BELLY[1]) / 0.24, (z - BELLY[2]) / 0.32) < 1.12
      ) {
        // An hourglass between two rows of chevrons.
        const along = z - BELLY[2];
        if (y > 0.5 && aside < 0.02 + Math.abs(along) * 0.42 && Math.abs(along) < 0.16) return red;
        const chevron = ((along + aside * 0.7) * 9 + 10) % 1;
        return pale(smoothstep(0.68, 0.76, chevron) * 0.8);
      }
      const out = Math.hypot(x, z - 0.08);
      return pale(out > 0.27 ? smoothstep(0.35, 0.6, Math.sin(out * 34)) * 0.85 : 0);
    },
  };
}

const REST = { body: [0, 0, 0], turn: [0, 0, 0], front: [0, 0, 0], curl: [0] } as const;
const beat = (t: number, from: number, top: number, to: number): number =>
  smoothstep(from, top, t) * (1 - smoothstep(top, to, t));

export const SPIDER_CLIPS = crawl({
  size: 0.7,
  pace: { stride: 0.5, seconds: 0.37 },
  more: (clip, t) => {
    const breath = Math.sin(t * Math.PI * 2);
    const open =
      clip === "Attack"
        ? 32 * beat(t, 0.15, 0.45, 0.62)
        : clip === "Death"
          ? 20 * t
          : 4 + 4 * Math.sin(t * Math.PI * 6);
    const lift =
      clip === "Attack"
        ? -22 * beat(t, 0.1, 0.45, 0.75)
        : clip === "HitReact"
          ? 16 * beat(t, 0, 0.25, 0.8)
          : 2.5 * breath;
    return {
      belly: [lift, 2 * breath, 0],
      fang_l: [-open * 0.6, open * 0.7, 0],
      fang_r: [-open * 0.6, -open * 0.7, 0],
    };
  },
  acts: {
    Attack: {
      seconds: 0.95,
      keys: [
        { at: 0, set: REST },
        { at: 0.38, set: { body: [0, 0.09, -0.16], turn: [-30, 0, 0], front: [-0.08, 0.72, 0.02] } },
        { at: 0.55, set: { body: [0, -0.07, 0.24], turn: [12, 0, 0], front: [-0.18, 0.02, 0.3] } },
        { at: 0.68, set: { body: [0, -0.06, 0.2], turn: [9, 4, 0], front: [-0.14, 0, 0.22] } },
        { at: 1, set: REST },
      ],
    },
    HitReact: {
      seconds: 0.45,
      keys: [
        { at: 0, set: REST },
        { at: 0.25, set: { body: [-0.05, -0.12, -0.12], turn: [-10, -12, 8], front: [0.04, 0.12, -0.08] } },
        { at: 1, set: REST },
      ],
    },
    Death: {
      seconds: 1.2,
      keys: [
        { at: 0, set: REST },
        { at: 0.2, set: { body: [0, 0.14, -0.05], turn: [-16, 0, 20], curl: [0] } },
        { at: 0.6, set: { body: [0.05, 0.02, 0], turn: [0, 0, 140], curl: [0.7] } },
        { at: 0.8, set: { body: [0.08, -0.06, 0], turn: [0, 0, 186], curl: [0.9] } },
        { at: 1, set: { body: [0.08, -0.05, 0], turn: [0, 0, 178], curl: [1] } },
      ],
    },
  },
});
