/** While the player casts a skill, others are locked. One skill key, pressed shortly before the end, is queued. */

export class CastLock {
  private start = 0;
  private until = 0;
  private queued: number | null = null;
  /** The skill's slot on the skill bar; -1 if it has none. */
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

  /** Call it when a skill key is pressed during the cast. */
  press(index: number, now: number): "queued" | "ignored" {
    if (this.queued !== null || this.until - now > this.bufferMs) return "ignored";
    this.queued = index;
    return "queued";
  }

  /** Returns the queued slot once the cast is over. */
  takeDue(now: number): number | null {
    if (this.queued === null || this.locked(now)) return null;
    const due = this.queued;
    this.queued = null;
    return due;
  }

  cancel(): void {
    this.until = this.start;
    this.queued = null;
  }

  /** When the cast ends. */
  get end(): number {
    return this.until;
  }
}
