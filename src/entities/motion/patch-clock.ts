/**
 * Updates of the room leave the server at an even pace and arrive at an uneven one. Dated by their arrival, everybody
 * who walks past would stumble; this clock gives each update the moment at which it should have come.
 */

/** Those who draw updates are 100 ms behind. At a slower pace than this each is dated later, or they would run out of news. */
const PACE_MS = 50;
/** Farther than this from its arrival no update is dated, but for the pace. */
const MOST_LATE_MS = 45;
const MOST_EARLY_MS = 100;
/** After a pause, as in a room where nothing moves, the dates start anew. */
const PAUSE_MS = 400;
/** A jam is no pace. */
const MOST_GAP_MS = 200;
/** Shares of a difference that each update corrects. The first updates show the pace, the others refine it. */
const CORRECTION = { date: 0.08, pace: 0.03 };
const ASSUMED_UPDATES = 4;

export class PatchClock {
  private arrivedAt = Number.NEGATIVE_INFINITY;
  private dueAt = Number.NEGATIVE_INFINITY;
  private last = Number.NEGATIVE_INFINITY;
  private pace = PACE_MS;
  private updates = ASSUMED_UPDATES;

  /** Once for each update; always later than before. */
  date(arrivedAt: number): number {
    const gap = arrivedAt - this.arrivedAt;
    this.arrivedAt = arrivedAt;
    if (gap > PAUSE_MS) this.dueAt = arrivedAt;
    else {
      this.updates++;
      this.pace += (Math.min(MOST_GAP_MS, gap) - this.pace) * Math.max(CORRECTION.pace, 1 / this.updates);
      const late = Math.max(-MOST_EARLY_MS, Math.min(MOST_LATE_MS, arrivedAt - this.dueAt - this.pace));
      this.dueAt = Math.max(this.dueAt + 1, arrivedAt - late * (1 - CORRECTION.date));
    }
    this.last = Math.max(this.last + 1, this.dueAt + Math.max(0, this.pace - PACE_MS));
    return this.last;
  }
}
