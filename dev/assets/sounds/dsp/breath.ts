/** Held tones of reeds, flutes, bows and voices: harmonics that breathe, and the air around them. */

import type { Rng } from "#shared/random/rng";
import { Filter } from "./filter";

export interface HeldTone {
  harmonics: number;
  /** How strong a harmonic is: by its number and its frequency. */
  colour(number: number, hz: number): number;
  /** Seconds. */
  attack: number;
  release: number;
  /** Cents below its pitch where it begins. */
  scoop?: number;
  vibrato?: { hz: number; cents: number; after: number };
  /** Noise around the pitch. */
  air?: number;
  /** How many play together, a little out of tune with each other. */
  players?: number;
}

const PLAYERS_APART_CENTS = 7;

export function heldTone(
  rate: number,
  kind: HeldTone,
  { frequency, seconds, strength }: { frequency: number; seconds: number; strength: number },
  random: Rng,
): Float32Array {
  const { attack, release, scoop = 0, vibrato, air = 0, players = 1 } = kind;
  const out = new Float32Array(Math.round((seconds + release) * rate));
  const harmonics = Math.min(kind.harmonics, Math.floor((rate * 0.42) / frequency));
  const colours = Array.from({ length: harmonics }, (_, k) => kind.colour(k + 1, (k + 1) * frequency));
  const power = Math.sqrt(colours.reduce((sum, colour) => sum + colour * colour, 0) * players) || 1;
  // A softer tone is also a darker one.
  const gains = colours.map((colour, k) => (0.4 * colour * strength ** (0.25 * k)) / power);
  const rise = Math.min(attack, seconds * 0.6);

  for (let player = 0; player < players; player++) {
    const apart = players > 1 ? ((player / (players - 1)) * 2 - 1) * PLAYERS_APART_CENTS : 0;
    const base = frequency * 2 ** ((apart + (random() - 0.5) * 4) / 1200);
    const late = player * 0.013;
    const sway = random() * 6;
    const speed = (vibrato?.hz ?? 0) * (0.94 + 0.12 * random());
    let phase = random() * 2 * Math.PI;
    let pitch = base;
    let swell = 1;
    for (let i = Math.round(late * rate); i < out.length; i++) {
      const t = i / rate - late;
      if (i % 32 === 0) {
        let cents = -scoop * Math.exp(-t / 0.045) + 2.5 * Math.sin(1.7 * t + sway);
        swell = 0.86 + 0.2 * Math.sin(Math.PI * Math.min(1, t / seconds)) + 0.05 * Math.sin(2.3 * t + sway * 2);
        if (vibrato && t > vibrato.after) {
          const depth = Math.min(1, (t - vibrato.after) / 0.5);
          const wave = Math.sin(2 * Math.PI * speed * (t - vibrato.after));
          cents += vibrato.cents * depth * wave;
          swell += 0.1 * depth * wave;
        }
        pitch = base * 2 ** (cents / 1200);
      }
      phase += (2 * Math.PI * pitch) / rate;
      const level = levelAt(t, rise, seconds, release) * swell;
      const twice = 2 * Math.cos(phase);
      let before = 0;
      let now = Math.sin(phase);
      let sum = 0;
      for (let k = 0; k < harmonics; k++) {
        sum += gains[k]! * now;
        const next = twice * now - before;
        before = now;
        now = next;
      }
      out[i]! += sum * level;
    }
  }

  if (air) {
    const near = new Filter(rate, frequency * 2, 2.5);
    const hiss = new Filter(rate, 3200, 0.7);
    for (let i = 0; i < out.length; i++) {
      const t = i / rate;
      const puff = 1 + 2.5 * Math.exp(-t / 0.05); // more air at first, until the lips have found the edge
      const noise = random() * 2 - 1;
      out[i]! += air * puff * levelAt(t, 0.03, seconds, release) * (near.run(noise).band + 0.16 * hiss.run(noise).band);
    }
  }
  return out;
}

function levelAt(t: number, attack: number, seconds: number, release: number): number {
  const rising = t < attack ? Math.sin((t / attack) * (Math.PI / 2)) ** 2 : 1;
  return t < seconds ? rising : rising * Math.max(0, 1 - (t - seconds) / release) ** 1.5;
}
