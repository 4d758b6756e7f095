/** Plays a beast's clips and records how its bones move. */

import type { ClipTracks } from "../kit/file/clip-file";
import type { Quat, Vec3 } from "../kit/vector";
import type { BeastStance } from "./quadruped";

export interface MotionClip<S> {
  seconds: number;
  loop?: boolean;
  at: (t: number) => S;
}
export type BeastClip = MotionClip<BeastStance>;
export type Solve<S> = (stance: S) => { turns: ReadonlyMap<string, Quat>; hips: Vec3 };

const RATE = 30;

function film<S>(clip: MotionClip<S>, solve: Solve<S>, size: number): ClipTracks {
  const steps = Math.max(12, Math.round(clip.seconds * RATE));
  const turns = new Map<string, Quat[]>();
  const hips: Vec3[] = [];
  for (let step = 0; step <= steps; step++) {
    const posed = solve(clip.at(clip.loop ? (step % steps) / steps : step / steps));
    for (const [name, turn] of posed.turns) {
      const list = turns.get(name) ?? [];
      const last = list.at(-1);
      const flips = last !== undefined && turn.reduce((sum, v, i) => sum + v * last[i]!, 0) < 0;
      list.push(flips ? (turn.map((v) => -v) as unknown as Quat) : turn);
      turns.set(name, list);
    }
    hips.push(posed.hips.map((v) => v * size) as unknown as Vec3);
  }
  const times = Float32Array.from({ length: steps + 1 }, (_, i) => (i / steps) * clip.seconds);
  return { times, turns, hips };
}

/** All clips of a body, for a file that is `size` times as large as the sculpture. */
export const filmAll = <S>(
  clips: Readonly<Record<string, MotionClip<S>>>,
  solve: Solve<S>,
  size: number,
): Record<string, ClipTracks> =>
  Object.fromEntries(Object.entries(clips).map(([name, clip]) => [name, film(clip, solve, size)]));
