/** Total ms for which the page was hidden. If it is hidden now, that time counts from `hiddenSince`. */
let hiddenMs = 0;
let hiddenSince = document.hidden ? 0 : null;
document.addEventListener("visibilitychange", () => {
  const now = performance.now();
  if (hiddenSince !== null) hiddenMs += now - hiddenSince;
  hiddenSince = document.hidden ? now : null;
});

/**
 * The page's clock for one part of the display: it stands still while that part waits for room, and while the page is
 * hidden. So words that disappear by themselves are seen for their whole time. Parts with the class `momentary` say
 * what is true only for a moment: for them, the clock runs on.
 */
export class SeenClock {
  private waited = 0;
  private last = 0;
  private hidden = 0;

  constructor(private readonly part: Element) {}

  /** @frame Has to be called also while the part is empty. */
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
