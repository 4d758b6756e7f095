/** Chick and owl. The bones of their fore legs move nothing; wings hang from the chest. */

import type { Figure } from "../../kit/file/figure";
import { dye, hide, type Paint } from "../../kit/paint/dyes";
import { noise } from "../../kit/paint/solid-noise";
import { rigid } from "../../kit/rig/weights";
import type { Part } from "../../kit/sculpt/sculpture";
import { ball, egg, limb, rope, type Shape } from "../../kit/sculpt/shapes";
import { smoothstep, type Vec3 } from "../../kit/vector";
import { Clay } from "../build";
import { flesh, ramp } from "../flesh";
import { type BodyPlan, quadrupedSkeleton } from "../quadruped";
import { frolic } from "./pet-clips";
import { eye, fur, type Pet, small } from "./pet-kit";

/**
 * `tall` raises only neck, head and jaw: 1.12 lifts the head joint from 0.37 to about 0.414, while
 * legs and wings stay put. The spread comes first so that the entries below replace those of
 * `small`; the fore legs are the ones that remain from it.
 */
const birdPlan = (tall: number): BodyPlan => ({
  ...small([
    [0, 0.2, -0.15],
    [0, 0.2, -0.24],
  ]),
  hips: [0, 0.2, -0.02],
  middle: [0, 0.22, 0],
  chest: [0, 0.26, 0.02],
  neck: [[0, 0.33 * tall, 0.03]],
  head: [0, 0.37 * tall, 0.04],
  jaw: [0, 0.37 * tall, 0.12],
  hind: {
    root: [0.055, 0.14, 0],
    ankle: [0.06, 0.03, 0.01],
    bones: [0.04, 0.045, 0.035],
    sole: [0, -0.03, 0.02],
    knee: [0, 0, 1],
  },
  more: [
    { name: "wing_l", parent: "chest", joint: [0.12, 0.29, 0.02] },
    { name: "wing_r", parent: "chest", joint: [-0.12, 0.29, 0.02] },
  ],
});
/**
 * The keys must match the wing bones named in the plan. Opposite signs make the two wings mirror
 * each other.
 */
const flap = (clip: string, t: number): Record<string, Vec3> => {
  // Walk and the plain idle run two whole sine cycles, so their loops close without a jerk. Jump
  // beats five times between 10 and 100. In Idle2 the factor sin(πt) fades the flutter in from 0
  // and out to 0 again.
  const beat =
    clip === "Jump"
      ? 55 + 45 * Math.sin(t * Math.PI * 10)
      : clip === "Walk"
        ? 16 + 14 * Math.sin(t * Math.PI * 4)
        : clip === "Idle2"
          ? 30 * Math.abs(Math.sin(t * Math.PI * 7)) * Math.sin(Math.PI * t)
          : 3 + 3 * Math.sin(t * Math.PI * 4);
  return { wing_l: [0, 0, beat], wing_r: [0, 0, -beat] };
};
/**
 * Left feet fall at 0 and right feet at 0.5, half a cycle apart, so the bird steps from side to
 * side.
 */
const hop = { speed: 0.5, seconds: 0.4, ground: 0.5, falls: { fl: 0, fr: 0.5, hl: 0, hr: 0.5 }, lift: 0.05, fold: 20 };

interface Bird {
  name: string;
  plan: BodyPlan;
  coat: Paint;
  height: number;
  wing: Paint;
  shape: (clay: Clay) => void;
  extras: (put: (shape: Shape, paint: Paint, bone?: string, melt?: number) => void) => void;
}

/**
 * Builds the figure in order: `shape` fills the clay, its muscles become one body of flesh, then
 * legs, toes and wings follow as rigid parts, and `extras` come last. No ready-made body is added
 * as in `critter`, so `shape` has to supply torso, head and tail itself.
 */
function bird({ name, plan, coat, wing, height, shape, extras }: Bird): Figure {
  const skeleton = quadrupedSkeleton(plan);
  const clay = new Clay(plan, skeleton, 0.05);
  shape(clay);
  const parts: Part[] = [flesh(clay.muscles, coat)];
  // Hangs a part stiffly on one bone, the head unless told otherwise. `melt` is left out
  // altogether when not given, instead of being set to undefined.
  const put = (form: Shape, paint: Paint, bone = "head", melt?: number) => {
    parts.push({ shape: form, paint, carry: rigid(skeleton, bone), ...(melt === undefined ? {} : { melt }) });
  };
  const claw = hide(dye("#7c3410", "#e08a34", "#ffcb7c"), { rough: 0.5 });
  // One pass per side: `s` mirrors every x, and `side` picks the bones that go with it.
  for (const s of [1, -1]) {
    const side = s > 0 ? "l" : "r";
    put(limb([0.058 * s, 0.13, 0], [0.06 * s, 0.03, 0.01], 0.019, 0.015), claw, `lower_h${side}`);
    // Three toes point forward and one back; the last ends at z 0.012 - 0.035 = -0.023.
    for (const [dx, dz] of [
      [-0.032, 0.06],
      [0, 0.075],
      [0.032, 0.06],
      [0, -0.035],
    ] as const)
      put(
        limb([0.06 * s, 0.02, 0.012], [(0.06 + dx) * s, 0.011, 0.012 + dz], 0.015, 0.01),
        claw,
        `foot_h${side}`,
        0.006,
      );
    // Three overlapping eggs step down, back and slightly inward like layered feathers. The
    // centres run from y 0.245 at z 0.01 to y 0.185 at z -0.062, each egg a little shorter than
    // the one before.
    for (let i = 0; i < 3; i++)
      put(
        egg([(0.148 - i * 0.006) * s, 0.245 - i * 0.03, 0.01 - i * 0.036], [0.03, 0.085 - i * 0.008, 0.062]),
        wing,
        `wing_${side}`,
        0.008,
      );
  }
  extras(put);
  return { name, skeleton, pieces: [{ name, parts, grain: 0.0066, triangles: 4200 }], testPose: {}, height };
}

/**
 * The same plan serves the clips and the figure, so both speak of the same bones.
 */
const chickPlan = birdPlan(1);
const yellow = (): Paint => {
  const base = fur("#a86410", "#f5c038", "#fff09a");
  const pale = ramp(base, fur("#c08a34", "#ffe08a", "#fffbd8"));
  return {
    ...base,
    // Noise shifts the height before the blend, which makes the border of the pale front ragged.
    // Behind z 0.03 the weight is 0 and the plain coat stays.
    over: (x, y, z) => pale(z > 0.03 ? smoothstep(0.3, 0.2, y + 0.02 * noise(x * 30, y * 30, z * 30)) : 0),
  };
};
export const chick: Pet = {
  plan: chickPlan,
  clips: frolic({ leg: 0.14, walk: hop, tail: [0, 4], tailBones: 1, more: flap }),
  make: () =>
    bird({
      name: "chick",
      plan: chickPlan,
      height: 0.56,
      coat: yellow(),
      wing: fur("#9a560c", "#e6a628", "#ffdc78"),
      shape: (clay) => {
        clay.add(egg([0, 0.215, -0.005], [0.142, 0.13, 0.15]), clay.spine, 0);
        clay.add(egg([0, 0.4, 0.045], [0.118, 0.112, 0.112]), clay.head, 0.05);
        clay.add(
          rope(
            [
              [0, 0.22, -0.11],
              [0, 0.27, -0.17],
              [0, 0.31, -0.2],
            ],
            [0.06, 0.036, 0.006],
          ),
          clay.spine,
          0.03,
        );
        // Three strands of a tuft. The factors 0.4, 0.8 and 1.5 fan them out: x 0.03 runs through
        // 0.012 and 0.024 to 0.045. The roots at 0.49 lie inside the head, whose top is 0.4 +
        // 0.112 = 0.512, so no gap shows.
        for (const [x, z, up] of [
          [0, 0.03, 0.56],
          [0.03, 0.01, 0.54],
          [-0.032, 0.015, 0.535],
        ] as const)
          clay.add(
            rope(
              [
                [x * 0.4, 0.49, 0.045],
                [x * 0.8, 0.525, z + 0.01],
                [x * 1.5, up, z - 0.02],
              ],
              [0.026, 0.018, 0.004],
            ),
            clay.head,
            0.012,
          );
      },
      extras: (put) => {
        const at: Vec3 = [0.066, 0.418, 0.13];
        // The ball is mirrored but `at` is not, because the eye's paint works on the absolute x
        // and needs the positive side.
        for (const s of [1, -1]) put(ball([at[0] * s, at[1], at[2]], 0.023), eye(at, 0.023));
        put(
          rope(
            [
              [0, 0.392, 0.14],
              [0, 0.388, 0.18],
              [0, 0.374, 0.2],
            ],
            [0.026, 0.016, 0.005],
          ),
          hide(dye("#a8400c", "#f08430", "#ffc47c"), { rough: 0.4 }),
          "head",
          0.004,
        );
      },
    }),
};

const owlPlan = birdPlan(1.12);
function owlCoat(): Paint {
  const brown = fur("#3a2114", "#8a5a34", "#caa06a");
  const pale = ramp(brown, fur("#a07c50", "#ecd4a4", "#fff6dc"));
  const spots = fur("#2a1710", "#5c3822", "#94683f");
  return {
    ...brown,
    over: (x, y, z) => {
      // Distance to the nearer of two face discs, measured in x and y only. Off the face it is 1,
      // which fails both tests below.
      const face =
        z > 0.06 && y > 0.36 ? Math.min(Math.hypot(x - 0.055, y - 0.455), Math.hypot(x + 0.055, y - 0.455)) : 1;
      // The disc has to be tested before its rim, since the rim's test holds inside the disc as
      // well.
      if (face < 0.062) return pale(1);
      if (face < 0.072) return spots;
      if (z > 0.03 && y < 0.36) {
        // Rows are 1/26, about 0.038, high, and odd rows shift by half a cell so the spots
        // stagger. `u` and `v` run from -0.5 to 0.5 within a cell.
        const row = Math.floor(y * 26);
        const v = y * 26 - row - 0.5,
          u = x * 22 + (row % 2) * 0.5 - Math.floor(x * 22 + (row % 2) * 0.5) - 0.5;
        // Draws a small triangle, broad below and pointed above. At y 0.25 the row is 6 and v is
        // 0, so the spot covers |u| below 0.12; at v -0.3 it reaches 0.39, and from about 0.13
        // upward nothing is left.
        return Math.abs(u) + v * 0.9 < 0.12 && v > -0.3 ? spots : pale(0.95);
      }
      // Elsewhere noise scatters pale flecks, blended to 0.7 at most so that brown shows through.
      return pale(smoothstep(0.45, 0.7, noise(x * 34, y * 26, z * 34)) * 0.7);
    },
  };
}
export const owl: Pet = {
  plan: owlPlan,
  clips: frolic({ leg: 0.14, walk: hop, tail: [0, 4], tailBones: 1, more: flap }),
  make: () =>
    bird({
      name: "owl",
      plan: owlPlan,
      height: 0.63,
      coat: owlCoat(),
      wing: fur("#2e1a12", "#6c4428", "#ac7e50"),
      shape: (clay) => {
        clay.add(egg([0, 0.235, -0.005], [0.145, 0.165, 0.14]), clay.spine, 0);
        clay.add(egg([0, 0.45, 0.03], [0.142, 0.112, 0.115]), clay.head, 0.05);
        clay.add(
          rope(
            [
              [0, 0.2, -0.1],
              [0, 0.14, -0.17],
              [0, 0.1, -0.22],
            ],
            [0.07, 0.055, 0.02],
          ),
          clay.spine,
          0.03,
        );
        // Ear tufts lean outward from the head and end at y 0.63, the height given for the figure.
        for (const s of [1, -1])
          clay.add(
            rope(
              [
                [0.06 * s, 0.515, 0.08],
                [0.11 * s, 0.56, 0.055],
                [0.15 * s, 0.63, 0.02],
              ],
              [0.036, 0.03, 0.005],
            ),
            clay.head,
            0.018,
          );
      },
      extras: (put) => {
        const at: Vec3 = [0.056, 0.457, 0.126];
        for (const s of [1, -1])
          put(ball([at[0] * s, at[1], at[2]], 0.036), eye(at, 0.036, dye("#8a4a08", "#f4a820", "#ffe880")));
        // The beak's last point drops and draws back from z 0.172 to 0.168, which hooks it; the
        // chick's runs on forward.
        put(
          rope(
            [
              [0, 0.44, 0.14],
              [0, 0.42, 0.172],
              [0, 0.392, 0.168],
            ],
            [0.022, 0.018, 0.004],
          ),
          hide(dye("#4a3420", "#a88454", "#ecd09c"), { rough: 0.35 }),
          "head",
          0.004,
        );
      },
    }),
};
