/** How small companions idle, trot, hop and play. */

import { keyed, wave } from "../../kit/motion/curves";
import { smoothstep, type Vec3 } from "../../kit/vector";
import type { BeastClip } from "../film";
import { feetAt, type Gait, trailing } from "../gaits";
import { type BeastStance, type Foot, STANDING } from "../quadruped";

/**
 * `leg` is the measure for body and foot travel, so the same curves suit pets of different size;
 * angles are not scaled by it.
 */
export interface Play {
  leg: number;
  walk: Gait;
  tail: readonly [rise: number, sway: number];
  tailBones: number;
  /** Goes by leaps instead of steps. */
  hops?: boolean;
  /** Turns of ears or wings at a moment of a clip, from 0 to 1. */
  more?: (clip: string, t: number) => Record<string, Vec3>;
}

/**
 * Makes the four clips, each a function from a moment between 0 and 1 to a stance. `more` is asked
 * with the clip's own name, and its key is left out when there is none.
 */
export function frolic({ leg, walk, tail, tailBones, hops, more }: Play): Record<string, BeastClip> {
  const idle = (t: number): BeastStance => {
    // Looks one way, held at 1 from 0.3 to 0.46, then the other, held at -1 from 0.67 to 0.86. It
    // is 0 at both ends, so the loop closes.
    const look =
      smoothstep(0.22, 0.3, t) * (1 - smoothstep(0.46, 0.54, t)) -
      smoothstep(0.6, 0.67, t) * (1 - smoothstep(0.86, 0.94, t));
    return {
      ...STANDING,
      body: [0.02 * leg * wave(t, 0.1), leg * (-0.04 + 0.03 * wave(t * 2)), 0],
      turn: [1.2 * wave(t * 2), 2 * look, wave(t, 0.2)],
      arch: 2 + 2.5 * wave(t * 2, 0.1),
      neck: [2 * wave(t * 2, -0.1), 10 * look, 0],
      head: [-2 + 2 * wave(t * 2, -0.15), 18 * look, 10 * look],
      jaw: 2,
      tail: trailing(t, tailBones, tail[0], tail[1], 1, 0.1),
      ...(more ? { more: more("Idle", t) } : {}),
    };
  };

  // Sits back, scratches behind the ear with a hind foot, shakes itself.
  const scratch = keyed({ sit: [0], paw: [0], shake: [0] }, [
    { at: 0, set: { sit: [0], paw: [0], shake: [0] } },
    { at: 0.18, set: { sit: [1], paw: [0] } },
    { at: 0.28, set: { paw: [1] } },
    { at: 0.58, set: { sit: [1], paw: [1], shake: [0] } },
    { at: 0.68, set: { paw: [0], shake: [1] } },
    { at: 0.84, set: { sit: [0.15], shake: [0.8] } },
    { at: 1, set: { sit: [0], shake: [0] } },
  ]);
  const idle2 = (t: number): BeastStance => {
    const { sit, paw, shake } = scratch(t);
    // Both quick waves are multiplied by their key, so scratching stops with the paw down and
    // shivering dies out by the end.
    const quick = paw[0]! * wave(t * 14);
    const shiver = shake[0]! * wave(t * 12);
    // Sitting slides this foot forward by a quarter of `leg`: 0.0625 for a leg of 0.25.
    const rear: Foot = { at: [0, 0, 0.25 * leg * sit[0]!], tip: 0 };
    // Idle's first moment is frozen as the base; arch and jaw keep its values, while the rest is
    // replaced below.
    return {
      ...idle(0),
      body: [-0.1 * leg * paw[0]!, -0.3 * leg * sit[0]!, -0.08 * leg * sit[0]!],
      turn: [-20 * sit[0]!, 0, 5 * paw[0]! + 7 * shiver],
      neck: [6 * sit[0]!, 10 * paw[0]!, 6 * shiver],
      head: [10 * sit[0]!, 14 * paw[0]!, 20 * paw[0]! + 4 * quick + 22 * shiver],
      tail: trailing(t, tailBones, tail[0], tail[1] * 1.6, 3, 0.1),
      feet: {
        ...STANDING.feet,
        hr: rear,
        hl: {
          at: [0.25 * leg * paw[0]!, leg * paw[0]! * (0.75 + 0.16 * quick), leg * (0.25 * sit[0]! + 0.55 * paw[0]!)],
          tip: -20 * paw[0]!,
        },
      },
      ...(more ? { more: more("Idle2", t) } : {}),
    };
  };

  // Body, neck and tail sway around the feet, which come from the gait alone.
  const trot = (t: number): BeastStance => ({
    ...STANDING,
    body: [0, leg * (-0.06 + 0.07 * wave(t * 2, 0.1)), 0],
    turn: [2 * wave(t * 2, 0.3), 3 * wave(t, 0.1), 3 * wave(t, 0.25)],
    arch: 4 * wave(t * 2, 0.4),
    curl: 4 * wave(t, 0.05),
    neck: [2 + 3 * wave(t * 2, 0.3), -3 * wave(t), 0],
    head: [-3 * wave(t * 2, 0.2), -3 * wave(t), 0],
    jaw: 7,
    tail: trailing(t, tailBones, tail[0] * 1.15, tail[1] * 1.2),
    feet: feetAt(walk, t),
    ...(more ? { more: more("Walk", t) } : {}),
  });

  /** One leap: crouch, push, fly stretched, land on the fore feet, gather. */
  const leap = (t: number, high: number, way: number): BeastStance => {
    // 0 on the ground, 1 from 0.34 to 0.68, and 0 again from 0.8; it tucks and tips the feet.
    const air = smoothstep(0.2, 0.34, t) * (1 - smoothstep(0.68, 0.8, t));
    // Half a sine with its top at 0.5. Outside the flight it must be held at 0, or the sine would
    // turn negative and push the body underground. With a leg of 0.25 and `high` 1.7 the top is
    // 0.425.
    const fly = t < 0.22 || t > 0.78 ? 0 : Math.sin(((t - 0.22) / 0.56) * Math.PI);
    // Two dips, deepest at 0.15 before the push and at 0.85 after landing, with none between 0.3
    // and 0.7.
    const crouch = Math.sin(Math.PI * smoothstep(0, 0.3, t)) + Math.sin(Math.PI * smoothstep(0.7, 1, t));
    const up = high * leg * fly;
    // Positive first, when the fore feet reach ahead and the hind feet trail; later negative,
    // which swaps them and gathers the body. At 0.4 it is exactly 1.
    const stretch = Math.sin(Math.PI * smoothstep(0.18, 0.62, t)) - 0.7 * Math.sin(Math.PI * smoothstep(0.5, 0.95, t));
    const fore: Foot = { at: [0, up * 0.95 + 0.25 * leg * air, leg * (way * stretch + 0.1 * air)], tip: 30 * air };
    // The minus sign sends the hind feet against the fore feet.
    const hind: Foot = { at: [0, up * 0.9 + 0.12 * leg * air, leg * -way * stretch * 1.1], tip: 45 * air };
    return {
      ...STANDING,
      body: [0, up - 0.26 * leg * crouch, 0],
      turn: [
        -20 * Math.sin(Math.PI * smoothstep(0.12, 0.5, t)) + 20 * Math.sin(Math.PI * smoothstep(0.5, 0.92, t)),
        0,
        0,
      ],
      arch: 16 * crouch - 18 * Math.max(0, stretch),
      neck: [-5 * air, 0, 0],
      head: [6 * crouch - 4 * air, 0, 0],
      jaw: 8,
      tail: trailing(t, tailBones, tail[0] + 30 * air, tail[1] * 0.5),
      feet: { fl: fore, fr: fore, hl: hind, hr: hind },
      ...(more ? { more: more("Jump", t) } : {}),
    };
  };

  // A hopping pet walks by lower leaps of a fixed 0.5 seconds, and its gait is not used.
  return {
    Idle: { seconds: 3.2, loop: true, at: idle },
    Idle2: { seconds: 2.6, at: idle2 },
    Walk: hops
      ? { seconds: 0.5, loop: true, at: (t) => leap(t, 0.7, 0.55) }
      : { seconds: walk.seconds, loop: true, at: trot },
    Jump: { seconds: 0.8, at: (t) => leap(t, 1.7, 0.6) },
  };
}
