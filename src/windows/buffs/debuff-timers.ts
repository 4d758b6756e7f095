/**
 * How long the player's own ailments last. Their start comes as a message and the list of current ones
 * with the room's state, a little later: a young timer that is not listed yet stays.
 */

const GRACE_MS = 1500;

/** The list does not name these, or names them late: they stay until they end. */
const UNLISTED: ReadonlySet<string> = new Set(["stun", "slow"]);

export interface ActiveDebuff {
  readonly id: string;
  leftMs: number;
  /** Share that is left. */
  fraction: number;
  stacks: number;
}

interface Timer extends ActiveDebuff {
  start: number;
  end: number;
  seen: boolean;
}

export class DebuffTimers {
  private readonly timers = new Map<string, Timer>();
  private readonly running: Timer[] = [];

  /** Replaces the timer of that kind. */
  start(id: string, ms: number, now: number, stacks = 1): void {
    this.timers.delete(id);
    if (ms > 0) this.timers.set(id, { id, start: now, end: now + ms, stacks, seen: false, leftMs: ms, fraction: 1 });
  }

  /** @frame With the kinds that the server lists. */
  keep(listed: ReadonlySet<string>, now: number): void {
    for (const timer of this.timers.values()) {
      if (UNLISTED.has(timer.id)) continue;
      if (listed.has(timer.id)) timer.seen = true;
      else if (timer.seen || now - timer.start >= GRACE_MS) this.timers.delete(timer.id);
    }
  }

  end(id: string): void {
    this.timers.delete(id);
  }

  clear(): void {
    this.timers.clear();
  }

  /** In the order of their start. The same list for every call, filled anew. */
  active(now: number): readonly Readonly<ActiveDebuff>[] {
    this.running.length = 0;
    for (const timer of this.timers.values()) {
      timer.leftMs = timer.end - now;
      timer.fraction = timer.leftMs / (timer.end - timer.start);
      if (timer.leftMs > 0) this.running.push(timer);
      else this.timers.delete(timer.id);
    }
    return this.running;
  }
}
