/** The air of a place: beds of wind and water that never stop, and small things that happen in them. */

import { mulberry32, type Rng } from "#shared/random/rng";
import { Filter, noiseGain } from "../dsp/filter";
import { Loop, type Stereo } from "../dsp/loop";
import { echoOf, type ReverbOptions } from "../dsp/reverb";
import { Take } from "../dsp/take";

export interface Bed {
  /** The pitch of the noise wanders between these two, in Hz. */
  low: number;
  high: number;
  q?: number;
  pass?: "low" | "band";
  gain: number;
  /** How much it comes and goes: 0 to 1. */
  gusts?: number;
  /** How often in half a minute. */
  waves?: number;
}

/** Counts are for this many seconds: a longer round has more of everything. */
const COUNTED_SECONDS = 30;

export class Place {
  private readonly left: Loop;
  private readonly right: Loop;
  private readonly echoing: Loop;
  readonly random: Rng;

  constructor(
    readonly seconds: number,
    readonly rate: number,
    seed: number,
  ) {
    this.left = new Loop(seconds, rate);
    this.right = new Loop(seconds, rate);
    this.echoing = new Loop(seconds, rate);
    this.random = mulberry32(seed);
  }

  bed({ low, high, q = 0.7, pass = "band", gain, gusts = 0.5, waves = 3 }: Bed): this {
    // Whole waves in one round: the end flows into the beginning.
    const rounds = this.seconds / COUNTED_SECONDS;
    const swells = [waves, waves * 2 + 1, waves * 3 + 2].map((count, k) => ({
      count: Math.round(count * rounds),
      phase: this.random() * 6,
      share: 1 / (k + 1.4),
    }));
    const swellAt = (turn: number) =>
      0.5 +
      0.31 *
        swells.reduce((sum, { count, phase, share }) => sum + share * Math.sin(2 * Math.PI * count * turn + phase), 0);
    for (const [side, { samples }] of [this.left, this.right].entries()) {
      const noise = Float32Array.from(samples, () => this.random() * 2 - 1);
      const filter = new Filter(this.rate, low, q);
      let level = 0;
      for (let round = 0; round < 2; round++)
        for (let i = 0; i < noise.length; i++) {
          if (i % 64 === 0) {
            const swell = Math.max(0, swellAt(i / noise.length + side * 0.012));
            const frequency = low * (high / low) ** swell;
            filter.tune(frequency, q);
            level = gain * (1 - gusts + gusts * 1.6 * swell ** 1.5) * noiseGain(this.rate, pass, frequency, q);
          }
          const sample = filter.run(noise[i]!)[pass] * level;
          if (round) samples[i]! += sample;
        }
    }
    return this;
  }

  /** `pan`: -1 left to 1 right; `far`: 0 beside us to 1 at the edge of hearing. */
  happens(at: number, seconds: number, { pan = 0, far = 0.5, gain = 1 }, make: (take: Take) => void): this {
    const take = new Take(seconds, Math.floor(this.random() * 2 ** 31), this.rate);
    make(take);
    const angle = ((pan + 1) * Math.PI) / 4;
    this.left.add(take.samples, at, gain * (1 - 0.6 * far) * Math.cos(angle));
    this.right.add(take.samples, at, gain * (1 - 0.6 * far) * Math.sin(angle));
    this.echoing.add(take.samples, at, gain * 0.7 * far);
    return this;
  }

  /** `count`: how often in half a minute, never at even distances. */
  often(count: number, each: (at: number, pan: number) => void): this {
    const all = Math.round((count * this.seconds) / COUNTED_SECONDS);
    for (let i = 0; i < all; i++) each(((i + this.random() * 0.85) / all) * this.seconds, this.random() * 1.7 - 0.85);
    return this;
  }

  heardIn(room: Omit<ReverbOptions, "loop">): Stereo {
    const [left, right] = echoOf(this.echoing.samples, this.rate, { ...room, loop: true });
    for (let i = 0; i < left.length; i++) {
      left[i]! += this.left.samples[i]!;
      right[i]! += this.right.samples[i]!;
    }
    return { left, right };
  }
}
