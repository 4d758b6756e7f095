/** The drummers' strokes: D is the deep one in the middle of the skin, T the sharp one at its rim, k a light finger. */

import { STEEL, type Take } from "../dsp/take";

/**
 * The seconds belong to the whole stroke and leave a little more time than its main sound, such as
 * 0.7 for a bendir D that rings for 0.62.
 */
type Stroke = readonly [seconds: number, make: (take: Take) => void];

/**
 * Multiples of the struck frequency. Past the first none is a whole number, which gives the dull,
 * hardly tuned ring of a skin and not the clear pitch of a string.
 */
const SKIN = [1, 1.59, 2.14, 2.65, 3.16];

/**
 * The pitch drops from 1.7 times hz to hz, for the bendir from 125.8 to 74 Hz, and this fall makes
 * the boom. The skin's ring lasts only 35 percent of length. slap sets just the two short noises
 * of the hand, so it changes the attack and not the body.
 */
function deep(take: Take, hz: number, length: number, slap: number): void {
  take
    .tone({ from: hz * 1.7, to: hz, drop: 9, length, fall: 5, gain: 0.95, drive: 0.3 })
    .struck({ frequency: hz * 1.6, partials: SKIN, length: length * 0.35, gain: 0.4 })
    .noise({ from: 420, q: 0.7, pass: "low", length: 0.05, fall: 5, gain: slap })
    .noise({ from: 1900, q: 0.8, length: 0.014, fall: 5, gain: slap * 0.5 });
}

function rim(take: Take, hz: number, length: number, gain: number): void {
  take
    .struck({ frequency: hz, partials: SKIN, length, attack: 0.0007, gain: gain * 0.8 })
    .noise({ from: hz * 7, q: 0.8, length: length * 0.45, attack: 0.0006, fall: 6, gain })
    .noise({ from: 5200, q: 0.8, length: 0.01, attack: 0.0005, fall: 5, gain: gain * 0.4 });
}

/**
 * Six tiny discs at random heights within 0.035 s, close enough to be heard as one shake. Their
 * upper partial reaches 7800 * 1.93 = 15054 Hz at most.
 */
function jingles(take: Take, length: number, gain: number): void {
  take.scatter(0, 0.035, 6, (at, strength) =>
    take.struck({
      at,
      frequency: take.between(4200, 7800),
      partials: [1, 1.37, 1.93],
      length,
      attack: 0.0008,
      gain: gain * strength,
    }),
  );
}

/**
 * satisfies checks that each drum has all three strokes and still keeps the exact names, from
 * which DrumName is made. A plain Record type would widen that to string.
 */
export const DRUMS = {
  /** Large frame drum with strings behind the skin. */
  bendir: {
    D: [
      0.7,
      (take) => {
        deep(take, 74, 0.62, 0.5);
        // The strings' rattle trembles at 74, the same number as the pitch of the skin, so it
        // buzzes along with the drum.
        take.noise({ from: 1500, q: 0.6, length: 0.28, fall: 4, gain: 0.13, tremble: 74 });
      },
    ],
    T: [
      0.25,
      (take) => {
        rim(take, 265, 0.17, 0.5);
        take.noise({ from: 2300, q: 0.6, length: 0.16, gain: 0.12, tremble: 90 });
      },
    ],
    k: [0.15, (take) => rim(take, 305, 0.09, 0.24)],
  },
  /** Goblet drum. */
  darbuka: {
    D: [0.42, (take) => deep(take, 92, 0.36, 0.45)],
    T: [
      0.22,
      (take) => {
        rim(take, 390, 0.14, 0.5);
        take.struck({ frequency: 1120, partials: [1, 1.52], length: 0.12, gain: 0.24 });
      },
    ],
    k: [0.13, (take) => rim(take, 430, 0.07, 0.26)],
  },
  /** Two-headed, carried on the shoulder: a club on one side, a thin stick on the other. */
  davul: {
    D: [0.8, (take) => deep(take, 68, 0.6, 0.9)],
    T: [
      0.2,
      (take) => {
        rim(take, 210, 0.13, 0.55);
        take.noise({ from: 2900, q: 1, length: 0.05, gain: 0.4 });
      },
    ],
    k: [0.14, (take) => rim(take, 230, 0.08, 0.3)],
  },
  /** Kettledrums of the army, large as a barrel. */
  kos: {
    D: [
      1.7,
      (take) => {
        deep(take, 58, 1.3, 0.9);
        // Starts at 116 Hz, an octave above the 58 of the skin, and its nearly even partials give
        // the kettle a clearer note than the other drums.
        take.struck({ frequency: 116, partials: [1, 1.5, 1.99, 2.44], length: 0.9, gain: 0.4 });
      },
    ],
    T: [1, (take) => deep(take, 78, 0.8, 0.7)],
    k: [
      0.5,
      (take) => {
        // The light stroke has the pitch of T, only shorter and with less slap, as a drum this
        // size has no rim sound here.
        deep(take, 78, 0.42, 0.3);
      },
    ],
  },
  def: {
    D: [
      0.4,
      (take) => {
        deep(take, 118, 0.26, 0.3);
        jingles(take, 0.2, 0.16);
      },
    ],
    T: [
      0.26,
      (take) => {
        rim(take, 330, 0.1, 0.22);
        jingles(take, 0.22, 0.26);
      },
    ],
    k: [0.16, (take) => jingles(take, 0.13, 0.13)],
  },
  spoons: {
    D: [
      0.12,
      (take) => take.struck({ frequency: 1150, partials: [1, 2.31, 3.7], length: 0.09, attack: 0.0005, gain: 0.7 }),
    ],
    T: [
      0.1,
      (take) => take.struck({ frequency: 1650, partials: [1, 2.31, 3.7], length: 0.07, attack: 0.0005, gain: 0.6 }),
    ],
    k: [0.08, (take) => take.struck({ frequency: 1850, partials: [1, 2.31], length: 0.04, attack: 0.0005, gain: 0.3 })],
  },
  cymbals: {
    D: [1.8, (take) => cymbal(take, 1.7, 0.5)],
    T: [0.8, (take) => cymbal(take, 0.7, 0.3)],
    k: [0.2, (take) => cymbal(take, 0.14, 0.2)],
  },
} as const satisfies Record<string, Record<"D" | "T" | "k", Stroke>>;

export type DrumName = keyof typeof DRUMS;

function cymbal(take: Take, length: number, gain: number): void {
  take
    .struck({ frequency: 830, partials: STEEL.concat(6.9, 8.3), length, damping: 0.3, gain: gain * 0.6 })
    .noise({ from: 7200, to: 5200, q: 0.6, length, attack: 0.003, fall: 5, gain });
}
