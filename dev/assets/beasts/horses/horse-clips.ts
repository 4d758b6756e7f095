/** How the horse stands, grazes, canters and gallops. */

import { keyed, wave } from "../../kit/motion/curves";
import { smoothstep } from "../../kit/vector";
import type { BeastClip } from "../film";
import { feetAt, type Gait, trailing } from "../gaits";
import { type BeastStance, STANDING } from "../quadruped";

const CANTER: Gait = {
  speed: 6.25,
  seconds: 0.62,
  ground: 0.3,
  falls: { hr: 0.46, hl: 0.68, fr: 0.7, fl: 0.92 },
  lift: 0.2,
  fold: 62,
  centre: { fore: 0.03, hind: 0.06 },
};
/** Hind, hind, fore, fore, then all four gathered in the air. */
const GALLOP: Gait = {
  speed: 12.42,
  seconds: 0.48,
  ground: 0.2,
  falls: { hr: 0.3, hl: 0.42, fr: 0.64, fl: 0.78 },
  lift: 0.3,
  fold: 80,
  centre: { fore: 0.02, hind: 0.12 },
};

function idle(t: number): BeastStance {
  const breath = wave(t);
  // Now and then the head lifts and looks, and a hind leg rests on its toe.
  const look = smoothstep(0.3, 0.42, t) * (1 - smoothstep(0.62, 0.78, t));
  return {
    ...STANDING,
    body: [0.008 * wave(t, 0.1), -0.008 + 0.005 * breath, 0],
    turn: [0.3 * breath, 0.6 * wave(t, 0.2), 0.7 * wave(t, 0.1)],
    arch: 1 + 0.8 * breath,
    curl: 2 * look,
    neck: [3 + 1.4 * wave(t, -0.1) - 4 * look, 1.5 * wave(t, 0.3) + 7 * look, 0],
    head: [2 + 2 * wave(t * 2, 0.2) - 3 * look, 5 * look, 2 * look],
    jaw: 1 + wave(t * 3, 0.3),
    tail: trailing(t, 4, -4, 7, 1, 0.13).map(([x, y, z], i) => [x, y, z + (2 + 2 * i) * wave(t * 2, -0.12 * i)]),
    feet: { ...STANDING.feet, hl: { at: [0, 0.016, 0.06], tip: 22 } },
  };
}

const GRAZE = keyed(
  { neck: [3], stoop: [0], head: [2], body: [0, 0, 0], nose: [0], reachOut: [0], chew: [0] },
  [
    { at: 0, set: { neck: [3], stoop: [0], head: [2], body: [0, -0.008, 0], nose: [0.3], reachOut: [0], chew: [0] } },
    { at: 0.08, set: { neck: [-3], stoop: [0] } },
    {
      at: 0.3,
      set: { neck: [27], stoop: [54], head: [-58], body: [0, -0.045, 0.03], nose: [7], reachOut: [1], chew: [1] },
    },
    { at: 0.45, set: { neck: [28], stoop: [56], head: [-62], nose: [7.4], chew: [1] } },
    {
      at: 0.7,
      set: { neck: [27], stoop: [54], head: [-56], body: [0, -0.045, 0.03], nose: [7], reachOut: [1], chew: [1] },
    },
    { at: 0.93, set: { neck: [-1], stoop: [0], head: [4], body: [0, -0.004, 0], nose: [0], reachOut: [0], chew: [0] } },
    { at: 1, set: { neck: [3], stoop: [0], head: [2], body: [0, -0.008, 0], nose: [0.3], reachOut: [0], chew: [0] } },
  ],
  { head: 0.015 },
);

function graze(t: number): BeastStance {
  const pose = GRAZE(t);
  const bite = pose.chew[0]! * wave(t * 9);
  return {
    ...idle(0),
    body: pose.body as unknown as BeastStance["body"],
    turn: [pose.nose[0]!, 0, 0],
    neck: [pose.neck[0]! + bite * 0.7, 3 * wave(t * 2) * pose.chew[0]!, 0],
    stoop: pose.stoop[0]!,
    head: [pose.head[0]! + bite * 2, 0, 3 * bite],
    jaw: 3 + 5 * Math.max(0, bite),
    tail: trailing(t, 4, -4, 9, 2, 0.13),
    feet: {
      ...STANDING.feet,
      hl: { at: [0, 0.016, 0.06], tip: 22 },
      fr: { at: [0, 0, 0.2 * pose.reachOut[0]!], tip: 0 },
      fl: { at: [0, 0, -0.12 * pose.reachOut[0]!], tip: 0 },
    },
  };
}

/** The back is highest at a quarter of the cycle, when the horse floats. */
function canter(t: number): BeastStance {
  const rise = wave(t);
  return {
    ...STANDING,
    body: [0, -0.055 + 0.055 * rise, 0.03 * wave(t, 0.3)],
    turn: [5.5 * wave(t, 0.62), 1.5 * wave(t, 0.1), 1.5 * wave(t, 0.35)],
    arch: 8 * wave(t, 0.02),
    curl: 2 * wave(t, 0.4),
    neck: [7 - 6 * wave(t, 0.52), 0, 0],
    head: [4 + 5 * wave(t, 0.42), 0, 0],
    jaw: 2,
    tail: trailing(t, 4, 48, 5).map(([x, y, z], i) => [x + 9 * wave(t, -0.12 * i - 0.1), y, z]),
    feet: feetAt(CANTER, t),
  };
}

function gallop(t: number): BeastStance {
  // Highest at 17 percent of the cycle.
  const rise = wave(t, 0.08);
  return {
    ...STANDING,
    body: [0, -0.075 + 0.085 * rise, 0.05 * wave(t, 0.35)],
    turn: [3 + 7.5 * wave(t, 0.68), 1.2 * wave(t, 0.1), 1.2 * wave(t, 0.3)],
    arch: 3 + 15 * wave(t, 0.1),
    curl: 1.5 * wave(t, 0.4),
    neck: [17 - 7 * wave(t, 0.56), 0, 0],
    head: [-9 + 7 * wave(t, 0.46), 0, 0],
    jaw: 5,
    tail: trailing(t, 4, 66, 5).map(([x, y, z], i) => [x + 10 * wave(t, -0.12 * i - 0.1), y, z]),
    feet: feetAt(GALLOP, t),
  };
}

export const HORSE_CLIPS: Readonly<Record<string, BeastClip>> = {
  Idle: { seconds: 4, loop: true, at: idle },
  Idle2: { seconds: 5, at: graze },
  Run: { seconds: CANTER.seconds, loop: true, at: canter },
  Gallop: { seconds: GALLOP.seconds, loop: true, at: gallop },
};
