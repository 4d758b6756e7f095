/** Everyone who is not a player: other proportions on the same bones, so that one set of clips moves them all. */

import { type Anatomy, anatomy } from "../bodies/anatomy";
import {
  type Build,
  HUMAN_HEIGHT,
  humanSkeleton,
  KNUCKLES,
  SCULPT_POSE,
  SIDES,
  type Side,
  TEST_POSE,
} from "../bodies/human";
import type { Figure } from "../kit/file/figure";
import { DYES, metal, type Paint } from "../kit/paint/dyes";
import { noise } from "../kit/paint/solid-noise";
import { Skeleton } from "../kit/rig/skeleton";
import { rigid } from "../kit/rig/weights";
import type { Part, Piece } from "../kit/sculpt/sculpture";
import { ball, egg, limb, melt, mirrored, placed, rope, type Shape, softMax, within } from "../kit/sculpt/shapes";
import { add, lerp, mix, type Vec3 } from "../kit/vector";

export interface Proportions extends Build {
  /** Length of the legs and width between them, as multiples of a person's. */
  legs?: number;
  stride?: number;
  /** How far neck and head are from where a person's would be: down and forwards for a stoop. */
  stoop?: Vec3;
}

export function beingSkeleton({ legs = 1, stride = 1, stoop = [0, 0, 0], ...build }: Proportions): Skeleton {
  const bones = humanSkeleton(build).bones;
  const hips = bones[0]!.joint[1];
  return new Skeleton(
    bones.map((bone) => {
      const [x, y, z] = bone.joint;
      if (/^(thigh|calf|foot)/.test(bone.name)) return { ...bone, joint: [x * stride, y * legs, z] as const };
      const joint: Vec3 = [x, y + hips * (legs - 1), z];
      return { ...bone, joint: /^(neck|Head)/.test(bone.name) ? add(joint, stoop) : joint };
    }),
    SCULPT_POSE,
  );
}

/** Girths as multiples of a person's. */
export interface Brawn {
  chest?: number;
  belly?: number;
  upperArm?: number;
  forearm?: number;
  thigh?: number;
  shin?: number;
}

/** A body of heavy forms that flow into each other; garments fit it as they fit people. */
export function brawny(skeleton: Skeleton, b: Brawn): Anatomy {
  const { chest = 1, belly = 1, upperArm = 1, forearm = 1, thigh = 1, shin = 1 } = b;
  const person = anatomy(skeleton, 1, 1);
  const joint = (name: string) => skeleton.sculptedJoint(name);
  const hips = joint("pelvis"),
    waist = joint("spine_01"),
    ribs = joint("spine_02"),
    neck = joint("neck_01"),
    shoulder = joint("upperarm_l");
  const high = shoulder[1] - hips[1];
  const trunk = melt(
    0.08,
    egg([0, hips[1], -0.004], [0.136 * (0.5 + 0.5 * belly), high * 0.24, 0.116 * (0.5 + 0.5 * belly)]),
    egg(
      [0, lerp(waist[1], ribs[1], 0.15), 0.012 + 0.05 * (belly - 1)],
      [0.134 * belly, high * 0.32, 0.114 * (0.35 + 0.65 * belly)],
    ),
    egg([0, lerp(ribs[1], shoulder[1], 0.42), 0.004], [shoulder[0] * 0.86, high * 0.31, 0.116 * chest]),
    limb(
      [shoulder[0] * 0.74, shoulder[1] - 0.012, -0.01],
      [-shoulder[0] * 0.74, shoulder[1] - 0.012, -0.01],
      0.06 * chest,
    ),
    limb([0, shoulder[1] - 0.02, -0.02], [0, neck[1] + 0.01, neck[2]], 0.07 * chest, 0.062),
  );
  const both = <T>(make: (side: Side) => T): Record<Side, T> => ({ l: make("l"), r: make("r") });
  return {
    ...person,
    trunk,
    arm: both((side) => {
      const [s, e, w] = [`upperarm_${side}`, `lowerarm_${side}`, `hand_${side}`].map(joint) as [Vec3, Vec3, Vec3];
      return melt(
        0.035,
        ball(s, 0.064 * upperArm),
        limb(mix(s, e, 0.1), e, 0.056 * upperArm, 0.043 * upperArm),
        ball(mix(s, e, 0.45), 0.055 * upperArm),
        limb(mix(e, w, 0.12), w, 0.054 * forearm, 0.035 * (0.5 + 0.5 * forearm)),
      );
    }),
    leg: both((side) => {
      const [h, k, f] = [`thigh_${side}`, `calf_${side}`, `foot_${side}`].map(joint) as [Vec3, Vec3, Vec3];
      return melt(
        0.035,
        limb(h, k, 0.084 * thigh, 0.062 * (0.4 + 0.6 * thigh)),
        limb([k[0], k[1] - 0.06, k[2] - 0.014], f, 0.06 * shin, 0.042 * shin),
      );
    }),
  };
}

/** A closed fist round what it holds, or open claws. The client closes only players' hands. */
export function grasp(skeleton: Skeleton, body: Anatomy, side: Side, paint: Paint, size = 1, claws?: Paint): Piece {
  const palm = melt(
    0.022,
    egg([KNUCKLES * 0.55, 0.002, 0], [0.058, 0.026, 0.052]),
    limb([-0.02, 0, 0], [0.03, 0, 0], 0.033),
  );
  const rows = [-0.037, -0.0125, 0.012, 0.0365];
  const tips: Vec3[] = [];
  const fingers = rows.map((z, i) => {
    if (!claws)
      return rope(
        [
          [KNUCKLES - 0.014, 0.004, z],
          [KNUCKLES + 0.028, -0.012, z],
          [KNUCKLES + 0.018, -0.056, z],
          [KNUCKLES - 0.022, -0.06, z],
        ],
        [0.0165, 0.0165, 0.0155, 0.014],
      );
    const spread = 1.25;
    const tip: Vec3 = [KNUCKLES + 0.082 - 0.008 * Math.abs(i - 1.5), -0.036, z * spread * 1.2];
    tips.push(tip);
    return rope([[KNUCKLES - 0.014, 0.002, z], [KNUCKLES + 0.036, 0.004, z * spread], tip], [0.0175, 0.0165, 0.0125]);
  });
  const thumb = claws
    ? rope(
        [
          [0.016, -0.006, 0.034],
          [0.05, -0.018, 0.072],
          [0.088, -0.034, 0.078],
        ],
        [0.022, 0.018, 0.013],
      )
    : rope(
        [
          [0.014, -0.008, 0.034],
          [0.05, -0.034, 0.062],
          [0.088, -0.062, 0.046],
        ],
        [0.022, 0.019, 0.015],
      );
  if (claws) tips.push([0.088, -0.034, 0.078]);
  const nails = tips.map((tip) =>
    rope([tip, add(tip, [0.022, -0.012, 0]), add(tip, [0.036, -0.034, 0])], [0.011, 0.008, 0.002]),
  );
  const put = (shape: Shape) =>
    placed(side === "l" ? shape : mirrored(shape), skeleton.sculptedBone(`hand_${side}`), size);
  const carry = body.carry.hand[side];
  return {
    name: `hand_${side}`,
    grain: 0.005 * Math.min(size, 1.3),
    triangles: claws ? 620 : 560,
    parts: [
      { shape: put(melt(0.006, melt(0.014, palm, thumb), ...fingers)), paint, carry },
      ...(claws ? [{ shape: put(melt(0, ...nails)), paint: claws, carry, melt: 0.002 }] : []),
    ],
  };
}

export const fists = (skeleton: Skeleton, body: Anatomy, paint: Paint, size = 1): Piece[] =>
  SIDES.map((side) => grasp(skeleton, body, side, paint, size));

export const clawed = (skeleton: Skeleton, body: Anatomy, paint: Paint, claws: Paint, size = 1): Piece[] =>
  SIDES.map((side) => grasp(skeleton, body, side, paint, size, claws));

/** Bare feet with three thick toes. */
export function paw(skeleton: Skeleton, side: Side, paint: Paint, nails: Paint, size = 1): Part[] {
  const [x, , z] = skeleton.sculptedJoint(`foot_${side}`);
  const out = side === "l" ? 1 : -1;
  const toes = [-0.034, 0.002, 0.038].map(
    (t): Vec3 => [x + out * (0.006 + t) * size, 0.026 * size, z + (0.15 - Math.abs(t) * 0.5) * size],
  );
  const carry = rigid(skeleton, `foot_${side}`);
  const sole = { distance: (_x: number, y: number) => 0.001 - y, box: { min: [-9, 0, -9], max: [9, 9, 9] } } as const;
  return [
    {
      shape: within(
        melt(
          0.03,
          limb([x, 0.11, z], [x, 0.055 * size, z - 0.006], 0.05 * size),
          egg([x + out * 0.004, 0.04 * size, z + 0.07 * size], [0.058 * size, 0.044 * size, 0.09 * size]),
          ...toes.map((t) => ball(t, 0.027 * size)),
        ),
        sole,
        0.008,
      ),
      paint,
      carry,
      melt: 0.03,
    },
    {
      shape: melt(0, ...toes.map((t) => limb(add(t, [0, 0.006, 0.018]), add(t, [0, -0.01, 0.045]), 0.012, 0.004))),
      paint: nails,
      carry,
    },
  ];
}

/** Cloth that time has eaten: the lower edge hangs in tongues of different length. */
export function ragged(shape: Shape, hem: number, deep: number, fine = 17): Shape {
  const { min, max } = shape.box;
  return {
    distance: (x, y, z) => {
      const around = Math.atan2(x, z);
      const tongue = noise(around * fine * 0.32, 3, 1) * 0.6 + noise(around * fine, 7, 2) * 0.4;
      return softMax(shape.distance(x, y, z), (hem + deep * (0.5 + 0.5 * tongue) - y) * 0.6, 0.006);
    },
    box: { min, max },
  };
}

// ---- heads that are not people's

export const limbsOf = (skeleton: Skeleton, body: Anatomy, skin: Paint, nails: Paint, foot = 1.15): Part[] => [
  { shape: body.trunk, paint: skin, carry: body.carry.trunk },
  ...SIDES.flatMap((side): Part[] => [
    { shape: body.leg[side], paint: skin, carry: body.carry.leg[side], melt: 0.05 },
    ...paw(skeleton, side, skin, nails, foot),
    { shape: body.arm[side], paint: skin, carry: body.carry.arm[side], melt: 0.05 },
  ]),
];

/** A pelt's long hair: locks that hang and overlap. */
export const shaggy = (deep: number) => (x: number, y: number, z: number) => {
  const around = Math.atan2(x, z) * 0.2;
  return deep * (noise(around * 46, y * 9, 3) + 0.7 * noise(x * 60, y * 16, z * 60));
};

export const both = (shape: Shape): Shape => melt(0, shape, mirrored(shape));

export const GOLD = metal(DYES.gold, { rough: 0.36 });
export const COPPER = metal(DYES.copper);
export const IRON = metal(DYES.iron, { rough: 0.46, metal: 0.65 });

export const being = (name: string, skeleton: Skeleton, pieces: readonly Piece[], height = HUMAN_HEIGHT): Figure => ({
  name,
  skeleton,
  pieces,
  testPose: TEST_POSE,
  height,
});
