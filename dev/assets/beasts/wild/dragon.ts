/** The dragon: a heavy chest, a neck like a drawn bow, a crown of horns, wings half open. */

import type { Figure } from "../../kit/file/figure";
import type { Slot } from "../../kit/file/model-file";
import { cloth, DYES, dye, hide, type Paint } from "../../kit/paint/dyes";
import { noise } from "../../kit/paint/solid-noise";
import type { Skeleton } from "../../kit/rig/skeleton";
import { along, blended, type Carry, rigid } from "../../kit/rig/weights";
import type { Part } from "../../kit/sculpt/sculpture";
import { ball, egg, limb, placed, rope, type Shape } from "../../kit/sculpt/shapes";
import {
  add,
  clamp,
  cross,
  DEGREE,
  dot,
  euler,
  fromAxes,
  IDENTITY,
  inverse,
  lerp,
  mirrorX,
  mix,
  multiply,
  normalise,
  type Quat,
  rotate,
  rotationAbout,
  scale,
  smoothstep,
  sub,
  type Vec3,
} from "../../kit/vector";
import { Clay, claws, type Girth, testBend } from "../build";
import type { BeastClip } from "../film";
import { flesh, ramp } from "../flesh";
import { prowl, WALK_FALLS } from "../prowl";
import { type BeastStance, type BodyPlan, LEGS, type LegId, quadrupedSkeleton } from "../quadruped";
import { scaleRelief } from "./lizard";

/** The left wing, half open: shoulder, elbow, wrist and the tips of three fingers; it is sewn to the flank. */
const WING = {
  shoulder: [0.15, 1.08, 0.2],
  elbow: [0.52, 1.36, -0.04],
  wrist: [0.84, 1.84, 0.1],
  fingers: [
    [1.5, 1.74, -0.3],
    [1.38, 1.2, -0.68],
    [0.92, 0.88, -0.86],
  ],
  flank: [0.15, 0.88, -0.42],
} as const satisfies Record<string, Vec3 | readonly Vec3[]>;

const wingBones = (["l", "r"] as const).flatMap((side) => {
  const at = (v: Vec3): Vec3 => (side === "l" ? v : mirrorX(v));
  return [
    { name: `wing_1_${side}`, parent: "chest", joint: at(WING.shoulder) },
    { name: `wing_2_${side}`, parent: `wing_1_${side}`, joint: at(WING.elbow) },
    ...WING.fingers.map((_, i) => ({
      name: `finger_${i + 1}_${side}`,
      parent: `wing_2_${side}`,
      joint: at(WING.wrist),
    })),
  ];
});

export const DRAGON_PLAN: BodyPlan = {
  hips: [0, 0.72, -0.42],
  middle: [0, 0.8, -0.06],
  chest: [0, 0.87, 0.26],
  neck: [
    [0, 1.02, 0.5],
    [0, 1.2, 0.63],
    [0, 1.37, 0.71],
  ],
  head: [0, 1.5, 0.83],
  jaw: [0, 1.46, 0.92],
  tail: [
    [0, 0.66, -0.7],
    [0, 0.5, -0.95],
    [0, 0.34, -1.18],
    [0, 0.24, -1.42],
    [0, 0.28, -1.7],
  ],
  fore: {
    root: [0.2, 0.8, 0.27],
    ankle: [0.26, 0.1, 0.33],
    bones: [0.25, 0.28, 0.2],
    sole: [0, -0.1, 0.06],
    knee: [0, 0, -1],
  },
  hind: {
    root: [0.19, 0.72, -0.42],
    ankle: [0.27, 0.1, -0.5],
    bones: [0.29, 0.27, 0.17],
    sole: [0, -0.1, 0.06],
    knee: [0, 0, 1],
  },
  more: wingBones,
};

const GIRTH: Girth = {
  hips: [0.23, 0.23],
  waist: [0.245, 0.25],
  chest: [0.27, 0.3],
  neck: [0.26, 0.2, 0.155, 0.13, 0.11],
  tail: [0.2, 0.17, 0.13, 0.095, 0.06, 0.03],
  fore: [0.15, 0.11, 0.085, 0.08],
  hind: [0.19, 0.13, 0.088, 0.085],
  paw: [0.105, 0.055, 0.13],
  melt: 0.08,
};

/** Breath and fire begin here. */
export const MOUTH: Slot = {
  name: "ValveBipedBip01_Jaw",
  bone: "jaw",
  placement: { turn: [0, 0, 0, 1], at: [0, 0.02, 0.27] },
  scale: 1,
};

/** The head is sculpted in life size, then made larger about this point, to be read from afar. */
const NAPE: Vec3 = [0, 1.5, 0.82];
const HEAD_SIZE = 1.28;

export function dragon(): Figure {
  const skeleton = quadrupedSkeleton(DRAGON_PLAN);
  const clay = new Clay(DRAGON_PLAN, skeleton, 0.09).body(GIRTH);
  const { head, spine, tail } = clay;
  const jaw = blended(head, rigid(skeleton, "jaw"), (_x, y, z) => smoothstep(0.9, 1.0, z) * smoothstep(1.468, 1.45, y));

  const big = (shape: Shape): Shape => placed(shape, { turn: IDENTITY, at: scale(NAPE, 1 - HEAD_SIZE) }, HEAD_SIZE);
  const onSkull = (shape: Shape, carry: Carry, soft: number) => clay.add(big(shape), carry, soft);
  onSkull(egg([0, 1.545, 0.88], [0.115, 0.1, 0.13]), head, 0.05);
  onSkull(limb([0, 1.53, 0.96], [0, 1.5, 1.15], 0.075, 0.056), head, 0.04);
  onSkull(limb([0, 1.45, 0.92], [0, 1.425, 1.12], 0.055, 0.04), jaw, 0.01);
  for (const s of [1, -1]) {
    onSkull(
      rope(
        [
          [0.05 * s, 1.59, 1.0],
          [0.095 * s, 1.61, 0.94],
          [0.125 * s, 1.6, 0.84],
        ],
        [0.022, 0.032, 0.02],
      ),
      head,
      0.02,
    );
    onSkull(egg([0.085 * s, 1.49, 0.89], [0.05, 0.065, 0.09]), head, 0.03);
    onSkull(ball([0.036 * s, 1.545, 1.165], 0.025), head, 0.025);
    clay.add(
      rope(
        [WING.shoulder, WING.elbow, WING.wrist].map((v): Vec3 => (s > 0 ? v : mirrorX(v))),
        [0.1, 0.066, 0.044],
      ),
      along(skeleton, ["chest", ...["wing_1", "wing_2"].map((bone) => `${bone}_${s > 0 ? "l" : "r"}`)], 0.06),
      0.05,
    );
  }

  const parts: Part[] = [flesh(clay.muscles, hideOfScales())];
  const put = (shape: Shape, paint: Paint, carry = head, soft?: number) =>
    parts.push({ shape, paint, carry, ...(soft === undefined ? {} : { melt: soft }) });
  const onHead = (shape: Shape, paint: Paint, carry = head, soft?: number) => put(big(shape), paint, carry, soft);
  const horn = hide(dye("#2e2017", "#8c7250", "#e0c594"), { rough: 0.4 });
  for (const s of [1, -1]) {
    onHead(
      rope(
        [
          [0.065 * s, 1.61, 0.86],
          [0.125 * s, 1.7, 0.74],
          [0.16 * s, 1.73, 0.58],
          [0.14 * s, 1.82, 0.44],
        ],
        [0.042, 0.036, 0.025, 0.004],
      ),
      horn,
      head,
      0.014,
    );
    onHead(
      rope(
        [
          [0.11 * s, 1.54, 0.83],
          [0.19 * s, 1.56, 0.73],
          [0.23 * s, 1.6, 0.62],
        ],
        [0.032, 0.023, 0.004],
      ),
      horn,
      head,
      0.012,
    );
    onHead(
      rope(
        [
          [0.11 * s, 1.47, 0.85],
          [0.175 * s, 1.45, 0.77],
          [0.21 * s, 1.47, 0.68],
        ],
        [0.026, 0.018, 0.004],
      ),
      horn,
      head,
      0.012,
    );
    const slit = hide(dye("#120808", "#1c0e0c", "#3a2018"), { brush: 0, rough: 0.1 });
    onHead(
      ball([0.09 * s, 1.57, 0.955], 0.026),
      hide(dye("#8a3c0c", "#f2a22c", "#ffe88a"), {
        glow: 1,
        rough: 0.15,
        brush: 0,
        over: (_x, _y, z) => (Math.abs(z - NAPE[2] - (0.966 - NAPE[2]) * HEAD_SIZE) < 0.007 ? slit : null),
      }),
    );
    for (let i = 0; i < 5; i++) {
      const long = i % 2 ? 0.026 : 0.042;
      onHead(
        limb(
          [(0.064 - i * 0.007) * s, 1.475, 0.975 + i * 0.042],
          [(0.066 - i * 0.007) * s, 1.475 - long, 0.98 + i * 0.042],
          0.012,
          0.003,
        ),
        hide(DYES.bone, { rough: 0.3 }),
      );
    }
    const wrist: Vec3 = s > 0 ? WING.wrist : mirrorX(WING.wrist);
    put(
      rope([wrist, add(wrist, [0.02 * s, 0.08, 0.05]), add(wrist, [0.01 * s, 0.12, 0.12])], [0.038, 0.024, 0.004]),
      horn,
      rigid(skeleton, `wing_2_${s > 0 ? "l" : "r"}`),
      0.01,
    );
  }
  // Plates from the crown to the spade of the tail.
  const ridge: readonly (readonly [y: number, z: number, tall: number])[] = [
    [1.6, 0.74, 0.1],
    [1.5, 0.62, 0.12],
    [1.38, 0.51, 0.13],
    [1.27, 0.39, 0.15],
    [1.18, 0.25, 0.17],
    [1.11, 0.1, 0.17],
    [1.04, -0.05, 0.16],
    [0.98, -0.2, 0.15],
    [0.93, -0.35, 0.14],
    [0.86, -0.5, 0.13],
    [0.78, -0.66, 0.12],
    [0.68, -0.81, 0.11],
    [0.57, -0.95, 0.1],
    [0.46, -1.09, 0.085],
    [0.37, -1.22, 0.07],
    [0.31, -1.34, 0.06],
  ];
  ridge.forEach(([y, z, tall], i) => {
    put(
      rope(
        [
          [0, y - 0.05, z + 0.02],
          [0.008 * (i % 2 ? 1 : -1), y + tall * 0.45, z - tall * 0.25],
          [0, y + tall, z - tall * 0.85],
        ],
        [tall * 0.34, tall * 0.24, 0.005],
      ),
      horn,
      rootedAt([0, y, z], z < -0.5 ? tail : spine),
      0.015,
    );
  });
  for (const s of [1, -1])
    put(
      rope(
        [
          [0, 0.27, -1.6],
          [0.1 * s, 0.29, -1.68],
          [0.05 * s, 0.31, -1.84],
        ],
        [0.04, 0.035, 0.005],
      ),
      horn,
      tail,
      0.03,
    );
  put(
    rope(
      [
        [0, 0.27, -1.62],
        [0, 0.32, -1.78],
        [0, 0.38, -1.95],
      ],
      [0.045, 0.04, 0.005],
    ),
    horn,
    tail,
    0.03,
  );
  for (const id of LEGS)
    for (const claw of claws(DRAGON_PLAN, id, GIRTH.paw, 0.085)) put(claw, horn, rigid(skeleton, `foot_${id}`));

  return {
    name: "dragon",
    skeleton,
    pieces: [
      { name: "dragon", parts, grain: 0.0112, triangles: 6600 },
      {
        name: "membrane",
        parts: [1, -1].flatMap((s) => wing(skeleton, s > 0 ? "l" : "r")),
        grain: 0.0112,
        triangles: 1900,
        sharpness: 0.7,
        whole: true,
      },
    ],
    testPose: {
      ...testBend(DRAGON_PLAN),
      ...Object.fromEntries(Object.entries(wingTurns(1, 0)).map(([bone, turn]) => [bone, euler(...turn)])),
    },
    height: 1.95,
  };
}

/** Moves as one piece with the skin at that point. */
const rootedAt =
  (root: Vec3, carry: Carry): Carry =>
  (_x, _y, _z, shares, amount) =>
    carry(...root, shares, amount);

/** The skin follows the bones next to it, so that it drapes itself when the fingers close. */
function wingCarry(skeleton: Skeleton, side: "l" | "r"): Carry {
  const { shoulder, elbow, wrist, fingers, flank } = WING;
  const lines: readonly (readonly [bone: string, from: Vec3, to: Vec3])[] = [
    ["chest", shoulder, flank],
    [`wing_1_${side}`, shoulder, elbow],
    [`wing_2_${side}`, elbow, wrist],
    ...fingers.map((tip, i) => [`finger_${i + 1}_${side}`, wrist, tip] as const),
  ];
  const bones = lines.map(([bone, from, to]) => {
    const way = sub(to, from);
    return { index: skeleton.indexOf(bone), from, way, l2: dot(way, way) };
  });
  const pulls = new Float64Array(bones.length);
  return (x, y, z, shares, amount) => {
    const point: Vec3 = [Math.abs(x), y, z];
    let sum = 0;
    for (const [i, { from, way, l2 }] of bones.entries()) {
      const off = sub(point, from);
      const gap = sub(off, scale(way, clamp(dot(off, way) / l2)));
      pulls[i] = 1 / (dot(gap, gap) + 1e-4) ** 2;
      sum += pulls[i]!;
    }
    for (const [i, { index }] of bones.entries()) shares[index]! += (amount * pulls[i]!) / sum;
  };
}

/** Skin between the fingers, with a hem that hangs in bows, and the fingers that stretch it. */
function wing(skeleton: Skeleton, side: "l" | "r"): Part[] {
  const carry = wingCarry(skeleton, side);
  const at = (v: Vec3): Vec3 => (side === "l" ? v : mirrorX(v));
  const { shoulder, elbow, wrist, fingers, flank } = WING;
  const [first, second, third] = fingers;
  const bow = (a: Vec3, b: Vec3, to: Vec3): Vec3 => mix(mix(a, b, 0.5), to, 0.24);
  const sheets: [Vec3, Vec3, Vec3][] = [
    [wrist, first, bow(first, second, wrist)],
    [wrist, bow(first, second, wrist), second],
    [wrist, second, bow(second, third, wrist)],
    [wrist, bow(second, third, wrist), third],
    [wrist, third, elbow],
    [elbow, third, bow(third, flank, elbow)],
    [elbow, bow(third, flank, elbow), flank],
    [elbow, flank, shoulder],
  ];
  const skin: Paint = hide(dye("#3a241c", "#8a6250", "#caa280"), {
    rough: 0.75,
    relief: (x, y, z) => 0.0012 * noise(x * 30, y * 30, z * 30),
    over: (x, y, z) => {
      // Veins run from the wrist outwards, and the hem is dark.
      const dx = Math.abs(x) - wrist[0],
        dy = y - wrist[1],
        dz = z - wrist[2];
      const far = Math.hypot(dx, dy, dz);
      const angle = Math.atan2(dx, -dy - dz) * 6 + 0.35 * noise(x * 6, y * 6, z * 6);
      return far > 0.16 && Math.abs(angle - Math.round(angle)) < 0.05 + far * 0.03 ? veins : null;
    },
  });
  const veins = hide(dye("#20120e", "#54342a", "#8c6450"), { rough: 0.75 });
  const bone = hide(dye("#1a110e", "#54432f", "#a08868"), { rough: 0.5 });
  const finger = (tip: Vec3, thick: number): Part => {
    const middle = add(mix(wrist, tip, 0.5), [0, 0.018, 0]);
    return {
      shape: rope([at(wrist), at(middle), at(tip)], [thick, thick * 0.7, 0.008]),
      paint: bone,
      carry,
      melt: 0.015,
    };
  };
  return [
    {
      shape: sheet(
        sheets.map((t) => t.map(at) as [Vec3, Vec3, Vec3]),
        0.0105,
      ),
      paint: skin,
      carry,
    },
    ...fingers.map((tip, i) => finger(tip, 0.034 - i * 0.003)),
  ];
}

/** Thin triangles that hang together. */
function sheet(triangles: readonly (readonly [Vec3, Vec3, Vec3])[], thick: number): Shape {
  const planes = triangles.map(([a, b, c]) => {
    const edges = (
      [
        [a, b],
        [b, c],
        [c, a],
      ] as const
    ).map(([from, to]) => ({ from, way: sub(to, from), l2: dot(sub(to, from), sub(to, from)) }));
    const n = normalise(cross(sub(b, a), sub(c, a)));
    return { edges: edges.map((edge) => ({ ...edge, out: cross(edge.way, n) })), n, a };
  });
  const corners = triangles.flat();
  const reachOf = (k: 0 | 1 | 2, best: (...v: number[]) => number) => best(...corners.map((c) => c[k]));
  return {
    distance: (x, y, z) => {
      let least = Infinity;
      for (const { edges, n, a } of planes) {
        let inside = true;
        let rim = Infinity;
        for (const { from, way, l2, out } of edges) {
          const px = x - from[0],
            py = y - from[1],
            pz = z - from[2];
          if (px * out[0] + py * out[1] + pz * out[2] > 0) inside = false;
          const t = Math.min(1, Math.max(0, (px * way[0] + py * way[1] + pz * way[2]) / l2));
          const dx = px - way[0] * t,
            dy = py - way[1] * t,
            dz = pz - way[2] * t;
          rim = Math.min(rim, dx * dx + dy * dy + dz * dz);
        }
        const off = (x - a[0]) * n[0] + (y - a[1]) * n[1] + (z - a[2]) * n[2];
        least = Math.min(least, inside ? off * off : rim);
      }
      return Math.sqrt(least) - thick;
    },
    box: {
      min: add([reachOf(0, Math.min), reachOf(1, Math.min), reachOf(2, Math.min)], scale([1, 1, 1], -thick)),
      max: add([reachOf(0, Math.max), reachOf(1, Math.max), reachOf(2, Math.max)], scale([1, 1, 1], thick)),
    },
  };
}

/** Pale and warm, because the client lays the skin's colour over it. */
function hideOfScales(): Paint {
  const relief = scaleRelief(0.055, 0.0021);
  const middle = hide(dye("#1e1512", "#64503f", "#b0967a"), { rough: 0.5, relief });
  const toBack = ramp(middle, hide(dye("#0c0807", "#2a201a", "#64523f"), { rough: 0.45 }));
  const plates = cloth(dye("#4a3a2c", "#a68c68", "#e0c69c"), { rough: 0.55 });
  const seam = cloth(dye("#1e1510", "#54422f", "#8c7252"), { rough: 0.6 });
  return {
    ...middle,
    over: (x, y, z) => {
      const aside = Math.abs(x);
      // Broad plates run down the throat and along the belly.
      const front = z > 0.3 ? z - 0.42 - (y - 0.9) * 0.62 : -1;
      const throat = z > 0.3 && front > 0.04 && aside < 0.12 && y < 1.44;
      const belly = z <= 0.42 && z > -1.2 && y < 0.63 + Math.min(0, z + 0.5) * 0.42 && aside < 0.15 && y > 0.2;
      if (throat || belly) return ((throat ? y : z) * 13 + 20) % 1 < 0.14 ? seam : plates;
      const ragged = 0.06 * noise(x * 12, y * 12, z * 12);
      const spine = z > 0.3 ? 0.95 + (z - 0.3) * 1.25 : 0.93 + Math.min(0, z + 0.35) * 0.62;
      return toBack(smoothstep(spine - 0.12, spine + 0.08, y + ragged - aside * 0.25) * 0.9);
    },
  };
}

const bases = prowl({
  leg: 0.72,
  pace: { speed: 1.4, seconds: 1.15, ground: 0.62, falls: WALK_FALLS, lift: 0.14, fold: 34 },
  bounds: false,
  tail: [0, 9],
  tailBones: 4,
  neck: 2,
  weight: 0.45,
  limber: 0.8,
  breathes: true,
  side: 0.26,
  breath: 3.6,
});

/** Where the bones of the left wing point when it lies against the flank. */
const FOLDED: readonly (readonly [bone: string, rest: Vec3, folded: Vec3])[] = [
  ["wing_1", sub(WING.elbow, WING.shoulder), [0.45, 0.35, -0.8]],
  ["wing_2", sub(WING.wrist, WING.elbow), [0.12, -0.05, 1]],
  ["finger_1", sub(WING.fingers[0], WING.wrist), [0.1, -0.12, -1]],
  ["finger_2", sub(WING.fingers[1], WING.wrist), [0.06, -0.32, -0.95]],
  ["finger_3", sub(WING.fingers[2], WING.wrist), [0.02, -0.5, -0.87]],
];

/** Folds the left wing: turns of its bones, each relative to its parent. */
const FOLDS = FOLDED.map(([bone], i): readonly [bone: string, axis: Vec3, degrees: number] => {
  const carrier = Math.min(i, 2) - 1;
  const [x, y, z, w] = carrier < 0 ? foldOf(i) : multiply(inverse(foldOf(carrier)), foldOf(i));
  const shorter = w < 0 ? -1 : 1;
  return [bone, normalise([x * shorter, y * shorter, z * shorter]), (2 * Math.acos(Math.abs(w))) / DEGREE];
});

/** Turns the whole fan alike, so that its skin stays smooth. */
function foldOf(bone: number): Quat {
  const frame = (k: 1 | 2): Quat => {
    const way = normalise(FOLDED[bone]![k]);
    const out = normalise(cross(cross(FOLDED[2]![k], FOLDED[4]![k]), way));
    return fromAxes(cross(way, out), way, out);
  };
  return multiply(frame(2), inverse(frame(1)));
}

function wingTurns(folded: number, raised: number): Record<string, Vec3> {
  return Object.fromEntries(
    FOLDS.flatMap(([bone, axis, degrees]) => {
      const fold = rotationAbout(axis, degrees * folded);
      const [x, y, z] = anglesOf(bone === "wing_1" ? multiply(rotationAbout([0, 0, 1], raised), fold) : fold);
      return [
        [`${bone}_l`, [x, y, z]],
        [`${bone}_r`, [x, -y, -z]],
      ];
    }),
  );
}

/** The inverse of `euler`: the angles of a turn. */
function anglesOf(turn: Quat): Vec3 {
  const [x, y, z] = [rotate(turn, [1, 0, 0]), rotate(turn, [0, 1, 0]), rotate(turn, [0, 0, 1])];
  return [Math.atan2(y[2], z[2]), Math.asin(clamp(-x[2], -1, 1)), Math.atan2(x[1], x[0])].map(
    (v) => v / DEGREE,
  ) as unknown as Vec3;
}

/** Degrees by which the wings are raised, and the share by which they are folded, at moments of each clip. */
const WINGS: Readonly<Record<string, (t: number) => readonly [raised: number, folded: number]>> = {
  Idle: (t) => [2 * Math.sin(t * 2 * Math.PI), 0.96 + 0.04 * Math.sin(t * 2 * Math.PI - 0.8)],
  Walk: (t) => [2 * Math.sin(t * 4 * Math.PI), 0.94 + 0.05 * Math.sin(t * 4 * Math.PI - 0.9)],
  Attack: (t) => [0, 1 - 0.35 * Math.sin(Math.PI * smoothstep(0.2, 0.8, t))],
  HitReact: (t) => [10 * Math.sin(Math.PI * t ** 0.6), 1 - 0.25 * Math.sin(Math.PI * t ** 0.6)],
  Death: (t) => [0, 1 - 0.6 * Math.sin(Math.PI * smoothstep(0, 0.9, t))],
  // Folded again when the breath comes: then players look for their way out of it.
  Spellcast_Shoot: (t) => {
    const open = smoothstep(0.02, 0.2, t) * smoothstep(0.58, 0.38, t);
    return [30 * open, 1 - open];
  },
};

/**
 * It stalks with its head low. Whoever fights it from the far side still sees himself and
 * the warnings on the ground, because the camera looks over it. `low` is 0 for the stance as it was, 1 for the lowest.
 */
function stalking(stance: BeastStance, low: number): BeastStance {
  const back: Vec3 = [0, 0, -0.25]; // room for the neck between it and its prey
  const foot = (id: LegId) => ({ ...stance.feet[id], at: add(stance.feet[id].at, back) });
  // So low, the body must not rear or dip as far as the clip wants.
  const within = (v: number, least: number, most: number) => lerp(v, clamp(v, least, most), low);
  const [x, y, z] = stance.body;
  const [pitch, ...lean] = stance.turn;
  const [nod, ...aside] = stance.neck;
  return {
    ...stance,
    body: add([x, within(y, -0.04, 0.05) - 0.26 * low, within(z, -0.12, 0.24)], back),
    turn: [within(pitch, -8, 1), ...lean],
    arch: within(stance.arch, -8, 5),
    stoop: 80 * low,
    neck: [within(nod, -5, 2) + 4 * low, ...aside],
    head: add(stance.head, [-74 * low, 0, 0]),
    feet: { fl: foot("fl"), fr: foot("fr"), hl: foot("hl"), hr: foot("hr") },
  };
}

export const DRAGON_CLIPS: Readonly<Record<string, BeastClip>> = Object.fromEntries(
  Object.entries(bases).map(([name, clip]) => [
    name,
    {
      ...clip,
      at: (t: number) => {
        const [raised, folded] = WINGS[name]!(t);
        const low = name === "Death" ? 1 - smoothstep(0, 0.8, t) : 1;
        return { ...stalking(clip.at(t), low), more: wingTurns(folded, raised) };
      },
    },
  ]),
);
