/** The desert snake: a thick coil on the sand and a raised, hooded head that sways before it strikes. */

import type { Figure } from "../../kit/file/figure";
import { type Key, keyed, wave } from "../../kit/motion/curves";
import { DYES, dye, hide, type Paint } from "../../kit/paint/dyes";
import { type Bone, Skeleton } from "../../kit/rig/skeleton";
import { along, blended, type Carry, rigid } from "../../kit/rig/weights";
import type { Part } from "../../kit/sculpt/sculpture";
import { ball, egg, limb, rope, type Shape } from "../../kit/sculpt/shapes";
import { add, euler, IDENTITY, type Quat, smoothstep, type Vec3 } from "../../kit/vector";
import type { MotionClip } from "../film";
import { flesh, type Muscle, ramp } from "../flesh";
import { scaleRelief } from "./lizard";

/** From where the neck rises to the head. */
const NECK: readonly Vec3[] = [
  [0, 0.12, 0.1],
  [0, 0.3, 0.2],
  [0, 0.52, 0.16],
  [0, 0.72, 0.12],
  [0, 0.86, 0.2],
];
/** Along the ground, in bows, to the tip of the tail. */
const TAIL: readonly Vec3[] = [
  [0.1, 0.112, -0.06],
  [0.3, 0.109, -0.08],
  [0.34, 0.103, -0.26],
  [0.12, 0.098, -0.35],
  [-0.13, 0.088, -0.3],
  [-0.3, 0.075, -0.36],
  [-0.3, 0.059, -0.52],
  [-0.1, 0.043, -0.6],
  [0.12, 0.014, -0.56],
];

/**
 * The pelvis sits where neck and coil meet, and both chains start from it. Parents are listed
 * before their children. The ninth tail point gets no bone, as it only marks the tip.
 */
function bones(): Bone[] {
  const list: Bone[] = [{ name: "pelvis", parent: null, joint: NECK[0]! }];
  for (const [i, joint] of NECK.slice(1, 4).entries())
    list.push({ name: `neck_${i + 1}`, parent: i ? `neck_${i}` : "pelvis", joint });
  list.push(
    { name: "head", parent: "neck_3", joint: NECK[4]! },
    { name: "jaw", parent: "head", joint: [0, 0.86, 0.25] },
  );
  for (const [i, joint] of TAIL.slice(0, 8).entries())
    list.push({ name: `tail_${i + 1}`, parent: i ? `tail_${i}` : "pelvis", joint });
  return list;
}

/**
 * Built once and shared: the solver, the carry of the coil and the figure must agree on the same
 * bones and indices.
 */
const skeleton = new Skeleton(bones());

/**
 * shift moves the pelvis away from its rest place. turns holds angles in degrees by bone name, and
 * bones may be left out.
 */
export interface SnakeStance {
  shift: Vec3;
  turns: Readonly<Record<string, Vec3>>;
}

/**
 * Each bone of the skeleton gets an entry, and those the stance doesn't name get no turn. Names
 * that match no bone are passed over silently.
 */
export function solveSnake({ shift, turns }: SnakeStance): { turns: Map<string, Quat>; hips: Vec3 } {
  return {
    turns: new Map(skeleton.bones.map(({ name }) => [name, turns[name] ? euler(...turns[name]!) : IDENTITY])),
    hips: add(NECK[0]!, shift),
  };
}

/**
 * With the pelvis joint in front, stretch 0 belongs to the pelvis and stretch i to tail_i, which
 * coilCarry relies on.
 */
const COIL = [NECK[0]!, ...TAIL];

/** The nearest spot of the coil: which stretch and how far along it, metres from the neck, metres aside. */
function onCoil(x: number, z: number): { stretch: number; share: number; far: number; off: number } {
  // Height plays no part, so points above and below one another find the same spot. On a tie the
  // earlier stretch stays, as a later one must be strictly nearer.
  const best = { stretch: 0, share: 0, far: 0, off: Infinity };
  let run = 0;
  for (let i = 0; i + 1 < COIL.length; i++) {
    const a = COIL[i]!,
      b = COIL[i + 1]!;
    const dx = b[0] - a[0],
      dz = b[2] - a[2];
    const long = Math.hypot(dx, dz);
    // Cut to 0..1 so that the spot never leaves its stretch. Two neighbouring points with the same
    // x and z would divide by zero here.
    const share = Math.min(1, Math.max(0, ((x - a[0]) * dx + (z - a[2]) * dz) / (long * long)));
    const off = Math.hypot(x - a[0] - dx * share, z - a[2] - dz * share);
    // run is the length of the stretches already passed, so it may grow only after this line.
    // Halfway along the first stretch, about 0.189 long, far is 0.094.
    if (off < best.off) Object.assign(best, { stretch: i, share, far: run + long * share, off });
    run += long;
  }
  return best;
}

/** The coil runs back beside itself, so each stretch is carried by its own bone and shares its ends with its neighbours. */
const coilCarry: Carry = (x, _y, z, shares, amount) => {
  // Around the middle of a stretch its own bone carries everything. Towards an end the neighbour's
  // part rises to one half: 0.25 at share 0.75 and 0.5 at share 1. The next stretch starts with
  // the same halves, so the skin does not tear at the joint. The parts add up to amount.
  const { stretch, share } = onCoil(x, z);
  // Clamping folds the missing neighbours at both ends back onto the pelvis and tail_8, so no
  // weight is lost there.
  const bone = (i: number) => skeleton.indexOf(i < 1 ? "pelvis" : `tail_${Math.min(8, i)}`);
  const next = 0.5 * smoothstep(0.5, 1, share),
    before = 0.5 * smoothstep(0.5, 0, share);
  shares[bone(stretch + 1)]! += amount * next;
  shares[bone(stretch - 1)]! += amount * before;
  shares[bone(stretch)]! += amount * (1 - next - before);
};

/**
 * Neck and coil are two ropes that start at the same point with the same radius, 0.112, and melt
 * together. The neck takes its bones along a chain, the coil through coilCarry. Each rope needs as
 * many radii as points, so a new point in NECK or TAIL needs one here too.
 */
export function snake(): Figure {
  const body = along(skeleton, ["pelvis", "neck_1", "neck_2", "neck_3", "head"], 0.07);
  const head = rigid(skeleton, "head");
  // Points ahead of z 0.3 and below y 0.86 follow the jaw bone, those above y 0.872 the head. The
  // layer between is thin so that the mouth opens along a clear line.
  const jaw = blended(
    head,
    rigid(skeleton, "jaw"),
    (_x, y, z) => smoothstep(0.22, 0.3, z) * smoothstep(0.872, 0.86, y),
  );
  const muscles: Muscle[] = [{ shape: rope(NECK, [0.112, 0.108, 0.09, 0.075, 0.07]), carry: body, melt: 0 }];
  muscles.push({
    shape: rope(COIL, [0.112, 0.105, 0.1, 0.096, 0.09, 0.082, 0.072, 0.058, 0.042, 0.008]),
    carry: coilCarry,
    melt: 0.05,
  });
  // A hood, wide and thin, behind the head.
  muscles.push({ shape: egg([0, 0.66, 0.115], [0.19, 0.19, 0.05]), carry: body, melt: 0.05 });
  muscles.push({ shape: egg([0, 0.905, 0.235], [0.095, 0.062, 0.11]), carry: head, melt: 0.04 });
  muscles.push({ shape: egg([0, 0.895, 0.34], [0.066, 0.044, 0.09]), carry: head, melt: 0.04 });
  muscles.push({ shape: egg([0, 0.852, 0.32], [0.062, 0.024, 0.1]), carry: jaw, melt: 0.006 });
  for (const s of [1, -1])
    muscles.push({
      shape: rope(
        [
          [0.04 * s, 0.945, 0.35],
          [0.075 * s, 0.955, 0.29],
          [0.085 * s, 0.94, 0.21],
        ],
        [0.014, 0.022, 0.012],
      ),
      carry: head,
      melt: 0.016,
    });

  const parts: Part[] = [flesh(muscles, scales())];
  // Unlike the muscles, these parts all hang on the head, so fangs and tongue keep their place
  // when the jaw drops.
  const put = (shape: Shape, paint: Paint, melt?: number) =>
    parts.push({ shape, paint, carry: head, ...(melt === undefined ? {} : { melt }) });
  for (const s of [1, -1]) {
    const slit = hide(dye("#120808", "#1c0e0c", "#3a2018"), { brush: 0, rough: 0.1 });
    put(
      ball([0.07 * s, 0.922, 0.295], 0.021),
      hide(dye("#8a3c0c", "#f2a22c", "#ffe88a"), {
        glow: 0.7,
        rough: 0.15,
        brush: 0,
        over: (_x, _y, z) => (Math.abs(z - 0.302) < 0.0045 ? slit : null),
      }),
    );
    put(limb([0.028 * s, 0.865, 0.4], [0.03 * s, 0.805, 0.392], 0.011, 0.0025), hide(DYES.bone, { rough: 0.3 }));
    // Both passes of the loop start a rope at the same point in the mouth and part to 0.028 on
    // either side, which makes the fork of the tongue.
    put(
      rope(
        [
          [0, 0.862, 0.41],
          [0.004 * s, 0.855, 0.48],
          [0.028 * s, 0.862, 0.535],
        ],
        [0.0085, 0.0075, 0.003],
      ),
      hide(DYES.madder, { rough: 0.4 }),
    );
  }
  return {
    name: "snake",
    skeleton,
    pieces: [{ name: "snake", parts, grain: 0.0086, triangles: 6500 }],
    testPose: {
      neck_1: euler(20, 15, 0),
      neck_2: euler(25, 15, 0),
      neck_3: euler(-25, 0, 0),
      tail_2: euler(0, 20, 0),
      tail_4: euler(0, -20, 0),
      tail_6: euler(0, 20, 0),
    },
    height: 0.975,
  };
}

/** Sand with rust-red diamonds down the back, a pale belly, and two eyes painted on the hood. */
function scales(): Paint {
  // One relief for the three back colours, so the scales run on unbroken across the edges of the
  // pattern.
  const relief = scaleRelief(0.03, 0.0014);
  const middle = hide(dye("#6a4620", "#c69650", "#f6d694"), { rough: 0.42, relief });
  const rust = hide(dye("#3c130c", "#8f3a1e", "#d8774a"), { rough: 0.4, relief });
  const rim = hide(dye("#2a1510", "#4e2c1e", "#94664a"), { rough: 0.4, relief });
  const toBelly = ramp(middle, hide(dye("#a48256", "#f2dfb6", "#fffae8"), { rough: 0.5 }));
  const seam = hide(dye("#7c5a38", "#c8a878", "#ecd6aa"), { rough: 0.5 });
  return {
    ...middle,
    over: (x, y, z) => {
      // The coil reaches no higher than about 0.224 (0.112 for its line and 0.112 for its radius),
      // so what lies above 0.235 is neck, hood or head. Thicker or higher coils need a higher
      // limit.
      if (y > 0.235) {
        // The belly plates cover the front of the neck. Their border moves back from z 0.17 to
        // 0.115 between y 0.45 and 0.6, because the neck leans back there.
        const front = y > 0.3 && z > 0.17 - smoothstep(0.45, 0.6, y) * 0.055 - smoothstep(0.86, 0.8, y) * 0 && y < 0.83;
        // A seam comes about every 0.045 in height and takes up 16 per cent of that.
        if (front) return (y * 22) % 1 < 0.16 ? seam : toBelly(1);
        // Height counts by 0.85, so the painted eyes are a little taller than wide. The absolute x
        // puts one on each side.
        const eye = Math.hypot(Math.abs(x) - 0.085, (y - 0.69) * 0.85);
        // Rings from the inside out: pale to 0.026, dark to 0.052, rust to 0.066, and the base
        // colour beyond. The z limit keeps them on the back of the hood.
        if (y < 0.85 && z < 0.13) return eye < 0.026 ? toBelly(1) : eye < 0.052 ? rim : eye < 0.066 ? rust : null;
        if (y > 0.9) return Math.abs(x) < 0.03 + 0.02 * Math.sin(z * 50) ? rust : null;
        return null;
      }
      const { far, off } = onCoil(x, z);
      if (y < 0.05) return toBelly(smoothstep(0.055, 0.03, y));
      // Each diamond is about 0.19 long. In its middle the rust reaches 0.108 aside. At its ends
      // the sum on the middle line is 0.85, over 0.72 but under 0.92, so the dark rims of
      // neighbours touch and form a chain.
      const diamond = Math.abs(((far * 5.2) % 1) - 0.5) * 1.7 + off / 0.15;
      return diamond < 0.72 ? rust : diamond < 0.92 ? rim : null;
    },
  };
}

/**
 * deep scales only the sideways lean. The lower two joints lean 4 and 5, the third and the head 4
 * and 5 the other way, so the head stays nearly upright while the neck swings. The growing shifts
 * let the sway climb the neck.
 */
const sway = (t: number, deep: number): Record<string, Vec3> => ({
  neck_1: [2 * wave(t, 0.1), 0, 4 * deep * wave(t)],
  neck_2: [3 * wave(t * 2, 0.1), 0, 5 * deep * wave(t, -0.08)],
  neck_3: [-3 * wave(t * 2, 0), 0, -4 * deep * wave(t, -0.14)],
  head: [2 * wave(t * 2, -0.1), 4 * wave(t, 0.25), -5 * deep * wave(t, -0.05)],
});

/**
 * Each bone lags 0.17 behind the one before, which sends a sideways wave down the tail.
 */
const coil = (t: number, deep: number): Record<string, Vec3> =>
  Object.fromEntries(Array.from({ length: 8 }, (_, i) => [`tail_${i + 1}`, [0, deep * wave(t, -i * 0.17), 0] as Vec3]));

/**
 * Each field is a list of numbers, even the single jaw angle, so that keyed() can treat them
 * alike. lean holds the forward bend of the three neck bones from the bottom up.
 */
interface Act extends Record<string, readonly number[]> {
  shift: Vec3;
  lean: readonly [one: number, two: number, three: number];
  head: Vec3;
  jaw: readonly [number];
}
const REST: Act = { shift: [0, 0, 0], lean: [0, 0, 0], head: [0, 0, 0], jaw: [2] };

function act(seconds: number, keys: readonly Key<Act>[]): MotionClip<SnakeStance> {
  const play = keyed(REST, keys, { head: 0.02 });
  return {
    seconds,
    // The tail's swing grows from 0 to 5 degrees in the middle of the clip and back to 0, so an
    // act starts and ends with the coil at rest.
    at: (t) => {
      const { shift, lean, head, jaw } = play(t);
      return {
        shift,
        turns: {
          ...coil(t, 5 * Math.sin(Math.PI * t)),
          neck_1: [lean[0], 0, 0],
          neck_2: [lean[1], 0, 0],
          neck_3: [lean[2], 0, 0],
          head,
          jaw: [jaw[0], 0, 0],
        },
      };
    },
  };
}

/**
 * t runs from 0 to 1 over each clip. In the strike the head turns against the neck: at 0.52 the
 * neck bends 38 + 30 - 8 = 60 and the head -46, so the face tips just 14 degrees while it shoots
 * forwards. The jaw goes from 48 to 4 by 0.6, which is the bite. If you change a lean, correct the
 * head with it.
 */
export const SNAKE_CLIPS: Readonly<Record<string, MotionClip<SnakeStance>>> = {
  Idle: {
    seconds: 2.8,
    loop: true,
    at: (t) => ({ shift: [0, 0, 0], turns: { ...sway(t, 1), ...coil(t, 3), jaw: [3 + 3 * wave(t * 2), 0, 0] } }),
  },
  Walk: {
    seconds: 0.95,
    loop: true,
    // neck_1 comes after the spread sway and replaces its value: while moving, the neck leans a
    // steady 12 degrees forwards. Put before the spread, it would be lost.
    at: (t) => ({
      shift: [0.035 * wave(t), 0, 0.02 * wave(t * 2)],
      turns: { ...sway(t, 1.7), ...coil(t, 17), neck_1: [12, 0, 6 * wave(t)], jaw: [3, 0, 0] },
    }),
  },
  Attack: act(0.9, [
    { at: 0, set: REST },
    { at: 0.36, set: { shift: [0, 0, -0.06], lean: [-18, -20, 26], head: [14, 0, 0], jaw: [8] } },
    { at: 0.52, set: { shift: [0, 0, 0.18], lean: [38, 30, -8], head: [-46, 0, 0], jaw: [48] } },
    { at: 0.6, set: { lean: [36, 32, -2], head: [-50, 0, 0], jaw: [4] } },
    { at: 0.78, set: { shift: [0, 0, 0.03], lean: [6, 4, 6], head: [-6, 0, 0], jaw: [2] } },
    { at: 1, set: REST },
  ]),
  HitReact: act(0.45, [
    { at: 0, set: REST },
    { at: 0.25, set: { shift: [0, 0, -0.05], lean: [-14, -18, -12], head: [-14, 18, 14], jaw: [34] } },
    { at: 0.6, set: { lean: [5, 5, 3], head: [4, -4, 0], jaw: [10] } },
    { at: 1, set: REST },
  ]),
  Death: act(1.3, [
    { at: 0, set: REST },
    { at: 0.24, set: { lean: [-14, -14, -16], head: [-22, 10, 0], jaw: [40] } },
    { at: 0.62, set: { lean: [44, 26, 10], head: [-10, 0, 20], jaw: [24] } },
    { at: 0.84, set: { shift: [0, -0.02, 0], lean: [62, 32, 0], head: [-8, 0, 62], jaw: [18] } },
    { at: 1, set: { shift: [0, -0.02, 0], lean: [60, 31, 0], head: [-6, 0, 58], jaw: [14] } },
  ]),
};
