/**
 * A horse or a spell changes the speed on the server, and there it counts for keys that were pressed before the news
 * arrives here. What was walked too little or too much until then is made up for on the way: left over, it would be a
 * slide after the next stop.
 */

/** Share that is made up for in a second. */
const MAKE_UP = 2.5;

export class WalkingPace {
  private speed = 0;
  /** Metres. */
  private owed = 0;

  /** Length of a frame's step. Metres a second; seconds, also for the age of the server's news. */
  step(speed: number, dt: number, newsAge: number): number {
    if (speed > 0 && this.speed > 0) this.owed += (speed - this.speed) * newsAge;
    this.speed = speed;
    const more = speed > 0 ? this.owed * Math.min(1, MAKE_UP * dt) : 0;
    this.owed -= more;
    return speed * dt + more;
  }

  /** Standing: the next walk begins with nothing owed. */
  stop(): void {
    this.speed = 0;
    this.owed = 0;
  }
}
