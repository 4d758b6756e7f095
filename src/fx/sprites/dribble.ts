/** Turns a rate into whole particles: what is left over counts in the next frame. */
export class Dribble {
  private left = 0;

  take(amount: number): number {
    this.left += amount;
    const whole = Math.floor(this.left);
    this.left -= whole;
    return whole;
  }
}
