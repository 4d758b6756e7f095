/** Keeps the line quiet: a movement is sent when it has changed, at most twenty times a second. */
import type { ClientMessages } from "../../shared/protocol/messages";
import { wrapAngle } from "./angles";

export type MoveRecord = ClientMessages["move"];

const TOLERANCE = 0.001;

/** Keeps copies: callers may reuse their record. */
export class MoveSendLimiter {
  private readonly gapMs: number;
  private readonly last: MoveRecord = { dx: 0, dz: 0, facing: 0 };
  private known = false;
  private sentAt = Number.NEGATIVE_INFINITY;

  constructor(maxPerSecond = 20) {
    this.gapMs = 1000 / maxPerSecond;
  }

  /** What to send now. A change that came too early is still there in a later frame. */
  update(now: number, move: Readonly<MoveRecord>): Readonly<MoveRecord> | null {
    if (now - this.sentAt < this.gapMs || (this.known && this.isLast(move))) return null;
    return this.force(now, move);
  }

  /** Send the answer at once. */
  force(now: number, move: Readonly<MoveRecord>): Readonly<MoveRecord> {
    this.last.dx = move.dx;
    this.last.dz = move.dz;
    this.last.facing = move.facing;
    this.known = true;
    this.sentAt = now;
    return this.last;
  }

  /** The next `update` sends, changed or not. */
  reset(): void {
    this.known = false;
  }

  private isLast(move: Readonly<MoveRecord>): boolean {
    return (
      Math.abs(move.dx - this.last.dx) < TOLERANCE &&
      Math.abs(move.dz - this.last.dz) < TOLERANCE &&
      Math.abs(wrapAngle(move.facing - this.last.facing)) < TOLERANCE
    );
  }
}
