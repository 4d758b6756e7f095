/** Limits the `move` messages: sent only after a change, and at most twenty times a second. */
import type { ClientMessages } from "#shared/protocol/messages";
import { wrapAngle } from "./angles";

export type MoveRecord = ClientMessages["move"];

const TOLERANCE = 0.001;
/** Each release is sent again after this time: if it was lost, the character would run or attack for ever. */
export const RELEASE_AGAIN_MS = 500;

/** Copies the values, so callers may reuse their objects. */
export class MoveSendLimiter {
  private readonly gapMs: number;
  private readonly lastSent: MoveRecord = { dx: 0, dz: 0, facing: 0 };
  private known = false;
  private lastSentAt = Number.NEGATIVE_INFINITY;
  private againAt = Number.POSITIVE_INFINITY;

  constructor(maxPerSec = 20) {
    this.gapMs = 1000 / maxPerSec;
  }

  /**
   * Returns the message to send now, or null. A change that comes too early is sent in a later frame. `isSilent`: the
   * server may not receive our messages, so only releases are sent.
   */
  update(now: number, move: Readonly<MoveRecord>, isSilent = false): Readonly<MoveRecord> | null {
    if (now >= this.againAt) this.reset();
    if (now - this.lastSentAt < this.gapMs || (this.known && this.isLast(move))) return null;
    if (isSilent && !this.isRelease(move)) return null;
    return this.force(now, move);
  }

  /** Returns the message for callers that have to send it at once, whatever the limit. */
  force(now: number, move: Readonly<MoveRecord>): Readonly<MoveRecord> {
    if (this.isRelease(move)) this.againAt = now + RELEASE_AGAIN_MS;
    this.lastSent.dx = move.dx;
    this.lastSent.dz = move.dz;
    this.lastSent.facing = move.facing;
    this.known = true;
    this.lastSentAt = now;
    return this.lastSent;
  }

  /** Whether the character walks according to the last message. */
  get isWalking(): boolean {
    return this.lastSent.dx !== 0 || this.lastSent.dz !== 0;
  }

  /** Makes the next `update` send even without a change. */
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
