/** A plucked string: a short noise runs round and round through a delay line and loses its edge. */

import type { Rng } from "#shared/random/rng";

interface StringOptions {
  frequency: number;
  /** How long the tone is computed. */
  seconds: number;
  /** Until it is a thousand times weaker, had it no damping of high tones. */
  ring: number;
  /** 0 felt to 1 metal. */
  bright: number;
  /** Where it is plucked, as a share of its length: near the end sounds thin. */
  pluckedAt?: number;
}

export function pluckedString(rate: number, options: StringOptions, random: Rng): Float32Array {
  const { frequency, seconds, ring, bright, pluckedAt = 0.18 } = options;
  const blend = 0.5 - 0.45 * bright;
  const period = rate / frequency - blend;
  const length = Math.floor(period - 0.2);
  const rest = period - length;
  const allpass = (1 - rest) / (1 + rest);
  const loss = 10 ** (-3 / (frequency * ring));

  const line = new Float32Array(length);
  const edge = 0.25 + 0.7 * bright;
  let smooth = 0;
  for (let i = 0; i < length; i++) {
    smooth += (random() * 2 - 1 - smooth) * edge;
    line[i] = smooth;
  }
  const finger = Math.max(1, Math.round(length * pluckedAt));
  const plucked = line.map((value, i) => value - line[(i + length - finger) % length]!);
  const mean = plucked.reduce((sum, value) => sum + value, 0) / length;
  const power = Math.sqrt(plucked.reduce((sum, value) => sum + (value - mean) ** 2, 0) / length);
  for (let i = 0; i < length; i++) line[i] = (plucked[i]! - mean) / power;

  const out = new Float32Array(Math.round(seconds * rate));
  const fadeFrom = out.length - Math.min(out.length / 3, 0.05 * rate);
  let place = 0;
  let before = 0;
  let heldIn = 0;
  let heldOut = 0;
  for (let i = 0; i < out.length; i++) {
    const now = line[place]!;
    const damped = loss * (now + (before - now) * blend);
    before = now;
    heldOut = allpass * (damped - heldOut) + heldIn;
    heldIn = damped;
    line[place] = heldOut;
    place = place + 1 === length ? 0 : place + 1;
    out[i] = now * 0.3 * (i < fadeFrom ? 1 : (out.length - i) / (out.length - fadeFrom));
  }
  return out;
}
