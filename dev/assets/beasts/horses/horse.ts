/**
 * The horse: a broad steppe breed with a strong neck, feathered hooves and a rug under the saddle.
 * One sculpture serves all horses; each coat is painted onto the same skin.
 */

import type { Figure } from "../../kit/file/figure";
import { cloth, DYES, dye, hide, type Paint } from "../../kit/paint/dyes";
import { noise } from "../../kit/paint/solid-noise";
import { along, blended, type Carry, rigid } from "../../kit/rig/weights";
import type { Part } from "../../kit/sculpt/sculpture";
import { ball, cut, egg, limb, melt, mirrored, rope, type Shape, turned } from "../../kit/sculpt/shapes";
import { euler, rotationAbout, smoothstep, type Vec3 } from "../../kit/vector";
import { flesh, type Muscle } from "../flesh";
import { type BodyPlan, LEGS, legJoints, quadrupedSkeleton } from "../quadruped";
import { type Coat, hair } from "./horse-coats";
import { tack } from "./horse-tack";

export const HORSE_HEIGHT = 2.211;

export const HORSE_PLAN: BodyPlan = {
  hips: [0, 1.2, -0.42],
  middle: [0, 1.26, 0.1],
  chest: [0, 1.24, 0.45],
  neck: [
    [0, 1.36, 0.74],
    [0, 1.63, 0.96],
  ],
  head: [0, 1.9, 1.1],
  jaw: [0, 1.84, 1.2],
  tail: [
    [0, 1.36, -0.74],
    [0, 1.25, -0.9],
    [0, 0.98, -0.97],
    [0, 0.7, -0.99],
    [0, 0.42, -1.0],
  ],
  fore: {
    root: [0.16, 1.08, 0.63],
    ankle: [0.165, 0.175, 0.64],
    bones: [0.26, 0.37, 0.31],
    sole: [0, -0.175, 0.06],
    knee: [0, 0, -1],
  },
  hind: {
    root: [0.165, 1.12, -0.45],
    ankle: [0.17, 0.18, -0.6],
    bones: [0.34, 0.37, 0.32],
    sole: [0, -0.18, 0.06],
    knee: [0, 0, 1],
  },
};

const both = (shape: Shape): readonly [Shape, Shape] => [shape, mirrored(shape)];

/** The horse as it wears a coat. */
export function horse(coat: Coat): Figure {
  const skeleton = quadrupedSkeleton(HORSE_PLAN);
  const stiff = (bone: string): Carry => rigid(skeleton, bone);
  const spine = along(skeleton, ["pelvis", "back", "chest", "neck_1", "neck_2", "head"], 0.13);
  const headCarry = stiff("head");
  const muscles: Muscle[] = [];
  const grow = (shape: Shape, carry: Carry, soft: number) => muscles.push({ shape, carry, melt: soft });
  const parts: Part[] = [];
  const put = (shape: Shape, paint: Paint, carry: Carry, soft?: number): void => {
    parts.push({ shape, paint, carry, ...(soft === undefined ? {} : { melt: soft }) });
  };

  const strands = (x: number, y: number, z: number) => 0.0035 * noise(x * 60, y * 9, z * 60);
  const mane: Paint = cloth(coat.mane, { rough: 0.6, relief: strands, ...(coat.ember ? { glow: 0.5 } : {}) });

  // ---- trunk
  const trunk = melt(
    0.16,
    egg([0, 1.135, 0.08], [0.295, 0.29, 0.66]),
    egg([0, 1.16, 0.62], [0.262, 0.31, 0.31]),
    egg([0, 1.19, -0.42], [0.295, 0.285, 0.37]),
    limb([0, 1.35, 0.56], [0, 1.31, 0], 0.1, 0.09),
  );
  grow(trunk, spine, 0);
  for (const side of both(egg([0.095, 1.14, 0.84], [0.115, 0.14, 0.1]))) grow(side, spine, 0.07);

  // ---- neck and head
  grow(
    rope(
      [
        [0, 1.2, 0.66],
        [0, 1.42, 0.84],
        [0, 1.68, 1.0],
        [0, 1.9, 1.1],
      ],
      [0.24, 0.205, 0.16, 0.125],
    ),
    spine,
    0.1,
  );
  grow(egg([0, 1.925, 1.16], [0.122, 0.13, 0.15]), headCarry, 0.05);
  grow(limb([0, 1.92, 1.2], [0, 1.675, 1.48], 0.112, 0.08), headCarry, 0.05);
  for (const cheek of both(egg([0.05, 1.81, 1.19], [0.078, 0.13, 0.12]))) grow(cheek, headCarry, 0.035);
  const jawCarry = blended(
    headCarry,
    stiff("jaw"),
    (_x, y, z) => smoothstep(1.22, 1.34, z) * smoothstep(0.02, -0.03, y - 1.7 + (z - 1.42) * 0.8),
  );
  grow(egg([0, 1.645, 1.505], [0.09, 0.086, 0.094]), headCarry, 0.05);
  grow(limb([0, 1.7, 1.32], [0, 1.595, 1.455], 0.062, 0.054), jawCarry, 0.03);
  for (const side of [1, -1]) {
    const at = (x: number, y: number, z: number): Vec3 => [x * side, y, z];
    grow(
      rope([at(0.088, 1.968, 1.325), at(0.112, 2.008, 1.262), at(0.108, 1.975, 1.19)], [0.01, 0.015, 0.01]),
      headCarry,
      0.014,
    );
    grow(
      cut(
        rope([at(0.062, 2.0, 1.125), at(0.088, 2.09, 1.125), at(0.07, 2.2, 1.16)], [0.04, 0.047, 0.009]),
        egg(at(0.088, 2.1, 1.176), [0.024, 0.07, 0.032]),
        0.012,
      ),
      headCarry,
      0.022,
    );
  }

  // ---- legs
  for (const id of LEGS) {
    const [root, knee, heel, ankle] = legJoints(HORSE_PLAN, id);
    const front = id[0] === "f";
    const side = id[1] === "l" ? 1 : -1;
    const carry = along(
      skeleton,
      [front ? "chest" : "pelvis", `upper_${id}`, `middle_${id}`, `lower_${id}`, `foot_${id}`],
      0.065,
    );
    const at = ([x, y, z]: Vec3, dx: number, dy: number, dz: number): Vec3 => [x + dx * side, y + dy, z + dz];
    if (front) {
      grow(
        rope([at(root, 0.02, 0.1, 0.02), at(knee, 0.01, 0.02, 0.05), at(heel, 0, 0.03, 0)], [0.15, 0.122, 0.072]),
        carry,
        0.09,
      );
    } else {
      grow(limb(at(root, 0, 0.02, -0.04), at(knee, 0, 0.05, -0.06), 0.2, 0.15), carry, 0.09);
      grow(
        rope([at(knee, 0, 0, -0.03), at(knee, 0, -0.16, -0.09), at(heel, 0, 0.01, 0)], [0.14, 0.104, 0.068]),
        carry,
        0.06,
      );
      grow(ball(at(heel, 0, 0.03, -0.035), 0.046), carry, 0.04);
    }
    grow(ball(at(heel, 0, 0, front ? 0.015 : 0), front ? 0.076 : 0.07), carry, 0.04);
    grow(limb(heel, ankle, 0.056, 0.052), carry, 0.03);
    grow(ball(ankle, 0.066), carry, 0.04);
    grow(limb(ankle, at(ankle, 0, -0.08, 0.04), 0.057, 0.064), carry, 0.03);
    // Feathers over the hoof.
    for (const [dx, dz, drop] of [
      [0, -0.08, 0.11],
      [0.06, -0.045, 0.1],
      [-0.055, -0.045, 0.105],
      [0.066, 0.025, 0.085],
      [-0.062, 0.025, 0.09],
    ] as const)
      grow(
        rope(
          [
            at(ankle, dx * 0.5, 0.04, dz * 0.4),
            at(ankle, dx * 1.15, -0.035, dz * 1.15 + 0.01),
            at(ankle, dx * 1.45, -drop, dz * 1.4 + 0.02),
          ],
          [0.035, 0.035, 0.007],
        ),
        stiff(`foot_${id}`),
        0.014,
      );
    put(
      turned(
        [ankle[0], 0.004, ankle[2] + 0.06],
        [
          [0.1, 0],
          [0.094, 0.03],
          [0.072, 0.088],
        ],
        1.1,
      ),
      hide(coat.hoof, { rough: 0.5 }),
      stiff(`foot_${id}`),
      0.006,
    );
  }
  parts.unshift(flesh(muscles, hair(coat)));

  for (const nostril of both(egg([0.058, 1.668, 1.572], [0.021, 0.03, 0.022])))
    parts.push({ shape: nostril, paint: hide(DYES.wine, { brush: 0 }), carry: headCarry, carve: true, melt: 0.012 });
  for (const side of [1, -1]) {
    const glint = hide(DYES.bone, { rough: 0.2, brush: 0, glow: 0.25 });
    const eye = hide(dye("#120a0a", "#2a1510", "#5a3020"), {
      rough: 0.12,
      brush: 0,
      over: (x, y, z) => (Math.hypot(Math.abs(x) - 0.137, y - 1.968, z - 1.288) < 0.014 ? glint : null),
    });
    put(egg([0.102 * side, 1.95, 1.268], [0.04, 0.045, 0.05]), eye, headCarry);
  }

  // ---- mane: heavy locks that fall to the right, cropped short over the withers
  const crest: readonly Vec3[] = [
    [0, 2.02, 1.06],
    [0, 1.965, 0.97],
    [0, 1.865, 0.88],
    [0, 1.755, 0.8],
    [0, 1.65, 0.725],
    [0, 1.55, 0.66],
  ];
  put(rope(crest, [0.05, 0.062, 0.068, 0.068, 0.062, 0.045]), mane, spine, 0.015);
  crest.forEach(([, y, z], i) => {
    const long = [0.25, 0.34, 0.41, 0.43, 0.38, 0.25][i]!;
    const wide = 0.16 + 0.012 * i;
    const sway = i % 2 ? 0.035 : -0.02;
    put(
      rope(
        [
          [-0.01, y + 0.03, z],
          [-wide * 0.72, y - long * 0.18, z + 0.03],
          [-wide - 0.02, y - long * 0.62, z + 0.055 + sway],
          [-wide, y - long, z + 0.1 + sway * 2],
        ],
        [0.052, 0.06, 0.052, 0.008],
      ),
      mane,
      spine,
      0.01,
    );
  });
  put(
    rope(
      [
        [0, 2.05, 1.09],
        [0.012, 2.055, 1.2],
        [-0.02, 1.955, 1.325],
        [0.014, 1.845, 1.405],
      ],
      [0.045, 0.048, 0.036, 0.006],
    ),
    mane,
    headCarry,
    0.01,
  );
  put(
    rope(
      [
        [0.01, 2.05, 1.1],
        [0.06, 2.035, 1.21],
        [0.062, 1.955, 1.31],
      ],
      [0.03, 0.032, 0.006],
    ),
    mane,
    headCarry,
    0.01,
  );

  // ---- tail
  const tailCarry = along(skeleton, ["pelvis", "tail_1", "tail_2", "tail_3", "tail_4"], 0.08);
  put(
    rope(
      [
        [0, 1.36, -0.7],
        [0, 1.34, -0.86],
        [0, 1.1, -0.97],
        [0, 0.78, -0.985],
        [0, 0.5, -0.97],
        [0.01, 0.25, -1.03],
      ],
      [0.055, 0.075, 0.11, 0.126, 0.1, 0.012],
    ),
    mane,
    tailCarry,
    0.03,
  );
  for (const side of [1, -1])
    put(
      rope(
        [
          [0.03 * side, 1.2, -0.95],
          [0.09 * side, 0.9, -0.99],
          [0.08 * side, 0.6, -0.96 - 0.04 * side],
          [0.05 * side, 0.34 + 0.04 * side, -1.05],
        ],
        [0.05, 0.066, 0.054, 0.008],
      ),
      mane,
      tailCarry,
      0.012,
    );

  return {
    name: "horse",
    skeleton,
    pieces: [
      { name: "horse", parts, grain: 0.012, triangles: 5000 },
      { name: "tack", parts: tack(coat, skeleton, trunk), grain: 0.0076, triangles: 3200, sharpness: 1.15 },
    ],
    testPose: {
      ...Object.fromEntries(
        (["fl", "fr", "hl", "hr"] as const).flatMap((id) => [
          [`upper_${id}`, rotationAbout([1, 0, 0], id[0] === "f" ? -40 : -35)],
          [`middle_${id}`, rotationAbout([1, 0, 0], id[0] === "f" ? 10 : 50)],
          [`lower_${id}`, rotationAbout([1, 0, 0], id[0] === "f" ? 70 : -45)],
          [`foot_${id}`, rotationAbout([1, 0, 0], 50)],
        ]),
      ),
      neck_1: euler(20, 12, 0),
      neck_2: euler(15, 12, 0),
      head: euler(-20, 15, 0),
      tail_1: euler(30, 0, 0),
      tail_2: euler(30, 0, 0),
    },
    height: HORSE_HEIGHT,
  };
}
