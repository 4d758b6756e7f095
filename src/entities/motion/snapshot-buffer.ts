/**
 * Interpolation: other characters are drawn a little in the past, between two positions that the server has sent. They
 * walk smoothly although updates arrive in steps.
 */

import { lerpAngle } from "#control/movement/angles";
import type { Point } from "#shared/protocol/words";

export interface Snapshot extends Point {
  t: number;
  facing: number;
}

const KEEP_MS = 1000;
/** A page that wakes hears of minutes at once. */
const MOST_SPARE = 4;

export class SnapshotBuffer {
  private readonly snaps: Snapshot[] = [];
  /** To write into again: each entity gets twenty a second. */
  private readonly spare: Snapshot[] = [];
  private readonly sampled: Snapshot = { t: 0, x: 0, z: 0, facing: 0 };

  /** A longer way than `teleportDist`, in metres, is a jump. */
  constructor(
    private readonly delayMs = 100,
    private readonly teleportDist = 10,
  ) {}

  get latest(): Readonly<Snapshot> | null {
    return this.snaps.at(-1) ?? null;
  }

  /**
   * Takes numbers, not the room's record: to read records of different shapes in one place allocates for each number.
   * Fields that the room has not set yet count as 0, because a single NaN would hide the entity for good.
   */
  push(t: number, x = 0, z = 0, facing = 0): void {
    const { snaps } = this;
    const last = snaps.at(-1);
    // Most of a crowd stands: its last snapshot only grows younger.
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

  /** One record a buffer, overwritten by the next call. */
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
