const ANSWER_MS = 8_000;

/** One request that is out. An answer lost with the connection must not lock a window for good. */
export class AnswerWait {
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly onChange: () => void) {}

  get busy(): boolean {
    return this.timer !== undefined;
  }

  begin(): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.end(), ANSWER_MS);
    this.onChange();
  }

  end(): void {
    if (this.timer === undefined) return;
    clearTimeout(this.timer);
    this.timer = undefined;
    this.onChange();
  }
}
