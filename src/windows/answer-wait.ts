const ANSWER_MS = 8_000;

/** One request that is out. An answer lost with the connection must not lock a window for good. */
export class AnswerWait {
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly onChange: () => void) {}

  get busy(): boolean {
    return this.timer !== undefined;
  }

  /** Sends unless the last answer is still to come: a quick finger is ahead of the button that goes out of use. */
  once(send: () => void): void {
    if (this.busy) return;
    this.begin();
    send();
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
