/** Keeps the line quiet: a movement is sent when it has changed, at most twenty times a second. */
import type { ClientMessages } from "#shared/protocol/messages";
import { wrapAngle } from "./angles";

export type MoveRecord = ClientMessages["move"];

const TOLERANCE = 0.001;
/** A release that got lost would let the character run, or strike, for ever: each is said a second time. */
export const RELEASE_AGAIN_MS = 500;

/** Keeps copies: callers may reuse their record. */
export class MoveSendLimiter {
  private readonly gapMs: number;
  private readonly lastSent: MoveRecord = { dx: 0, dz: 0, facing: 0 };
  private known = false;
  private lastSentAt = Number.NEGATIVE_INFINITY;
  private againAt = Number.POSITIVE_INFINITY;

  constructor(maxPerSec = 20) {
    this.gapMs = 1000 / maxPerSec;
  }

  /** What to send now; on a silent line only a release. A change that came too early is still there in a later frame. */
  update(now: number, move: Readonly<MoveRecord>, isSilent = false): Readonly<MoveRecord> | null {
    if (now >= this.againAt) this.reset();
    if (now - this.lastSentAt < this.gapMs || (this.known && this.isLast(move))) return null;
    if (isSilent && !this.isRelease(move)) return null;
    return this.force(now, move);
  }

  /** Send the answer at once. */
  force(now: number, move: Readonly<MoveRecord>): Readonly<MoveRecord> {
    if (this.isRelease(move)) this.againAt = now + RELEASE_AGAIN_MS;
    this.lastSent.dx = move.dx;
    this.lastSent.dz = move.dz;
    this.lastSent.facing = move.facing;
    this.known = true;
    this.lastSentAt = now;
    return this.lastSent;
  }

  /** As far as the server was told. */
  get isWalking(): boolean {
    return this.lastSent.dx !== 0 || this.lastSent.dz !== 0;
  }

  /** The next `update` sends, changed or not. */
  reset(): void {
    this.known = false;
    this.againAt = Number.POSITIVE_INFINITY;
  }

  private isRelease({ dx, dz }: Readonly<MoveRecord>): boolean {
    return this.isWalking && dx === 0 && dz === 0;
  }

  private isLast(move: Readonly<MoveRecord>): boolean {
    return (
      Math.abs(move.dx - this.lastSent.dx) < TOLERANCE &&
      Math.abs(move.dz - this.lastSent.dz) < TOLERANCE &&
      Math.abs(wrapAngle(move.facing - this.lastSent.facing)) < TOLERANCE
    );
  }
}
