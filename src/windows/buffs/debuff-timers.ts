/**
 * How long the player's debuffs last. A message reports the start of each, and the room's state lists the current ones
 * a little later. So a new timer is kept for a moment, even if its debuff isn't listed yet.
 */

const GRACE_MS = 1500;

/** The server's list names this one late or not at all, so its timer just runs to its end. */
const UNLISTED = "slow";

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

  /** @frame With the kinds that the server lists; a stun has a field of its own. */
  keep(listed: ReadonlySet<string>, stunned: boolean, now: number): void {
    for (const timer of this.timers.values()) {
      if (timer.id === UNLISTED) continue;
      if (timer.id === "stun" ? stunned : listed.has(timer.id)) timer.seen = true;
      else if (timer.seen || now - timer.start >= GRACE_MS) this.timers.delete(timer.id);
    }
  }

  clear(): void {
    this.timers.clear();
  }

  /** In the order of their start. Returns the same array each time, refilled. */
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
