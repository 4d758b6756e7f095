/**
 * Corrects the distance after a change of speed, by a horse or a spell. The server changes the speed earlier than the
 * client hears of it, so the character has walked too little or too much until then. The difference is added to the
 * next steps, else the character would slide after the next stop.
 */

/** The share of the difference that is corrected per second. */
const MAKE_UP = 2.5;

export class WalkingPace {
  private speed = 0;
  /** The distance still to be added, metres; negative if the character has walked too far. */
  private owed = 0;

  /** Length of a frame's step in metres. `speed`: metres per second. `dt` and `newsAge`: seconds. */
  step(speed: number, dt: number, newsAge: number): number {
    if (speed > 0 && this.speed > 0) this.owed += (speed - this.speed) * newsAge;
    this.speed = speed;
    const more = speed > 0 ? this.owed * Math.min(1, MAKE_UP * dt) : 0;
    this.owed -= more;
    return speed * dt + more;
  }

  /** Call it while standing: the next walk starts without a correction. */
  stop(): void {
    this.speed = 0;
    this.owed = 0;
  }
}
