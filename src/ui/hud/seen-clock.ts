/**
 * The page's clock for one part of the display: it stands still while that part waits for room. So words that go by
 * themselves are there for their whole time, whenever they are seen.
 */
export class SeenClock {
  private waited = 0;
  private last = 0;

  constructor(private readonly part: Element) {}

  /** @frame Also while nothing shows. */
  at(now: number): number {
    if (this.part.classList.contains("waits")) this.waited += now - this.last;
    this.last = now;
    return now - this.waited;
  }
}
