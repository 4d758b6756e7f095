/** How long the own buffs last. The server lists which ones run, a little later than it tells of a new one. */

/** How long a new buff may be missing from the list. */
const BUFF_KEEP_MS = 600;

export interface ActiveBuff {
  readonly id: string;
  leftMs: number;
  /** Share that is left. */
  fraction: number;
}

interface Timer extends ActiveBuff {
  start: number;
  end: number;
  seen: boolean;
}

export class BuffTimers {
  private timers: Timer[] = [];
  private readonly running: Timer[] = [];
  private text = "";
  private listed: readonly string[] = [];

  onBuff(id: string, ms: number, now: number): void {
    this.timers = this.timers.filter((timer) => timer.id !== id);
    this.timers.push({ id, start: now, end: now + ms, seen: false, leftMs: ms, fraction: 1 });
  }

  /** @frame With the ids that the server lists, parted by commas. */
  sync(text: string, now: number): void {
    if (text !== this.text) {
      this.text = text;
      this.listed = text ? text.split(",") : [];
    }
    for (let i = this.timers.length - 1; i >= 0; i--) {
      const timer = this.timers[i]!;
      if (this.listed.includes(timer.id)) timer.seen = true;
      else if (timer.seen || now - timer.start >= BUFF_KEEP_MS) this.timers.splice(i, 1);
    }
  }

  /** Returns the same array each time, refilled. */
  active(now: number): readonly Readonly<ActiveBuff>[] {
    this.running.length = 0;
    for (const timer of this.timers) {
      if (timer.end <= now) continue;
      timer.leftMs = timer.end - now;
      timer.fraction = timer.leftMs / (timer.end - timer.start);
      this.running.push(timer);
    }
    return this.running;
  }

  clear(): void {
    this.timers = [];
  }
}
