/**
 * Cooldowns start when the request is sent, so a key answers at once. The server's answer then moves
 * the cooldown to where the server has it, or takes it back.
 */

/** By skill id, or by potion key. */
export class CooldownTracker {
  private readonly running = new Map<string, { start: number; end: number }>();

  isCooling(id: string, now: number): boolean {
    return this.remainingMs(id, now) > 0;
  }

  /** Share that is left. */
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

  /** The server has another time for it. */
  extend(id: string, now: number, ms: number): void {
    this.start(id, now, ms);
  }

  /** The server began between sending and answering: the cooldown counts from the middle. */
  confirm(id: string, sentAt: number, now: number): void {
    const asked = this.startedBy(id, sentAt);
    if (asked) this.start(id, (asked.start + now) / 2, asked.end - asked.start);
  }

  /** Takes back what the refused request began, not what the server has begun meanwhile. */
  reject(id: string, sentAt: number): void {
    if (this.startedBy(id, sentAt)) this.running.delete(id);
  }

  clear(): void {
    this.running.clear();
  }

  /** Whatever began after the request was not begun by it. */
  private startedBy(id: string, sentAt: number): { start: number; end: number } | undefined {
    const entry = this.running.get(id);
    return entry && entry.start <= sentAt ? entry : undefined;
  }
}
