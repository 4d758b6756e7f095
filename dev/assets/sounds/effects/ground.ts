/** Feet and hooves on every ground, saddles and the horse's master. */

import { WOOD } from "../dsp/take";
import { cloth, snap, steel, thud } from "./pieces";
import type { Recipes } from "./recipe";

export const GROUND: Recipes = {
  step_grass: {
    seconds: 0.2,
    loudness: 0.55,
    make(take) {
      take.noise({ from: 240, to: 130, q: 0.7, pass: "low", length: 0.09, attack: 0.006, gain: 1.1 });
      take.scatter(0.004, 0.11, 6, (at, strength) =>
        take.noise({
          at,
          from: take.between(2200, 5200),
          q: 0.8,
          length: 0.05,
          attack: 0.012,
          fall: 3,
          gain: 0.34 * strength,
        }),
      );
    },
  },
  step_dirt: {
    seconds: 0.19,
    loudness: 0.55,
    make(take) {
      thud(take, 0, 88, 0.08, 0.8);
      take.noise({ from: 950, to: 420, q: 0.7, length: 0.09, attack: 0.004, gain: 0.7 });
      take.scatter(0.01, 0.11, 9, (at, strength) =>
        take.noise({ at, from: take.between(1300, 3400), q: 1.8, length: 0.014, fall: 5, gain: 0.6 * strength }),
      );
    },
  },
  step_snow: {
    seconds: 0.26,
    loudness: 0.55,
    make(take) {
      take.noise({ from: 320, to: 190, q: 0.8, pass: "low", length: 0.12, attack: 0.012, gain: 0.8 });
      take.scatter(
        0.005,
        0.17,
        20,
        (at, strength) =>
          take.noise({
            at,
            from: take.between(900, 2900),
            q: 2.6,
            length: 0.022,
            attack: 0.003,
            fall: 4,
            gain: 0.75 * strength,
          }),
        1.1,
      );
    },
  },
  step_stone: {
    seconds: 0.17,
    loudness: 0.55,
    make(take) {
      snap(take, 0, 2500, 0.012, 0.9);
      take.struck({ frequency: 510, partials: [1, 1.83, 2.9], length: 0.05, gain: 0.5 });
      thud(take, 0, 115, 0.06, 0.7);
      take.noise({ at: 0.03, from: 3300, to: 1900, q: 0.8, length: 0.09, attack: 0.02, fall: 3, gain: 0.07 });
    },
  },
  step_wood: {
    seconds: 0.22,
    loudness: 0.55,
    make(take) {
      snap(take, 0, 1500, 0.012, 0.7);
      take.struck({ frequency: 176, partials: WOOD, length: 0.16, gain: 1 });
      thud(take, 0, 84, 0.12, 0.7);
    },
  },
  hoof_hard: {
    seconds: 0.2,
    loudness: 0.7,
    make(take) {
      snap(take, 0, 3600, 0.01, 0.8);
      take.struck({ frequency: take.between(820, 1010), partials: [1, 1.58, 2.44, 3.7], length: 0.1, gain: 0.9 });
      thud(take, 0, 130, 0.07, 0.7);
      steel(take, 0.001, 3100, 0.06, 0.08);
    },
  },
  hoof_soft: {
    seconds: 0.24,
    loudness: 0.7,
    make(take) {
      thud(take, 0, take.between(64, 78), 0.17, 1.1);
      take.noise({ from: 620, to: 260, q: 0.8, length: 0.1, attack: 0.003, gain: 0.7 });
      take.scatter(0.02, 0.13, 5, (at, strength) =>
        take.noise({ at, from: take.between(1200, 2600), q: 1.4, length: 0.02, gain: 0.14 * strength }),
      );
    },
  },
  mount_on: {
    seconds: 0.75,
    make(take) {
      cloth(take, 0, 0.26, 0.6);
      creak(take, 0.16, 0.26);
      thud(take, 0.3, 84, 0.18, 0.9);
      take.scatter(0.3, 0.24, 4, (at, strength) => steel(take, at, take.between(2300, 3700), 0.14, 0.12 * strength));
    },
  },
  mount_off: {
    seconds: 0.65,
    make(take) {
      creak(take, 0, 0.2);
      cloth(take, 0.04, 0.24, 0.5);
      thud(take, 0.3, 76, 0.16, 1);
      take.noise({ at: 0.3, from: 900, to: 380, q: 0.7, length: 0.13, gain: 0.6 });
    },
  },
  whistle: {
    seconds: 1.05,
    make(take) {
      for (const [at, length, from, to] of [
        [0, 0.2, 1500, 2350],
        [0.25, 0.27, 2450, 2650],
        [0.5, 0.28, 2600, 1650],
      ] as const) {
        take.tone({
          at,
          from,
          to,
          length,
          attack: 0.03,
          fall: 1.2,
          gain: 0.8,
          harmonics: [1, 0.06],
          vibrato: { hz: 23, depth: 0.004 },
        });
        take.noise({ at, from, to, q: 5, length, attack: 0.03, fall: 1.2, gain: 0.07 });
      }
      take.room(0.3, { seconds: 1.2, size: 1, dull: 3500 });
    },
  },
  neigh: {
    seconds: 1.7,
    make(take) {
      take.cry({
        length: 1.3,
        attack: 0.07,
        fall: 1.3,
        pitch: [620, 900, 380],
        mouth: [950, 1700, 3100],
        closing: [620, 1250, 2600],
        rough: 0.5,
        breath: 0.24,
        vibrato: { hz: 11.5, depth: 0.085 },
        drive: 1.2,
      });
      take.noise({
        at: 1.18,
        from: 620,
        to: 300,
        q: 1,
        length: 0.42,
        attack: 0.06,
        fall: 2.5,
        gain: 0.55,
        tremble: 27,
      });
      take.room(0.25, { seconds: 0.9, size: 0.9, dull: 3000 });
    },
  },
};

/** Old leather under weight. */
function creak(take: Parameters<Recipes[string]["make"]>[0], at: number, length: number): void {
  take.cry({
    at,
    length,
    attack: length * 0.4,
    fall: 1.5,
    gain: 0.3,
    pitch: [34, 62, 48],
    mouth: [740, 1500, 2900],
    rough: 0.9,
    breath: 0.1,
  });
}
