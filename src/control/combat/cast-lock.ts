/** The own cast: while it runs, only one more press is kept, and only close to its end. */

export class CastLock {
  private start = 0;
  private until = 0;
  private queued: number | null = null;
  /** On the skill bar; -1 for a skill that is not there. */
  index = -1;
  skillId = "";

  constructor(private readonly bufferMs: number) {}

  get length(): number {
    return this.until - this.start;
  }

  begin(now: number, ms: number, index: number, skillId: string): void {
    this.start = now;
    this.until = now + Math.max(0, ms);
    this.index = index;
    this.skillId = skillId;
  }

  locked(now: number): boolean {
    return now < this.until;
  }

  progress(now: number): number {
    return now >= this.until ? 1 : (now - this.start) / (this.until - this.start);
  }

  /** A skill key during the cast. */
  press(index: number, now: number): "queued" | "ignored" {
    if (this.queued !== null || this.until - now > this.bufferMs) return "ignored";
    this.queued = index;
    return "queued";
  }

  /** The kept press, once the cast is over. */
  takeDue(now: number): number | null {
    if (this.queued === null || this.locked(now)) return null;
    const due = this.queued;
    this.queued = null;
    return due;
  }

  /** Ends the cast of that skill, or any. */
  cancel(skillId?: string): void {
    if (skillId !== undefined && skillId !== this.skillId) return;
    this.until = this.start;
    this.queued = null;
  }

  /** When the next swing can begin. */
  get end(): number {
    return this.until;
  }
}
