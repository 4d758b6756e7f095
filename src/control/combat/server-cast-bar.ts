import { CastBar } from "./cast-bar";
import { castProgress } from "./cast-progress";

/** The bar disappears this long after the cast's end: the server's message about the end may have been lost. */
const END_WITHIN_MS = 5_000;

/** Cast bar of a cast that the server times. It stays full until the server reports the end. */
export class ServerCastBar {
  private readonly bar: CastBar;
  /** What the bar shows; changed in place. */
  private readonly state = { name: "", progress: 0 };
  private from = 0;
  /** Length of the cast; 0 without one. */
  private ms = 0;

  constructor(host: HTMLElement) {
    this.bar = new CastBar(host);
  }

  get casting(): boolean {
    return this.ms > 0;
  }

  start(name: string, ms: number, now: number): void {
    this.end();
    this.from = now;
    this.ms = ms;
    this.state.name = name;
  }

  end(): void {
    this.ms = 0;
    this.bar.set(null);
  }

  /** @frame */
  frame(now: number): void {
    if (!this.casting) return;
    if (now - this.from > this.ms + END_WITHIN_MS) {
      this.end();
      return;
    }
    this.state.progress = castProgress(now, this.from, this.ms) ?? 1;
    this.bar.set(this.state);
  }
}
