/**
 * Updates of the room leave the server at an even pace and arrive at an uneven one. Dated by their arrival, everybody
 * who walks past would stumble; this clock gives each update the moment at which it should have come.
 */

const START_PACE_MS = 50;
const PACE = { min: 40, max: 80 };
/** Farther than this from its arrival no update is dated: those who draw it are 100 ms behind. */
const MOST_LATE_MS = 45;
const MOST_EARLY_MS = 100;
/** After a pause, as in a room where nothing moves, the pace starts anew. */
const PAUSE_MS = 400;
/** Shares of a difference that each update corrects. */
const CORRECTION = { date: 0.08, pace: 0.004 };

export class PatchClock {
  private last = Number.NEGATIVE_INFINITY;
  private pace = START_PACE_MS;

  /** Once for each update; always later than before. */
  date(arrivedAt: number): number {
    if (arrivedAt - this.last > PAUSE_MS) {
      this.last = arrivedAt;
      return arrivedAt;
    }
    const late = Math.max(-MOST_EARLY_MS, Math.min(MOST_LATE_MS, arrivedAt - this.last - this.pace));
    this.pace = Math.max(PACE.min, Math.min(PACE.max, this.pace + late * CORRECTION.pace));
    this.last = Math.max(this.last + 1, arrivedAt - late * (1 - CORRECTION.date));
    return this.last;
  }
}
