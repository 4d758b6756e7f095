/**
 * Cooldowns start when the request is sent, so that a key reacts at once. The server's answer then corrects the
 * cooldown or undoes it.
 */

/** Each cooldown has an id: a skill's, or the key from `potionCooldownKey`. */
export class CooldownTracker {
  private readonly running = new Map<string, { start: number; end: number }>();

  isCooling(id: string, now: number): boolean {
    return this.remainingMs(id, now) > 0;
  }

  /** The share of the cooldown that is left: 1 at its start, 0 at its end. */
  fraction(id: string, now: number): number {
    const entry = this.running.get(id);
    if (!entry || now >= entry.end) return 0;
    return Math.min(1, (entry.end - now) / (entry.end - entry.start));
  }

  remainingMs(id: string, now: number): number {
    return Math.max(0, (this.running.get(id)?.end ?? now) - now);
  }

  start(id: string, now: number, ms: number): void {
    this.running.set(id, { start: now, end: now + ms });
  }

  /** The server has named the time that is left. */
  extend(id: string, now: number, ms: number): void {
    this.start(id, now, ms);
  }

  /**
   * The server started the cooldown at some time between our request and its answer, so it is counted from the middle.
   */
  confirm(id: string, sentAt: number, now: number): void {
    const asked = this.startedBy(id, sentAt);
    if (asked) this.start(id, (asked.start + now) / 2, asked.end - asked.start);
  }

  /** Undoes the cooldown that the refused request started, but not one that the server has started since. */
  reject(id: string, sentAt: number): void {
    if (this.startedBy(id, sentAt)) this.running.delete(id);
  }

  clear(): void {
    this.running.clear();
  }

  /** The cooldown, unless it was started after this request was sent. */
  private startedBy(id: string, sentAt: number): { start: number; end: number } | undefined {
    const entry = this.running.get(id);
    return entry && entry.start <= sentAt ? entry : undefined;
  }
}
