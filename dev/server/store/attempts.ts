interface Tries {
  count: number;
  /** Nothing more is accepted until then. */
  blockedUntil: number;
  lastAt: number;
}

const FORGOTTEN_AFTER_MS = 15 * 60_000;
const LONGEST_WAIT_MS = 5 * 60_000;

/** Slows down whoever tries again and again: each try beyond the free ones doubles the wait. */
export class Attempts {
  /** Ordered by the last try, the oldest first. */
  private readonly tries = new Map<string, Tries>();

  constructor(private readonly free: number) {}

  /** Counts a try. Answers how long to wait when it comes too early, else 0. */
  begin(key: string, now = Date.now()): number {
    this.dropOld(now);
    const tries = this.tries.get(key) ?? { count: 0, blockedUntil: 0, lastAt: now };
    if (tries.blockedUntil > now) return tries.blockedUntil - now;
    tries.count += 1;
    tries.lastAt = now;
    const beyond = tries.count - this.free;
    if (beyond >= 0) tries.blockedUntil = now + Math.min(LONGEST_WAIT_MS, 5_000 * 2 ** beyond);
    this.tries.delete(key);
    this.tries.set(key, tries);
    return 0;
  }

  /** The right password came: earlier tries no longer count. */
  forget(key: string): void {
    this.tries.delete(key);
  }

  /** One of the tries was right after all. What others have tried still counts. */
  takeBack(key: string): void {
    const tries = this.tries.get(key);
    if (!tries) return;
    tries.count -= 1;
    if (tries.count < this.free) tries.blockedUntil = 0;
  }

  private dropOld(now: number): void {
    for (const [key, { lastAt }] of this.tries) {
      if (now - lastAt <= FORGOTTEN_AFTER_MS) return;
      this.tries.delete(key);
    }
  }
}
