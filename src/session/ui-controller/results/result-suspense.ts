/** Delays the outcome of a request, because a quick answer of the server would leave no time for suspense. */

/** Milliseconds. */
export interface RevealTiming {
  /** Shortest time from the request to the reveal. */
  minMs: number;
  /** Shortest time from the answer to the reveal. */
  afterResultMs: number;
  /** Gives up after this time without an answer. */
  timeoutMs: number;
}

export const FULL_REVEAL: RevealTiming = { minMs: 2000, afterResultMs: 350, timeoutMs: 10_000 };
export const SHORT_REVEAL: RevealTiming = { minMs: 1100, afterResultMs: 250, timeoutMs: 10_000 };

export class ResultSuspense<T> {
  private phase: "idle" | "waiting" | "holding" = "idle";
  private timing = FULL_REVEAL;
  private startedAt = 0;
  private revealAt = 0;
  private outcome: T | null = null;

  get active(): boolean {
    return this.phase !== "idle";
  }

  get waiting(): boolean {
    return this.phase === "waiting";
  }

  /** Returns false if another suspense is still running. */
  start(now: number, timing: RevealTiming): boolean {
    if (this.active) return false;
    this.phase = "waiting";
    this.timing = timing;
    this.startedAt = now;
    return true;
  }

  resolve(outcome: T, now: number, immediate = false): void {
    if (!this.waiting) return;
    const { minMs, afterResultMs } = this.timing;
    this.phase = "holding";
    this.outcome = outcome;
    this.revealAt = immediate ? now : Math.max(this.startedAt + minMs, now + afterResultMs);
  }

  /** Ends it without a reveal, because no answer will come. */
  stop(): void {
    this.phase = "idle";
  }

  /** Returns null until the reveal is due, then once the outcome, which is null if no answer came. */
  poll(now: number): { outcome: T | null } | null {
    const isDue =
      (this.phase === "holding" && now >= this.revealAt) ||
      (this.waiting && now - this.startedAt >= this.timing.timeoutMs);
    if (!isDue) return null;
    const { outcome } = this;
    this.phase = "idle";
    this.outcome = null;
    return { outcome };
  }

  /** How close the reveal is, 0 to 1. */
  tension(now: number): number {
    if (!this.active) return 0;
    const span = this.waiting ? this.timing.minMs : Math.max(1, this.revealAt - this.startedAt);
    return Math.min(1, Math.max(0, (now - this.startedAt) / span));
  }
}
