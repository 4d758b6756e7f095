/** Splits a signal at a frequency into what lies below, around and above it; the frequency may move while it runs. */
export class Filter {
  low = 0;
  band = 0;
  high = 0;
  private damping = 1;
  private a1 = 0;
  private a2 = 0;
  private a3 = 0;
  private first = 0;
  private second = 0;

  constructor(
    private readonly rate: number,
    frequency: number,
    q = 0.7,
  ) {
    this.tune(frequency, q);
  }

  tune(frequency: number, q: number): void {
    const g = Math.tan((Math.PI * Math.min(frequency, this.rate * 0.47)) / this.rate);
    this.damping = 1 / q;
    this.a1 = 1 / (1 + g * (g + this.damping));
    this.a2 = g * this.a1;
    this.a3 = g * this.a2;
  }

  /** Around its frequency `band` is as loud as what came in. */
  run(sample: number): this {
    const rest = sample - this.second;
    const band = this.a1 * this.first + this.a2 * rest;
    const low = this.second + this.a2 * this.first + this.a3 * rest;
    this.first = 2 * band - this.first;
    this.second = 2 * low - this.second;
    this.low = low;
    this.band = band * this.damping;
    this.high = sample - this.band - low;
    return this;
  }
}

/** White noise gets quieter the more of it a filter removes. This gain makes it as loud as a tone again. */
export function noiseGain(rate: number, pass: "low" | "band" | "high", frequency: number, q: number): number {
  const whole = rate / 2;
  const left = { low: 1.2 * frequency, band: (1.57 * frequency) / q, high: whole - frequency }[pass];
  return 0.6 / Math.sqrt(Math.min(1, left / whole));
}
