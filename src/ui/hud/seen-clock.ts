/**
 * The page's clock for one part of the display: it stands still while that part waits for room. So words that go by
 * themselves are there for their whole time, whenever they are seen. What is true for a moment goes with that moment.
 */
export class SeenClock {
  private waited = 0;
  private last = 0;

  constructor(private readonly part: Element) {}

  /** @frame Also while nothing shows. */
  at(now: number): number {
    const { classList } = this.part;
    if (classList.contains("waits") && !classList.contains("momentary")) this.waited += now - this.last;
    this.last = now;
    return now - this.waited;
  }
}
