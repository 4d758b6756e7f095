/**
 * Keeps a player from paying twice: a request waits under its word until the server has answered, and
 * a second one under the same word is not sent meanwhile.
 */
import type { ActionName, PendingKey } from "#shared/protocol/results";

const TIMEOUT_MS = 8000;

export class PendingRequests {
  private readonly since = new Map<ActionName, number>();
  private readonly listeners: (() => void)[] = [];
  private held = false;

  constructor(private readonly timeoutMs = TIMEOUT_MS) {}

  /** Send only when it answers true. */
  begin(key: PendingKey, now: number): boolean {
    if (this.since.has(key)) return false;
    this.since.set(key, now);
    this.changed();
    return true;
  }

  isPending(key: PendingKey): boolean {
    return this.since.has(key);
  }

  /** With the action of every `result`, before it is routed. */
  resolve(action: ActionName): void {
    if (this.since.delete(action)) this.changed();
  }

  expire(now: number): void {
    if (this.held || this.since.size === 0) return;
    let any = false;
    for (const [key, start] of this.since) {
      if (now - start < this.timeoutMs) continue;
      this.since.delete(key);
      any = true;
    }
    if (any) this.changed();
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

  private changed(): void {
    for (const listener of this.listeners) listener();
  }
}
