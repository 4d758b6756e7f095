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
  private readonly tries = new Map<string, Tries>();

  constructor(private readonly free: number) {}

  /** Counts a try. Answers how long to wait when it comes too early, else 0. */
  begin(key: string, now = Date.now()): number {
    const tries = this.recent(key, now);
    if (tries.blockedUntil > now) return tries.blockedUntil - now;
    tries.count += 1;
    tries.lastAt = now;
    const beyond = tries.count - this.free;
    if (beyond >= 0) tries.blockedUntil = now + Math.min(LONGEST_WAIT_MS, 5_000 * 2 ** beyond);
    return 0;
  }

  /** The right password came: earlier tries no longer count. */
  forget(key: string): void {
    this.tries.delete(key);
  }

  dropOld(now = Date.now()): void {
    for (const [key, tries] of this.tries) if (now - tries.lastAt > FORGOTTEN_AFTER_MS) this.tries.delete(key);
  }

  private recent(key: string, now: number): Tries {
    const known = this.tries.get(key);
    if (known && now - known.lastAt <= FORGOTTEN_AFTER_MS) return known;
    const fresh = { count: 0, blockedUntil: 0, lastAt: now };
    this.tries.set(key, fresh);
    return fresh;
  }
}
