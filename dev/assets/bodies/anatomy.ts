/** Bare people, to be dressed: trunk, limbs, hands, heads. Sizes follow the skeleton. */

import { DYES, type Dye, hide, type Paint } from "../kit/paint/dyes";
import { noise } from "../kit/paint/solid-noise";
import type { Skeleton } from "../kit/rig/skeleton";
import { along, type Carry, rigid } from "../kit/rig/weights";
import type { Part, Piece } from "../kit/sculpt/sculpture";
import { ball, block, egg, limb, melt, mirrored, placed, rope, type Shape } from "../kit/sculpt/shapes";
import { IDENTITY, lerp, type Placement, rotationAbout, type Vec3 } from "../kit/vector";
import { FINGERS, KNUCKLES, SIDES, type Side } from "./human";

export interface Anatomy {
  trunk: Shape;
  neck: Shape;
  arm: Record<Side, Shape>;
  leg: Record<Side, Shape>;
  carry: { trunk: Carry; arm: Record<Side, Carry>; leg: Record<Side, Carry>; head: Carry; hand: Record<Side, Carry> };
}

/** `girth` widens everything, `chest` the upper half. */
export function anatomy(skeleton: Skeleton, girth: number, chest: number): Anatomy {
  const joint = (name: string) => skeleton.sculptedJoint(name);
  const [pelvis, spine, ribs, neck, head] = ["pelvis", "spine_01", "spine_02", "neck_01", "Head"].map(joint) as [
    Vec3,
    Vec3,
    Vec3,
    Vec3,
    Vec3,
  ];
  const shoulder = joint("upperarm_l");
  const trunk = melt(
    0.07,
    egg([0, pelvis[1] + 0.005, -0.004], [0.138 * girth, 0.1, 0.114 * girth]),
    egg([0, lerp(spine[1], ribs[1], 0.2), 0.01], [0.134 * girth, 0.135, 0.114 * girth]),
    egg([0, lerp(ribs[1], neck[1], 0.3), 0.006], [0.152 * chest, 0.135, 0.114 * chest]),
    limb(
      [shoulder[0] * 0.72, shoulder[1] - 0.012, -0.008],
      [-shoulder[0] * 0.72, shoulder[1] - 0.012, -0.008],
      0.058 * chest,
    ),
  );
  const arm = (side: Side) => {
    const [s, e, w] = [`upperarm_${side}`, `lowerarm_${side}`, `hand_${side}`].map(joint) as [Vec3, Vec3, Vec3];
    return melt(0.03, limb(s, e, 0.057 * chest, 0.044 * girth), limb(e, w, 0.05 * girth, 0.033));
  };
  const leg = (side: Side) => {
    const [h, k, f] = [`thigh_${side}`, `calf_${side}`, `foot_${side}`].map(joint) as [Vec3, Vec3, Vec3];
    return melt(0.03, limb(h, k, 0.082 * girth, 0.062), limb([k[0], k[1] - 0.05, k[2] - 0.012], f, 0.06, 0.04));
  };
  const both = <T>(make: (side: Side) => T): Record<Side, T> => ({ l: make("l"), r: make("r") });
  return {
    trunk,
    neck: limb([0, neck[1] - 0.04, neck[2]], [0, head[1] + 0.05, 0.002], 0.058, 0.054),
    arm: both(arm),
    leg: both(leg),
    carry: {
      trunk: along(skeleton, ["pelvis", "spine_01", "spine_02", "neck_01"], 0.07),
      arm: both((side) =>
        along(skeleton, [`clavicle_${side}`, `upperarm_${side}`, `lowerarm_${side}`, `hand_${side}`], 0.045),
      ),
      leg: both((side) => along(skeleton, ["pelvis", `thigh_${side}`, `calf_${side}`, `foot_${side}`], 0.05)),
      head: along(skeleton, ["neck_01", "Head"], 0.03),
      hand: both((side) => along(skeleton, [`lowerarm_${side}`, `hand_${side}`], 0.012)),
    },
  };
}

/** A big hand with four round fingers and a thumb, flat as the client expects before it closes them. */
export function hand(skeleton: Skeleton, side: Side, size = 1, atRest = false): Shape {
  const reach = KNUCKLES + FINGERS;
  const fingers = [-0.038, -0.013, 0.0122, 0.0368].map((z, i) => {
    const long = [0.85, 0.97, 1, 0.92][i]!;
    const end = KNUCKLES + FINGERS * long - 0.012;
    if (atRest) {
      const curl = 0.75 + 0.12 * i;
      const middle: Vec3 = [KNUCKLES + 0.04 * long, -0.012 * curl, z * 0.98];
      return melt(
        0.008,
        limb([KNUCKLES - 0.012, 0.001, z * 0.96], middle, 0.0152 * size, 0.014 * size),
        limb(middle, [KNUCKLES + 0.068 * long, -0.046 * curl, z * 0.92], 0.014 * size, 0.0122 * size),
      );
    }
    return limb([KNUCKLES - 0.012, 0.001, z * 0.96], [end, -0.001, z * 1.04], 0.0155 * size, 0.0128 * size);
  });
  const palm = melt(
    0.02,
    block([KNUCKLES * 0.55, 0, 0], [0.049, 0.019, 0.047], 0.018),
    limb([-0.015, 0, 0], [0.03, 0, 0], 0.032),
  );
  const thumb = melt(
    0.012,
    limb([0.016, -0.006, 0.034], [0.05, -0.015, 0.065], 0.021, 0.0175),
    limb([0.05, -0.015, 0.065], [0.082, -0.025, 0.067], 0.0175, 0.0135),
  );
  const left = melt(0.006, melt(0.014, palm, thumb), ...fingers);
  const shape: Shape = { ...left, box: { min: [-0.05, -0.075, -0.065], max: [reach + 0.01, 0.038, 0.092] } };
  return placed(side === "l" ? shape : mirrored(shape), skeleton.sculptedBone(`hand_${side}`));
}

export interface Face {
  skin: Paint;
  hair: Dye;
  iris: Dye;
  nose: number;
  brows: number;
  /** Degrees that the brows fall towards the nose; below 0 they rise. */
  stern: number;
}

/** Places shapes on the head that were made with the skull's base at the origin and the face towards +z. */
export const onHead = (skeleton: Skeleton, size: number): ((shape: Shape) => Shape) => {
  const place: Placement = { turn: IDENTITY, at: skeleton.sculptedJoint("Head") };
  return (shape) => placed(shape, place, size);
};

const skull = melt(
  0.05,
  egg([0, 0.138, -0.006], [0.09, 0.1, 0.105]),
  egg([0, 0.066, 0.022], [0.07, 0.082, 0.08]),
  ball([0, 0.004, 0.062], 0.028),
);

export function face(skeleton: Skeleton, size: number, looks: Face): Part[] {
  const put = onHead(skeleton, size);
  const carry = rigid(skeleton, "Head");
  const both = (shape: Shape) => melt(0, shape, mirrored(shape));
  const hair: Paint = { dye: looks.hair, rough: 0.7, metal: 0 };
  const at = skeleton.sculptedJoint("Head");
  const eye = (x: number, y: number, z: number): Paint | null => {
    const lx = Math.abs((x - at[0]) / size) - 0.0365,
      ly = (y - at[1]) / size - 0.0925;
    const r = Math.hypot(lx * 1.05, ly);
    if ((z - at[2]) / size < 0.075) return null;
    if (Math.hypot(((x - at[0]) / size > 0 ? lx : -lx) - 0.0035, ly - 0.0045) < 0.0032) return SPARK;
    return r < 0.0056 ? PUPIL : r < 0.0122 ? { ...PUPIL, dye: looks.iris, brush: 1 } : null;
  };
  const nose = melt(
    0.012,
    limb([0, 0.104, 0.092], [0, 0.07, 0.112 + 0.01 * looks.nose], 0.0105, 0.0165 * looks.nose),
    both(ball([0.0155 * looks.nose, 0.064, 0.102], 0.0115 * looks.nose)),
  );
  return [
    { shape: put(skull), paint: looks.skin, carry },
    { shape: put(both(egg([0.047, 0.068, 0.072], [0.026, 0.022, 0.022]))), paint: looks.skin, carry, melt: 0.025 },
    {
      shape: put(
        rope(
          [
            [-0.07, 0.112, 0.066],
            [-0.036, 0.121, 0.094],
            [0, 0.112, 0.1],
            [0.036, 0.121, 0.094],
            [0.07, 0.112, 0.066],
          ],
          [0.009, 0.013, 0.011, 0.013, 0.009],
        ),
      ),
      paint: looks.skin,
      carry,
      melt: 0.02,
    },
    {
      shape: put(both(egg([0.0365, 0.0925, 0.104], [0.0215, 0.0135, 0.014]))),
      paint: looks.skin,
      carry,
      carve: true,
      melt: 0.012,
    },
    {
      shape: put(both(ball([0.0365, 0.0925, 0.073], 0.0228))),
      paint: { dye: EYE_WHITE, rough: 0.3, metal: 0, brush: 0.4, over: eye },
      carry,
    },
    { shape: put(both(placedLid)), paint: looks.skin, carry, melt: 0.003 },
    { shape: put(nose), paint: looks.skin, carry, melt: 0.014 },
    {
      shape: put(
        both(melt(0.008, egg([0.094, 0.092, -0.004], [0.011, 0.03, 0.02]), ball([0.09, 0.068, 0.004], 0.011))),
      ),
      paint: looks.skin,
      carry,
      melt: 0.01,
    },
    {
      shape: put(
        both(
          rope(
            [
              [0.01, 0.128 - 0.0009 * looks.stern, 0.111],
              [0.036, 0.132, 0.105],
              [0.068, 0.114 + 0.0007 * looks.stern, 0.077],
            ],
            [0.0065 * looks.brows, 0.0095 * looks.brows, 0.004 * looks.brows],
          ),
        ),
      ),
      paint: hair,
      carry,
      melt: 0.002,
    },
    {
      shape: put(egg([0, 0.031, 0.089], [0.026, 0.0075, 0.012])),
      paint: { ...looks.skin, dye: LIPS },
      carry,
      melt: 0.008,
    },
  ];
}

/** Half a shell over the eyeball: the upper lid, a little lowered, which gives a calm look. */
const placedLid: Shape = (() => {
  const shell = ball([0.0365, 0.0925, 0.073], 0.0256);
  const tilt = rotationAbout([1, 0, 0], 8);
  const plane = placed(
    { distance: (_x, y) => -y, box: { min: [-1, 0, -1], max: [1, 1, 1] } },
    { turn: tilt, at: [0.0365, 0.1022, 0.073] },
  );
  return { distance: (x, y, z) => Math.max(shell.distance(x, y, z), plane.distance(x, y, z)), box: shell.box };
})();

const EYE_WHITE: Dye = { dark: [0.62, 0.48, 0.38], mid: [0.93, 0.86, 0.75], light: [1, 0.97, 0.9] };
const LIPS: Dye = { dark: [0.4, 0.14, 0.12], mid: [0.72, 0.36, 0.28], light: [0.9, 0.56, 0.45] };
const PUPIL: Paint = {
  dye: { dark: [0.06, 0.03, 0.03], mid: [0.1, 0.05, 0.04], light: [0.2, 0.1, 0.08] },
  rough: 0.15,
  metal: 0,
  brush: 0,
};
const SPARK: Paint = {
  dye: { dark: [1, 0.95, 0.85], mid: [1, 0.97, 0.9], light: [1, 1, 0.95] },
  rough: 0.2,
  metal: 0,
  brush: 0,
};

export const bareSkin = (warm = DYES.skin): Paint => hide(warm, { rough: 0.6 });

/** `free` is the hand that never holds anything: its fingers are sculpted at rest instead of flat. */
export const hands = (skeleton: Skeleton, body: Anatomy, paint: Paint, size = 1.08, free?: Side): Piece[] =>
  SIDES.map((side) => ({
    name: `hand_${side}`,
    parts: [{ shape: hand(skeleton, side, size, side === free), paint, carry: body.carry.hand[side] }],
    grain: 0.0045,
    triangles: 820,
  }));

/** Combed hair or beard, whose strands run downwards. */
export const strands = (color: Dye, fine = 210): Paint => ({
  dye: color,
  rough: 0.66,
  metal: 0,
  relief: (x, y, z) =>
    0.0016 * Math.cos(x * fine + 2.4 * noise(x * 22, y * 7, z * 22)) * Math.cos(z * fine * 0.8 + 1.5),
});
