/**
 * Keeps a player from paying twice: a request waits under its word until the server has answered, and
 * a second one under the same word is not sent meanwhile.
 */
import type { PendingKey } from "#shared/protocol/results";

const TIMEOUT_MS = 8000;
const PING_EVERY_MS = 1000;

export class PendingRequests {
  private readonly since = new Map<string, number>();
  private readonly listeners: (() => void)[] = [];
  private held = false;
  private pingAt = 0;

  /** `ping`: the server answers it after all that was sent before. */
  constructor(private readonly ping: (answered: () => void) => void) {}

  /** Send only when it answers true. A key is a word, or a word and what tells this request from others. */
  begin(key: string, now: number): boolean {
    if (this.since.has(key)) return false;
    this.since.set(key, now);
    this.changed();
    return true;
  }

  isPending(word: PendingKey): boolean {
    return this.since.has(word);
  }

  /** Everything under this word is answered. */
  resolve(word: PendingKey): void {
    this.drop((key) => key === word || key.startsWith(`${word}{`));
  }

  /**
   * Every frame. Time alone proves nothing: a line can be dead for minutes before anybody notices, and what was sent
   * still arrives. An answer is lost only when the server has answered something later.
   */
  expire(now: number): void {
    if (this.held || this.since.size === 0 || now < this.pingAt || !this.isAnyDue(now)) return;
    this.pingAt = now + PING_EVERY_MS;
    this.ping(() => {
      if (!this.held) this.drop((_, since) => now - since >= TIMEOUT_MS);
    });
  }

  /**
   * While the connection is down nothing expires: the room client still sends what it queued, so a
   * request that was given up here and repeated would reach the server twice.
   */
  hold(): void {
    this.held = true;
  }

  /** Every waiting key gets its whole time again. */
  resume(now: number): void {
    this.held = false;
    for (const key of this.since.keys()) this.since.set(key, now);
  }

  onChange(listener: () => void): void {
    this.listeners.push(listener);
  }

  private isAnyDue(now: number): boolean {
    for (const since of this.since.values()) if (now - since >= TIMEOUT_MS) return true;
    return false;
  }

  private drop(isOver: (key: string, since: number) => boolean): void {
    const { size } = this.since;
    for (const [key, since] of this.since) if (isOver(key, since)) this.since.delete(key);
    if (this.since.size < size) this.changed();
  }

  private changed(): void {
    for (const listener of this.listeners) listener();
  }
}
