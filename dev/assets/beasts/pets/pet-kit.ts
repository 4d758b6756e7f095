/** What small companions share: a soft body, a great head, eyes with a light in them. */

import type { Figure } from "../../kit/file/figure";
import { DYES, type Dye, dye, hide, type Paint } from "../../kit/paint/dyes";
import { noise } from "../../kit/paint/solid-noise";
import { rigid } from "../../kit/rig/weights";
import type { Part } from "../../kit/sculpt/sculpture";
import { ball, cut, egg, rope, type Shape } from "../../kit/sculpt/shapes";
import type { Vec3 } from "../../kit/vector";
import { Clay, type Girth, testBend } from "../build";
import type { BeastClip } from "../film";
import { flesh } from "../flesh";
import { TROT_FALLS } from "../prowl";
import { type BodyPlan, LEGS, type LegId, quadrupedSkeleton } from "../quadruped";

/**
 * `clips` move the bones that `plan` lays down, so `make` has to build from that same plan.
 */
export interface Pet {
  plan: BodyPlan;
  clips: Readonly<Record<string, BeastClip>>;
  make: () => Figure;
}

export const EYE = dye("#140a0a", "#2c1814", "#6a4030");
const GLINT = hide(DYES.bone, { rough: 0.2, brush: 0, glow: 0.4 });

/** A large dark eye with a light in its upper corner; a coloured iris if wanted. */
export function eye([x, y, z]: Vec3, radius: number, iris?: Dye): Part["paint"] {
  // Without an iris the ring is the pupil's own paint, and the whole eye is dark.
  const pupil = hide(EYE, { rough: 0.08, brush: 0 });
  const ring = iris ? hide(iris, { rough: 0.1, brush: 0, glow: 0.35 }) : pupil;
  return {
    ...pupil,
    over: (px, py, pz) => {
      // The absolute x lets one paint serve both eyes, so the centre must be given with a positive
      // x. The light then sits on the outer side of each.
      const ax = Math.abs(px);
      // Tested before the pupil, which it overlaps. For a radius of 0.03 the light is a ball of
      // 0.0108, set 0.0126 above the centre.
      if (Math.hypot(ax - x - radius * 0.12, py - y - radius * 0.42, pz - z - radius * 0.8) < radius * 0.36)
        return GLINT;
      return Math.hypot(ax - x - radius * 0.25, py - y, pz - z - radius * 0.95) < radius * 0.62 ? pupil : ring;
    },
  };
}

/**
 * The noise changes more slowly along z than across, 34 against 90, which stretches the bumps
 * lengthwise like lying hair.
 */
const soft = (x: number, y: number, z: number): number => 0.0012 * noise(x * 90, y * 70, z * 34);
export const fur = (dark: string, mid: string, light: string): Paint =>
  hide(dye(dark, mid, light), { rough: 0.85, relief: soft });

// ---- fox, cat and rabbit share a small soft body

export const small = (tail: readonly Vec3[]): BodyPlan => ({
  hips: [0, 0.27, -0.14],
  middle: [0, 0.28, -0.02],
  chest: [0, 0.28, 0.1],
  neck: [[0, 0.34, 0.16]],
  head: [0, 0.41, 0.2],
  jaw: [0, 0.4, 0.28],
  tail,
  fore: {
    root: [0.06, 0.25, 0.11],
    ankle: [0.066, 0.04, 0.12],
    bones: [0.075, 0.085, 0.056],
    sole: [0, -0.04, 0.02],
    knee: [0, 0, -1],
  },
  hind: {
    root: [0.062, 0.25, -0.14],
    ankle: [0.072, 0.04, -0.17],
    bones: [0.085, 0.09, 0.06],
    sole: [0, -0.04, 0.02],
    knee: [0, 0, 1],
  },
});

/**
 * A pet may spread this and replace one entry, as the dragonet does with its tail.
 */
export const SMALL: Girth = {
  hips: [0.1, 0.1],
  waist: [0.098, 0.095],
  chest: [0.1, 0.105],
  neck: [0.095, 0.085, 0.07],
  tail: [0.05, 0.036, 0.036, 0.036, 0.03],
  fore: [0.05, 0.036, 0.03, 0.029],
  hind: [0.068, 0.045, 0.031, 0.029],
  paw: [0.04, 0.03, 0.048],
  melt: 0.035,
};

export const walk = { speed: 0.9, seconds: 0.42, ground: 0.46, falls: TROT_FALLS, lift: 0.05, fold: 40 };
/**
 * Fixed instead of taken from the plan, so it suits plans that keep the head joint of `small`,
 * 0.05 below it.
 */
const HEAD: Vec3 = [0, 0.46, 0.22];

interface Kit {
  name: string;
  plan: BodyPlan;
  girth: Girth;
  height: number;
  coat: Paint;
  iris?: Dye;
  /** Adds what makes the species: ears, snout, tail. */
  shape: (clay: Clay, both: (make: (s: 1 | -1) => void) => void) => void;
  extras?: (put: (shape: Shape, paint: Paint, bone?: string, melt?: number) => void) => void;
  nose: Vec3;
  noseDye: Dye;
  eyes?: { at: Vec3; size: number };
  legs?: readonly LegId[];
}

/**
 * Sculpts body, head and the species' own shapes into one clay. They must all be in before the
 * muscles become flesh; eyes, nose and `extras` then follow as separate rigid parts.
 */
export function critter(kit: Kit): Figure {
  const skeleton = quadrupedSkeleton(kit.plan);
  const clay = new Clay(kit.plan, skeleton, 0.035).body(kit.girth, kit.legs ?? LEGS);
  // Runs a maker once per side, the positive one first.
  const both = (make: (s: 1 | -1) => void) => {
    make(1);
    make(-1);
  };
  clay.add(egg(HEAD, [0.125, 0.112, 0.115]), clay.head, 0.04);
  kit.shape(clay, both);
  const parts: Part[] = [flesh(clay.muscles, kit.coat)];
  const put = (shape: Shape, paint: Paint, bone = "head", melt?: number) => {
    parts.push({ shape, paint, carry: rigid(skeleton, bone), ...(melt === undefined ? {} : { melt }) });
  };
  const { at, size } = kit.eyes ?? { at: [0.062, 0.475, 0.305] as Vec3, size: 0.03 };
  // Only the ball is mirrored; the paint takes the positive side for both eyes.
  both((s) => put(ball([at[0] * s, at[1], at[2]], size), eye(at, size, kit.iris)));
  put(egg(kit.nose, [0.017, 0.013, 0.012]), hide(kit.noseDye, { rough: 0.25 }), "head", 0.003);
  kit.extras?.(put);
  return {
    name: kit.name,
    skeleton,
    pieces: [{ name: kit.name, parts, grain: 0.0066, triangles: 4500 }],
    testPose: testBend(kit.plan),
    height: kit.height,
  };
}

/**
 * Shapes a tapering ear with a hollow front. `root` and `tip` are given for the positive side, and
 * `s` mirrors them.
 */
export const ear = (s: number, root: Vec3, tip: Vec3, wide: number, hollow = 0.55): Shape => {
  const at = ([x, y, z]: Vec3): Vec3 => [x * s, y, z];
  // The bend lies halfway up, pushed outward by 0.12 of the width so the ear curves.
  const middle: Vec3 = [(root[0] + tip[0]) / 2 + wide * 0.12, (root[1] + tip[1]) / 2, (root[2] + tip[2]) / 2];
  // The cutting egg sits 0.85 of the width in front and reaches back 0.62, so it stops 0.23 short
  // of the middle line and leaves the back whole. An ear 0.2 high gets a hollow of 0.084 up and
  // down from its middle, closed at both ends.
  return cut(
    rope([at(root), at(middle), at(tip)], [wide, wide * 0.82, 0.006]),
    egg(at([middle[0], middle[1], middle[2] + wide * 0.85]), [wide * hollow, (tip[1] - root[1]) * 0.42, wide * 0.62]),
    0.006,
  );
};
