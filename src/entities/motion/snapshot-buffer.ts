/**
 * Interpolation: other characters are drawn a little in the past, between two positions that the server has sent. So
 * they walk smoothly, although only some 20 positions per second arrive.
 */

import { lerpAngle } from "#control/movement/angles";
import type { Point } from "#shared/protocol/words";

export interface Snapshot extends Point {
  t: number;
  facing: number;
}

const KEEP_MS = 1000;
/**
 * Old records kept for reuse. After a sleep, minutes of updates arrive at once, and all their records would stay in
 * memory.
 */
const MOST_SPARE = 4;

export class SnapshotBuffer {
  private readonly snaps: Snapshot[] = [];
  /** Records for reuse, because each entity gets twenty updates a second. */
  private readonly spare: Snapshot[] = [];
  private readonly sampled: Snapshot = { t: 0, x: 0, z: 0, facing: 0 };

  /** `teleportDist`: over longer distances (metres), the character jumps instead of walking. */
  constructor(
    private readonly delayMs = 100,
    private readonly teleportDist = 10,
  ) {}

  get latest(): Readonly<Snapshot> | null {
    return this.snaps.at(-1) ?? null;
  }

  /**
   * Takes numbers, not the room's object: JavaScript engines allocate memory when one function reads objects of
   * different shapes. Fields that the room hasn't set yet count as 0, because a single NaN would hide the entity for
   * ever.
   */
  push(t: number, x = 0, z = 0, facing = 0): void {
    const { snaps } = this;
    const last = snaps.at(-1);
    // For a character that stands still, as most of a crowd does, only the time of the last snapshot is updated.
    if (last && last.t < t && isAt(last, x, z, facing) && isAt(snaps.at(-2), x, z, facing)) last.t = t;
    else this.record(t, x, z, facing);
  }

  private record(t: number, x: number, z: number, facing: number): void {
    const { snaps, spare } = this;
    const last = snaps.at(-1);
    if (last && (x - last.x) ** 2 + (z - last.z) ** 2 > this.teleportDist ** 2) snaps.length = 0;
    else if (last && last.t >= t) spare.push(snaps.pop()!);
    while (snaps.length > 1 && snaps[1]!.t < t - KEEP_MS) {
      const old = snaps.shift()!;
      if (spare.length < MOST_SPARE) spare.push(old);
    }
    const snap = spare.pop() ?? { t, x, z, facing };
    snap.t = t;
    snap.x = x;
    snap.z = z;
    snap.facing = facing;
    snaps.push(snap);
  }

  /** The interpolated position. Reuses its result. */
  sample(now: number): Readonly<Snapshot> | null {
    const { snaps } = this;
    const target = now - this.delayMs;
    const oldest = snaps[0];
    if (!oldest) return null;
    if (target <= oldest.t) return oldest;
    for (let i = snaps.length - 1; i > 0; i--) {
      const b = snaps[i]!;
      const a = snaps[i - 1]!;
      if (target > b.t) return b;
      if (target < a.t) continue;
      const f = b.t === a.t ? 1 : (target - a.t) / (b.t - a.t);
      this.sampled.t = target;
      this.sampled.x = a.x + (b.x - a.x) * f;
      this.sampled.z = a.z + (b.z - a.z) * f;
      this.sampled.facing = lerpAngle(a.facing, b.facing, f);
      return this.sampled;
    }
    return oldest;
  }
}

function isAt(snap: Snapshot | undefined, x: number, z: number, facing: number): boolean {
  return snap !== undefined && snap.x === x && snap.z === z && snap.facing === facing;
}
