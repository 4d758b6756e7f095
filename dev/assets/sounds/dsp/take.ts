/**
 * A short sound, built from layers. Each take of a recipe has its own seed: it lies a little higher or lower than the
 * others, and everything that is left to chance falls out anew.
 */

import { mulberry32, type Rng } from "#shared/random/rng";
import { between } from "../../kit/random";
import { Filter, noiseGain } from "./filter";
import { echoOf, type ReverbOptions } from "./reverb";

export interface Shape {
  /** Seconds from the beginning. */
  at?: number;
  /** Seconds until it is gone. */
  length: number;
  /** Seconds until it is loudest. */
  attack?: number;
  /** 0 falls in a straight line, 5 like something struck, 9 like a click. */
  fall?: number;
  gain?: number;
}

interface Noise extends Shape {
  from: number;
  to?: number;
  q?: number;
  pass?: "low" | "band" | "high";
  /** How often it trembles in a second. */
  tremble?: number;
}

interface Tone extends Shape {
  from: number;
  to?: number;
  /** How soon it reaches `to`: 1 evenly, 8 at once. */
  drop?: number;
  /** Loudness of the harmonics. */
  harmonics?: readonly number[];
  vibrato?: { hz: number; depth: number };
  /** Overdrive, which gives it weight. */
  drive?: number;
}

interface Struck extends Shape {
  frequency: number;
  partials: readonly number[];
  /** How much sooner high partials end. */
  damping?: number;
  /** False keeps the exact pitch. */
  varies?: boolean;
}

export interface Cry extends Shape {
  /** Hz at the beginning, at a third, and at the end. */
  pitch: readonly [number, number, number];
  mouth: readonly [number, number, number];
  /** The mouth at the end. */
  closing?: readonly [number, number, number];
  /** 0 smooth to 1 torn. */
  rough?: number;
  /** 0 to 1: how much of it is air. */
  breath?: number;
  vibrato?: { hz: number; depth: number };
  drive?: number;
}

export const STEEL = [1, 1.51, 2.05, 2.74, 3.42, 4.33, 5.61];
export const BELL = [1, 2, 2.4, 3, 4.5, 5.33];
export const GLASS = [1, 1.68, 2.57, 3.61, 4.9];
export const WOOD = [1, 2.57, 4.64];

export class Take {
  readonly samples: Float32Array;
  readonly random: Rng;
  private readonly lift: number;

  constructor(
    seconds: number,
    seed: number,
    readonly rate = 32_000,
    spread = 0.07,
  ) {
    this.samples = new Float32Array(Math.round(seconds * rate));
    this.random = mulberry32(seed);
    this.lift = 2 ** between(this.random, -spread * 1.4, spread * 1.4);
  }

  between(low: number, high: number): number {
    return between(this.random, low, high);
  }

  noise({ from, to = from, q = 0.8, pass = "band", tremble = 0, ...shape }: Noise): this {
    const filter = new Filter(this.rate, from, q);
    const start = this.vary(from);
    const ratio = to / from;
    const phase = this.random() * 6;
    let evened = 1;
    return this.layer(shape, (u, t, i) => {
      if (i % 16 === 0) {
        const frequency = start * ratio ** u;
        filter.tune(frequency, q);
        evened = noiseGain(this.rate, pass, frequency, q);
      }
      const sample = filter.run(this.random() * 2 - 1)[pass] * evened;
      if (!tremble) return sample;
      const turn = tremble * 2 * Math.PI * t + phase; // two waves that never repeat: flames, not an engine
      return sample * (0.68 + 0.2 * Math.sin(turn) + 0.12 * Math.sin(turn * 1.618 + phase));
    });
  }

  tone({ from, to = from, drop = 1, harmonics = [1], vibrato, drive = 0, ...shape }: Tone): this {
    const lift = this.vary(1);
    let phase = 0;
    return this.layer(shape, (u, t) => {
      const moved = drop === 1 ? u : (1 - Math.exp(-drop * u)) / (1 - Math.exp(-drop));
      const trill = vibrato ? 1 + vibrato.depth * Math.sin(2 * Math.PI * vibrato.hz * t) : 1;
      phase += (2 * Math.PI * lift * from * (to / from) ** moved * trill) / this.rate;
      let sum = 0;
      for (let k = 0; k < harmonics.length; k++) sum += harmonics[k]! * Math.sin(phase * (k + 1));
      return drive ? Math.tanh(sum * (1 + drive)) : sum;
    });
  }

  /** Metal, glass, wood: partials that are no harmonics, the high ones gone first. */
  struck({
    frequency,
    partials,
    damping = 1,
    varies = true,
    at = 0,
    length,
    attack,
    fall = 6,
    gain = 1,
  }: Struck): this {
    const base = varies ? this.vary(frequency) : frequency;
    for (const [k, partial] of partials.entries()) {
      const pitch = base * partial * (varies ? this.between(0.99, 1.01) : 1);
      if (pitch > this.rate * 0.45) continue;
      const phase = this.random() * 6;
      const share = (gain / partials.length ** 0.5) * (k === 0 ? 1 : this.between(0.4, 0.9) / k ** 0.4);
      const step = (2 * Math.PI * pitch) / this.rate;
      this.layer(
        {
          at,
          length: length / (1 + damping * k * 0.35),
          fall,
          gain: share,
          ...(attack === undefined ? {} : { attack }),
        },
        (_, __, i) => Math.sin(phase + step * i),
      );
    }
    return this;
  }

  /** A throat: a torn pulse through a mouth that moves. */
  cry({ pitch, mouth, closing = mouth, rough = 0.3, breath = 0.2, vibrato, drive = 1, ...shape }: Cry): this {
    const lift = this.vary(1);
    const formants = mouth.map((frequency) => new Filter(this.rate, frequency, 5));
    const edge = new Filter(this.rate, 4000, 0.6);
    const [first, middle, last] = pitch;
    let phase = 0;
    let cycle = 1;
    let strength = 1;
    return this.layer(shape, (u, t, i) => {
      if (i % 32 === 0)
        for (const [k, formant] of formants.entries())
          formant.tune(lift * mouth[k]! * (closing[k]! / mouth[k]!) ** u, 4 + 2 * k);
      const hz =
        u < 0.33 ? first + (middle - first) * Math.sin((u / 0.66) * Math.PI) : blend(middle, last, (u - 0.33) / 0.67);
      const trill = vibrato ? 1 + vibrato.depth * Math.sin(2 * Math.PI * vibrato.hz * t) : 1;
      const step = (hz * lift * trill * cycle) / this.rate;
      phase += step;
      if (phase >= 1) {
        phase -= 1;
        cycle = 1 + rough * this.between(-0.16, 0.16);
        strength = 1 - rough * this.random();
      }
      const pulse = (2 * phase - 1 - corner(phase, step)) * strength;
      const air = this.random() * 2 - 1;
      const source = edge.run(pulse * (1 - breath) + air * breath * (0.5 + 0.5 * strength)).low;
      let sum = source * 0.15;
      for (let k = 0; k < 3; k++) sum += (formants[k]!.run(source).band * 2.2) / (1 + 0.6 * k);
      return Math.tanh(sum * (1 + drive));
    });
  }

  /** Many small things, soon after each other at first if `thin` is above 1. */
  scatter(at: number, length: number, count: number, each: (at: number, strength: number) => void, thin = 1.6): this {
    for (let i = 0; i < count; i++) {
      const u = ((i + this.random()) / count) ** thin;
      each(at + u * length, (1 - u * 0.7) * this.between(0.4, 1));
    }
    return this;
  }

  room(mix: number, options: Omit<ReverbOptions, "loop">): this {
    const [echo] = echoOf(this.samples, this.rate, options);
    for (let i = 0; i < echo.length; i++) this.samples[i]! += echo[i]! * mix;
    return this;
  }

  add(sound: Float32Array, at: number, gain: number): this {
    const from = Math.round(at * this.rate);
    const length = Math.min(sound.length, this.samples.length - from);
    for (let i = 0; i < length; i++) this.samples[from + i]! += sound[i]! * gain;
    return this;
  }

  private vary(value: number): number {
    return value * this.lift * this.between(0.98, 1.02);
  }

  private layer(
    { at = 0, length, attack = 0.0015, fall = 4, gain = 1 }: Shape,
    sampleAt: (u: number, t: number, i: number) => number,
  ): this {
    const { rate, samples } = this;
    const from = Math.round(at * rate);
    const count = Math.min(Math.round(length * rate), samples.length - from);
    const end = Math.exp(-fall);
    for (let i = 0; i < count; i++) {
      const t = i / rate;
      const u = (t - attack) / (length - attack);
      const level =
        t < attack
          ? Math.sin((t / attack) * (Math.PI / 2)) ** 2
          : fall
            ? (Math.exp(-fall * u) - end) / (1 - end)
            : 1 - u;
      samples[from + i]! += gain * level * sampleAt(t / length, t, i);
    }
    return this;
  }
}

const blend = (from: number, to: number, share: number): number => from + (to - from) * share;

/** Rounds the jump of a saw wave, which would cause aliasing. */
function corner(phase: number, step: number): number {
  if (phase < step) {
    const x = phase / step;
    return x + x - x * x - 1;
  }
  if (phase > 1 - step) {
    const x = (phase - 1) / step;
    return x * x + x + x + 1;
  }
  return 0;
}
