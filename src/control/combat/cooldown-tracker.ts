/**
 * Cooldowns start when the request is sent, so a key answers at once. The server's answer then moves
 * the cooldown to where the server has it, or takes it back.
 */

/** An answer later than this no longer pairs with its request. */
const PENDING_COOLDOWN_MS = 3000;

interface PendingCooldown {
  id: string;
  sentAt: number;
  ms: number;
}

/** By skill id, or by potion key. */
export class CooldownTracker {
  private readonly running = new Map<string, { start: number; end: number }>();
  private readonly pending: PendingCooldown[] = [];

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

  /** Waits for its `result`: answers pair up in the order of sending. */
  start(id: string, now: number, ms: number): void {
    this.dropExpired(now);
    this.pending.push({ id, sentAt: now, ms });
    this.extend(id, now, ms);
  }

  /** The server began between sending and answering: the cooldown counts from the middle. */
  confirm(now: number): string | null {
    const settled = this.takeOldest(now);
    if (!settled) return null;
    this.extend(settled.id, (settled.sentAt + now) / 2, settled.ms);
    return settled.id;
  }

  /** Takes back what the refused request began, not what the server has begun meanwhile. */
  reject(now: number): string | null {
    const settled = this.takeOldest(now);
    if (!settled) return null;
    if (this.running.get(settled.id)?.start === settled.sentAt) this.running.delete(settled.id);
    return settled.id;
  }

  /** Without waiting for a `result`: the server began it. */
  extend(id: string, now: number, ms: number): void {
    this.running.set(id, { start: now, end: now + ms });
  }

  clear(): void {
    this.running.clear();
    this.pending.length = 0;
  }

  private takeOldest(now: number): PendingCooldown | undefined {
    this.dropExpired(now);
    return this.pending.shift();
  }

  private dropExpired(now: number): void {
    while (this.pending[0] && now - this.pending[0].sentAt > PENDING_COOLDOWN_MS) this.pending.shift();
  }
}
