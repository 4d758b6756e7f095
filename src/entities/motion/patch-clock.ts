/**
 * Removes network jitter. The server sends updates at even intervals, but they arrive unevenly. If positions were dated
 * by their arrival, walking characters would stutter. So this clock estimates when each update should have arrived.
 */

/**
 * Normal interval between updates. Characters are drawn 100 ms in the past. If updates come less often, they are dated
 * later, else the next position would be missing when it is needed.
 */
const PACE_MS = 50;
/** Limits for the difference between the estimated time and the arrival. */
const MOST_LATE_MS = 45;
const MOST_EARLY_MS = 100;
/** After a gap this long, as in a room where nothing moves, the estimate starts again. */
const PAUSE_MS = 400;
/** Longer gaps count only as this much for the average interval, because they are delays, not the server's rhythm. */
const MOST_GAP_MS = 200;
/**
 * Each update corrects the estimated time and interval by this share of the difference. The first updates correct the
 * interval by more.
 */
const CORRECTION = { date: 0.08, pace: 0.03 };
const ASSUMED_UPDATES = 4;

export class PatchClock {
  private arrivedAt = Number.NEGATIVE_INFINITY;
  private dueAt = Number.NEGATIVE_INFINITY;
  private last = Number.NEGATIVE_INFINITY;
  private pace = PACE_MS;
  private updates = ASSUMED_UPDATES;

  /**
   * Returns the estimated time of an update, which is always later than the one before. Call it once for each update.
   */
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
