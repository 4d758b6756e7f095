/** Turns a rate into whole particles: what is left over counts in the next frame. */
export class EmissionCarry {
  private left = 0;

  /** `held`: only adds up, and returns 0. */
  take(amount: number, held = false): number {
    this.left += amount;
    const whole = held ? 0 : Math.floor(this.left);
    this.left -= whole;
    return whole;
  }
}
