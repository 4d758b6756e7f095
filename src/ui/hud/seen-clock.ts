/** Ms for which the page has been hidden before, and since when it is now. */
let hiddenMs = 0;
let hiddenSince = document.hidden ? 0 : null;
document.addEventListener("visibilitychange", () => {
  const now = performance.now();
  if (hiddenSince !== null) hiddenMs += now - hiddenSince;
  hiddenSince = document.hidden ? now : null;
});

/**
 * The page's clock for one part of the display: it stands still while that part waits for room, and while the page is
 * hidden. So words that go by themselves are there for their whole time, whenever they are seen. What is true for a
 * moment goes with that moment.
 */
export class SeenClock {
  private waited = 0;
  private last = 0;
  private hidden = 0;

  constructor(private readonly part: Element) {}

  /** @frame Also while nothing shows. */
  at(now: number): number {
    const { classList } = this.part;
    const hidden = hiddenMs + (hiddenSince === null ? 0 : now - hiddenSince);
    if (!classList.contains("momentary")) {
      this.waited += classList.contains("waits") ? now - this.last : hidden - this.hidden;
    }
    this.last = now;
    this.hidden = hidden;
    return now - this.waited;
  }
}
