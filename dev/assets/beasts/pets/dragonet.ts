/*
 * Builds a small winged dragon as a pet: a skeleton plan, a patterned coat, clips and a figure.
 * The plan adds two wing bones a side to the shared small body, and the same bone names return in
 * the wing beats and in the parts hung on them, so a rename has to reach all three. `frolic` calls
 * the beat function while it poses a clip. `make` hands plan and coat to `critter`, which sculpts
 * the body, lets `shape` add the snout and then takes horns, wings, spines and tail fan from
 * `extras`.
 */
import { DYES, dye, hide, type Paint } from "../../kit/paint/dyes";
import { noise } from "../../kit/paint/solid-noise";
import { ball, egg, limb, rope } from "../../kit/sculpt/shapes";
import { smoothstep, type Vec3 } from "../../kit/vector";
import { ramp } from "../flesh";
import type { BodyPlan } from "../quadruped";
import { frolic } from "./pet-clips";
import { critter, type Pet, SMALL, small, walk } from "./pet-kit";

/**
 * The wingtip's parent is the wing, so it follows the wing's swing and adds its own. The five tail
 * points go with the `tailBones` of 4 in the clips.
 */
const dragonetPlan: BodyPlan = {
  ...small([
    [0, 0.27, -0.23],
    [0, 0.22, -0.34],
    [0, 0.18, -0.45],
    [0, 0.2, -0.56],
    [0, 0.26, -0.64],
  ]),
  more: ([1, -1] as const).flatMap((s) => [
    { name: s > 0 ? "wing_l" : "wing_r", parent: "chest", joint: [0.06 * s, 0.36, 0.04] as Vec3 },
    {
      name: s > 0 ? "wingtip_l" : "wingtip_r",
      parent: s > 0 ? "wing_l" : "wing_r",
      joint: [0.19 * s, 0.5, -0.03] as Vec3,
    },
  ]),
};
function dragonetCoat(): Paint {
  const teal = hide(dye("#0b3640", "#1d8a85", "#78d6bc"), {
    rough: 0.45,
    relief: (x, y, z) => 0.0011 * noise(x * 60, y * 60, z * 60),
  });
  const belly = hide(dye("#8a5a20", "#eec071", "#fff0b8"), { rough: 0.55 });
  const seam = hide(dye("#7c4a18", "#c8923f", "#ecc47c"), { rough: 0.55 });
  const dark = ramp(teal, hide(dye("#0a1f34", "#16506a", "#4aa0a8"), { rough: 0.4 }));
  return {
    ...teal,
    over: (x, y, z) => {
      // The slanted limit follows the breast: at y 0.4 only points beyond z 0.19 count as front,
      // at y 0.28 those beyond 0.13.
      const front = z > 0.08 && y < 0.41 && y > 0.16 && Math.abs(x) < 0.06 && z > 0.13 + (y - 0.28) * 0.5;
      const under = y < 0.22 && y > 0.14 && Math.abs(x) < 0.055 && z < 0.14 && z > -0.3;
      const chin = z > 0.26 && y < 0.425;
      // Seams repeat every 1/34, about 0.029, along y on the breast and along z under belly and
      // chin. The 30 keeps the value positive down to z -0.3, as a remainder of a negative number
      // would be negative and always pass. At y 0.295 the remainder is 0.03, a seam; at 0.3 it is
      // 0.2, belly.
      if (front || under || chin) return ((front ? y : z) * 34 + 30) % 1 < 0.16 ? seam : belly;
      // The back darkens between heights 0.33 and 0.37. The offsets move that band to suit the
      // body: up to 0.52 to 0.56 on neck and head in front of z 0.12, down to 0.25 to 0.29 on the
      // tail.
      return dark(
        smoothstep(
          0.33,
          0.37,
          y + 0.02 * noise(x * 30, y * 30, z * 30) - (z > 0.12 ? 0.19 : 0) + (z < -0.25 ? 0.08 : 0),
        ),
      );
    },
  };
}
export const dragonet: Pet = {
  plan: dragonetPlan,
  clips: frolic({
    leg: 0.25,
    walk,
    tail: [0, 11],
    tailBones: 4,
    more: (clip, t) => {
      // Whole sine cycles, three in Jump and two otherwise, start and end at 0, so loops close and
      // the wings finish level.
      const beat =
        clip === "Jump"
          ? 48 * Math.sin(t * Math.PI * 6)
          : clip === "Walk"
            ? 12 * Math.sin(t * Math.PI * 4)
            : 7 * Math.sin(t * Math.PI * 4);
      // The tips take 0.6 of the beat: 48 at the wing gives 28.8 at the tip.
      return {
        wing_l: [0, 0, beat],
        wing_r: [0, 0, -beat],
        wingtip_l: [0, 0, beat * 0.6],
        wingtip_r: [0, 0, -beat * 0.6],
      };
    },
  }),
  make: () =>
    critter({
      name: "dragonet",
      plan: dragonetPlan,
      girth: { ...SMALL, tail: [0.075, 0.06, 0.045, 0.036, 0.03, 0.022] },
      height: 0.69,
      coat: dragonetCoat(),
      iris: dye("#8a3c0c", "#f2a22c", "#ffe88a"),
      nose: [0, 0.45, 0.4],
      noseDye: dye("#0b3640", "#1d8a85", "#78d6bc"),
      shape: (clay, both) => {
        // The snout reaches z 0.33 + 0.075 = 0.405, which puts the nose at 0.4 right on its end.
        clay.add(egg([0, 0.435, 0.33], [0.075, 0.052, 0.075]), clay.head, 0.03);
        both((s) => clay.add(ball([0.03 * s, 0.462, 0.385], 0.016), clay.head, 0.014));
      },
      extras: (put) => {
        const horn = hide(dye("#7c4a20", "#e0ad64", "#fff0c0"), { rough: 0.4 });
        const web = hide(dye("#8a3414", "#e8823c", "#ffcf8a"), { rough: 0.7 });
        for (const s of [1, -1]) {
          put(
            rope(
              [
                [0.055 * s, 0.55, 0.18],
                [0.085 * s, 0.62, 0.14],
                [0.08 * s, 0.69, 0.13],
              ],
              [0.024, 0.018, 0.004],
            ),
            horn,
            "head",
            0.01,
          );
          put(
            rope(
              [
                [0.11 * s, 0.46, 0.2],
                [0.165 * s, 0.48, 0.16],
                [0.2 * s, 0.52, 0.13],
              ],
              [0.026, 0.017, 0.004],
            ),
            web,
            "head",
            0.01,
          );
          const wing = s > 0 ? "wing_l" : "wing_r";
          // The arm of the wing runs from near the wing joint to near the wingtip joint, so each
          // swing turns it about its own end.
          put(
            rope(
              [
                [0.055 * s, 0.35, 0.05],
                [0.13 * s, 0.44, 0.02],
                [0.2 * s, 0.51, -0.03],
              ],
              [0.02, 0.017, 0.014],
            ),
            hide(DYES.turquoise),
            wing,
            0.006,
          );
          // A web only 0.012 deep to each side fills the space below the arm and moves with the
          // inner wing.
          put(egg([0.15 * s, 0.4, -0.05], [0.09, 0.085, 0.012]), web, wing, 0.012);
          const tip = s > 0 ? "wingtip_l" : "wingtip_r";
          // Three fingers start exactly at the wingtip joint, so they pivot there without tearing
          // loose. Each middle point is halfway out and raised by 0.02: the first goes through x
          // 0.28, y 0.55.
          for (const [x, y, z] of [
            [0.37, 0.56, -0.13],
            [0.36, 0.45, -0.16],
            [0.28, 0.36, -0.15],
          ] as const)
            put(
              rope(
                [
                  [0.19 * s, 0.5, -0.03],
                  [((0.19 + x) / 2) * s, (0.5 + y) / 2 + 0.02, -0.07],
                  [x * s, y, z],
                ],
                [0.026, 0.03, 0.005],
              ),
              web,
              tip,
              0.03,
            );
        }
        for (const [y, z] of [
          [0.585, 0.18],
          [0.545, 0.1],
        ] as const)
          put(limb([0, y - 0.03, z], [0, y + 0.02, z - 0.035], 0.02, 0.005), horn, "head", 0.01);
        // Each spine hangs on the bone of its stretch of the back, since a rigid part cannot bend
        // between two.
        for (const [y, z, bone] of [
          [0.39, 0.06, "chest"],
          [0.385, -0.03, "back"],
          [0.37, -0.12, "pelvis"],
          [0.335, -0.21, "pelvis"],
        ] as const)
          put(limb([0, y - 0.02, z], [0, y + 0.035, z - 0.04], 0.024, 0.005), horn, bone, 0.01);
        // The fan starts within the last stretch of the tail and rides on `tail_4`.
        put(
          rope(
            [
              [0, 0.24, -0.61],
              [0, 0.275, -0.67],
              [0, 0.34, -0.74],
            ],
            [0.03, 0.05, 0.005],
          ),
          web,
          "tail_4",
          0.012,
        );
      },
    }),
};
