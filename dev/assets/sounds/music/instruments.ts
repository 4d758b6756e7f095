/** Who plays: strings of the saz, the oud and the kanun, ney and zurna, bows, voices and horns. */

import type { Rng } from "#shared/random/rng";
import { type HeldTone, heldTone } from "../dsp/breath";
import { Filter } from "../dsp/filter";
import { pluckedString } from "../dsp/string";
import { BELL, GLASS, Take } from "../dsp/take";

export interface Note {
  frequency: number;
  seconds: number;
  /** 0 to 1. */
  strength: number;
}

export interface Instrument {
  sound(rate: number, note: Note, random: Rng): Float32Array;
  /** Resonances of its wood. */
  body?: readonly (readonly [hz: number, q: number, gain: number])[];
  /** It is blown, bowed or sung: one note leads into the next. */
  held?: boolean;
}

interface Course {
  /** Cents between the strings that are plucked together, and how loud each is. An octave is 1200. */
  strings: readonly (readonly [cents: number, gain: number])[];
  ring: number;
  bright: number;
  pluckedAt: number;
  /** The plectrum on the string. */
  click: number;
  /** Seconds that it sounds on after the note. */
  after: number;
}

const plucked = (course: Course, body: Instrument["body"]): Instrument => ({
  ...(body ? { body } : {}),
  sound(rate, { frequency, seconds, strength }, random) {
    const { strings, ring, bright, pluckedAt, click, after } = course;
    const length = Math.min(seconds + after, ring * 1.2);
    const out = new Float32Array(Math.round(length * rate) + 400);
    for (const [i, [cents, gain]] of strings.entries()) {
      const string = pluckedString(
        rate,
        {
          frequency: frequency * 2 ** ((cents + (random() - 0.5) * 3) / 1200),
          seconds: length,
          ring: ring * Math.min(1.6, Math.sqrt(220 / frequency)),
          bright: bright * (0.6 + 0.4 * strength),
          pluckedAt: pluckedAt + random() * 0.05,
        },
        random,
      );
      const late = Math.round(i * 0.0022 * rate);
      for (let k = 0; k < string.length; k++) out[k + late]! += string[k]! * gain * strength;
    }
    const nail = new Filter(rate, 2800, 1.1);
    const clicked = 0.011 * rate;
    for (let k = 0; k < clicked; k++)
      out[k]! += nail.run(random() * 2 - 1).band * click * strength * (1 - k / clicked) ** 2;
    return out;
  },
});

const blown = (tone: HeldTone, body?: Instrument["body"]): Instrument => ({
  held: true,
  ...(body ? { body } : {}),
  sound: (rate, note, random) => heldTone(rate, tone, note, random),
});

const struck = (partials: readonly number[], seconds: number, damping: number): Instrument => ({
  sound(rate, { frequency, strength }, random) {
    const take = new Take(seconds, Math.floor(random() * 2 ** 31), rate);
    take.struck({
      frequency,
      partials,
      length: seconds,
      damping,
      attack: 0.002,
      fall: 6,
      varies: false,
      gain: 0.5 * strength,
    });
    return take.samples;
  },
});

const near = (hz: number, centre: number, width: number) => Math.exp(-(((hz - centre) / width) ** 2));

export const INSTRUMENTS = {
  /** Long-necked, steel strings, one of them an octave lower. */
  saz: plucked(
    {
      strings: [
        [-3, 0.6],
        [4, 0.6],
        [-1200, 0.3],
      ],
      ring: 4,
      bright: 0.82,
      pluckedAt: 0.12,
      click: 0.3,
      after: 0.2,
    },
    [
      [310, 3, 0.5],
      [620, 3, 0.45],
      [1900, 1.4, 0.35],
    ],
  ),
  /** Pear-shaped, gut strings, deep. */
  oud: plucked(
    {
      strings: [
        [-3, 0.75],
        [3, 0.75],
      ],
      ring: 2.8,
      bright: 0.42,
      pluckedAt: 0.2,
      click: 0.16,
      after: 0.35,
    },
    [
      [112, 3, 0.5],
      [205, 3, 0.6],
      [410, 2.5, 0.4],
    ],
  ),
  /** A zither with three thin strings for each tone. */
  kanun: plucked(
    {
      strings: [
        [-4, 0.5],
        [0, 0.5],
        [4, 0.5],
      ],
      ring: 4.5,
      bright: 0.93,
      pluckedAt: 0.09,
      click: 0.14,
      after: 1.2,
    },
    [
      [480, 2, 0.35],
      [1350, 1.5, 0.4],
    ],
  ),
  ney: blown({
    harmonics: 7,
    colour: (n) => [1, 0.5, 0.42, 0.12, 0.09, 0.04, 0.02][n - 1]!,
    attack: 0.085,
    release: 0.13,
    scoop: 45,
    vibrato: { hz: 4.9, cents: 17, after: 0.38 },
    air: 0.17,
  }),
  /** Double reed, for open squares and war. */
  zurna: blown({
    harmonics: 18,
    colour: (_, hz) => near(hz, 1250, 650) + 0.6 * near(hz, 2900, 800) + 0.12,
    attack: 0.022,
    release: 0.05,
    scoop: 35,
    vibrato: { hz: 6.1, cents: 22, after: 0.25 },
    air: 0.03,
  }),
  /** A small upright fiddle. */
  kemence: blown(
    {
      harmonics: 16,
      colour: (n, hz) => (0.5 + near(hz, 560, 260) + 0.9 * near(hz, 1450, 500)) / n ** 0.8,
      attack: 0.07,
      release: 0.12,
      scoop: 28,
      vibrato: { hz: 5.6, cents: 20, after: 0.3 },
      air: 0.035,
    },
    [[340, 3, 0.3]],
  ),
  strings: blown({
    harmonics: 11,
    colour: (n, hz) => (n ** -1.1 * 1) / (1 + (hz / 1500) ** 2),
    attack: 0.7,
    release: 1.1,
    vibrato: { hz: 5, cents: 9, after: 0.6 },
    air: 0.012,
    players: 4,
  }),
  choir: blown({
    harmonics: 18,
    colour: (n, hz) => (near(hz, 430, 170) + 0.55 * near(hz, 820, 200) + 0.16 * near(hz, 2600, 500) + 0.03) / n ** 0.3,
    attack: 0.6,
    release: 1,
    vibrato: { hz: 5.2, cents: 14, after: 0.5 },
    air: 0.03,
    players: 5,
  }),
  horn: blown({
    harmonics: 14,
    colour: (n, hz) => (n ** -0.6 * 1) / (1 + (hz / 900) ** 3),
    attack: 0.09,
    release: 0.22,
    scoop: 60,
    vibrato: { hz: 4.6, cents: 8, after: 0.6 },
    air: 0.02,
    players: 2,
  }),
  bells: struck(BELL, 3.2, 0.9),
  glass: struck(GLASS, 1.8, 1),
} as const satisfies Record<string, Instrument>;

export type InstrumentName = keyof typeof INSTRUMENTS;

/** In place. A loop runs through the filters twice, so that what rings at its end is heard at its beginning. */
export function throughBody(samples: Float32Array, rate: number, { body }: Instrument, loop = false): void {
  if (!body) return;
  const filters = body.map(([hz, q]) => new Filter(rate, hz, q));
  for (let round = loop ? 0 : 1; round < 2; round++)
    for (let i = 0; i < samples.length; i++) {
      const dry = samples[i]!;
      let sum = dry * 0.6;
      for (let k = 0; k < filters.length; k++) sum += filters[k]!.run(dry).band * body[k]![2];
      if (round) samples[i] = sum;
    }
}
