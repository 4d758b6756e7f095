/**
 * How long the player's own ailments last. Their start comes as a message and the list of current ones
 * with the room's state, a little later: a young timer that is not listed yet stays.
 */

const GRACE_MS = 1500;

/** The list does not name these, or names them late: they stay until they end. */
const UNLISTED: ReadonlySet<string> = new Set(["stun", "slow"]);

export interface ActiveDebuff {
  id: string;
  leftMs: number;
  /** Share that is left. */
  fraction: number;
  stacks: number;
}

interface Timer {
  start: number;
  end: number;
  stacks: number;
  seen: boolean;
}

export class DebuffTimers {
  private readonly timers = new Map<string, Timer>();

  /** Replaces the timer of that kind. */
  start(id: string, ms: number, now: number, stacks = 1): void {
    this.timers.delete(id);
    if (ms > 0) this.timers.set(id, { start: now, end: now + ms, stacks, seen: false });
  }

  /** With the kinds that the server lists. */
  keep(listed: Iterable<string>, now: number): void {
    const kinds = new Set(listed);
    for (const [id, timer] of this.timers) {
      if (UNLISTED.has(id)) continue;
      if (kinds.has(id)) timer.seen = true;
      else if (timer.seen || now - timer.start >= GRACE_MS) this.timers.delete(id);
    }
  }

  end(id: string): void {
    this.timers.delete(id);
  }

  clear(): void {
    this.timers.clear();
  }

  /** In the order of their start. */
  active(now: number): readonly ActiveDebuff[] {
    const active: ActiveDebuff[] = [];
    for (const [id, { start, end, stacks }] of this.timers) {
      if (now >= end) this.timers.delete(id);
      else active.push({ id, leftMs: end - now, fraction: (end - now) / (end - start), stacks });
    }
    return active;
  }
}
