/** Fire, ice, lightning and blood; portals and enchantments. */

import { BELL, GLASS } from "../dsp/take";
import { crackle, shards, snap, sweep, thud } from "./pieces";
import type { Recipes } from "./recipe";

const CAVE = { seconds: 1.1, size: 0.9, dull: 4500 };

export const SPELLS: Recipes = {
  fire_cast: {
    seconds: 0.95,
    make(take) {
      take.noise({ from: 180, to: 900, q: 0.7, length: 0.9, attack: 0.6, fall: 2, gain: 1.3, tremble: 17 });
      take.noise({ from: 900, to: 3200, q: 0.8, length: 0.85, attack: 0.62, fall: 2, gain: 0.3 });
      take.tone({ from: 58, to: 96, length: 0.85, attack: 0.5, fall: 2, gain: 0.45, drive: 1 });
      crackle(take, 0.05, 0.8, 26, 0.3);
    },
  },
  fire_hit: {
    seconds: 0.95,
    make(take) {
      snap(take, 0, 1700, 0.05, 1);
      thud(take, 0, 50, 0.4, 1.3);
      take.noise({ from: 2600, to: 300, q: 0.5, length: 0.8, attack: 0.008, fall: 4, gain: 1.1, tremble: 23 });
      crackle(take, 0.08, 0.75, 36, 0.4);
    },
  },
  ice_cast: {
    seconds: 0.95,
    make(take) {
      take.noise({ from: 5200, to: 8200, q: 2, length: 0.75, attack: 0.4, fall: 2.5, gain: 0.14 });
      for (const [i, hz] of [1318, 1661, 1976, 2637, 3322].entries())
        take.tone({
          at: i * 0.09,
          from: hz,
          length: 0.5,
          attack: 0.06,
          fall: 4,
          gain: 0.16,
          vibrato: { hz: 9, depth: 0.004 },
        });
      shards(take, 0.1, 0.6, 16, 0.14, 3000);
      take.room(0.4, CAVE);
    },
  },
  ice_hit: {
    seconds: 0.65,
    make(take) {
      snap(take, 0, 5200, 0.012, 1.1);
      snap(take, 0.002, 1900, 0.05, 0.8);
      thud(take, 0, 120, 0.12, 0.6);
      shards(take, 0, 0.34, 20, 0.3, 1700);
    },
  },
  lightning_cast: {
    seconds: 0.85,
    make(take) {
      take.tone({
        from: 100,
        to: 118,
        length: 0.8,
        attack: 0.4,
        fall: 2,
        gain: 0.16,
        harmonics: [0.4, 0.8, 0.3, 1, 0.5, 0.9, 0.7, 0.8, 0.5, 0.6, 0.3, 0.4],
        drive: 0.8,
      });
      take.noise({ from: 2800, to: 6200, q: 1.2, length: 0.8, attack: 0.5, fall: 2, gain: 0.36, tremble: 100 });
      crackle(take, 0.05, 0.7, 44, 0.45);
    },
  },
  lightning_hit: {
    seconds: 1,
    make(take) {
      snap(take, 0, 4200, 0.02, 1.4);
      take.noise({ from: 6500, to: 700, q: 0.5, length: 0.2, attack: 0.0008, fall: 5, gain: 1.3, tremble: 83 });
      crackle(take, 0.01, 0.25, 22, 0.5);
      thud(take, 0.006, 46, 0.4, 1.1);
      take.noise({
        at: 0.03,
        from: 420,
        to: 80,
        q: 0.7,
        pass: "low",
        length: 0.9,
        attack: 0.03,
        fall: 4,
        gain: 1.3,
        tremble: 9,
      });
    },
  },
  blood_cast: {
    seconds: 0.95,
    make(take) {
      for (const at of [0, 0.19, 0.44, 0.62]) thud(take, at, 54, 0.2, at < 0.3 ? 0.7 : 1);
      take.noise({ from: 260, to: 620, q: 2.5, length: 0.9, attack: 0.6, fall: 2, gain: 0.9, tremble: 13 });
      take.tone({ from: 196, to: 208, length: 0.9, attack: 0.5, fall: 2, gain: 0.22, harmonics: [1, 0.5, 0.3] });
      take.tone({ from: 277, to: 294, length: 0.9, attack: 0.5, fall: 2, gain: 0.16, harmonics: [1, 0.5, 0.3] });
    },
  },
  blood_hit: {
    seconds: 0.7,
    make(take) {
      snap(take, 0, 1300, 0.04, 0.9);
      thud(take, 0, 60, 0.24, 1);
      take.noise({ from: 1100, to: 260, q: 1.2, length: 0.35, fall: 4, gain: 1, tremble: 37 });
      take.scatter(0.08, 0.4, 9, (at, strength) =>
        take.tone({
          at,
          from: take.between(350, 700),
          to: take.between(700, 1300),
          length: 0.035,
          attack: 0.008,
          gain: 0.22 * strength,
        }),
      );
    },
  },
  glacial_impact: {
    seconds: 1.2,
    make(take) {
      snap(take, 0, 4800, 0.02, 1.2);
      snap(take, 0.002, 1300, 0.09, 1);
      thud(take, 0, 58, 0.32, 1.2);
      shards(take, 0, 0.8, 34, 0.28, 1300);
      take.noise({ from: 7000, to: 2800, q: 0.7, length: 0.7, fall: 4, gain: 0.4 });
      take.room(0.3, CAVE);
    },
  },
  impact_glass_light: {
    seconds: 0.3,
    make(take) {
      snap(take, 0, 6200, 0.006, 0.5);
      take.struck({ frequency: take.between(1900, 2500), partials: GLASS, length: 0.27, attack: 0.0006, gain: 0.6 });
    },
  },
  portal: {
    seconds: 1.6,
    make(take) {
      // Who leaves a map hears the first 0.45 s.
      take.noise({ from: 280, to: 1900, q: 2.2, length: 0.5, attack: 0.18, fall: 1.5, gain: 1.4, tremble: 7 });
      take.noise({ at: 0.3, from: 1900, to: 240, q: 2.2, length: 1.1, attack: 0.15, fall: 3, gain: 0.9, tremble: 7 });
      take.tone({ from: 73, to: 110, length: 1.3, attack: 0.15, fall: 3, gain: 0.5, harmonics: [1, 0.5, 0.25] });
      for (const [i, hz] of [587, 622, 784, 880, 1175].entries())
        take.tone({
          at: 0.05 + i * 0.07,
          from: hz,
          length: 0.6,
          attack: 0.1,
          fall: 4,
          gain: 0.1,
          vibrato: { hz: 6, depth: 0.006 },
        });
      take.room(0.5, CAVE);
    },
  },
  upgrade_ok: {
    seconds: 1.2,
    make(take) {
      for (const [at, strength] of [
        [0, 0.6],
        [0.2, 1],
      ] as const) {
        snap(take, at, 4000, 0.01, strength);
        thud(take, at, 120, 0.08, 0.6 * strength);
        take.struck({
          at,
          frequency: 1245,
          partials: [1, 1.506, 2.49, 3.31, 4.6],
          length: 0.85,
          damping: 0.7,
          attack: 0.0006,
          gain: 0.55 * strength,
        });
      }
      crackle(take, 0.22, 0.5, 12, 0.16);
    },
  },
  upgrade_fail: {
    seconds: 0.95,
    make(take) {
      snap(take, 0, 3000, 0.02, 1);
      thud(take, 0, 90, 0.16, 0.7);
      take.struck({ frequency: 410, partials: [1, 1.31, 1.97, 2.88], length: 0.28, gain: 0.6 });
      shards(take, 0.015, 0.7, 30, 0.3, 1500);
    },
  },
  enchant_ok: {
    seconds: 1.4,
    make(take) {
      for (const [i, hz] of [587, 622, 740, 784, 880, 1175, 1245, 1480].entries())
        take.struck({
          at: i * 0.06,
          frequency: hz,
          partials: BELL,
          length: 0.75,
          damping: 0.8,
          varies: false,
          gain: 0.2 + i * 0.02,
        });
      take.noise({ from: 2500, to: 7600, q: 1.6, length: 0.9, attack: 0.5, fall: 2.5, gain: 0.1 });
      take.room(0.4, CAVE);
    },
  },
  enchant_fail: {
    seconds: 0.95,
    make(take) {
      for (const [i, hz] of [784, 622, 466, 330].entries())
        take.tone({
          at: i * 0.08,
          from: hz,
          to: hz * 0.93,
          length: 0.34,
          attack: 0.006,
          gain: 0.4,
          harmonics: [1, 0.4, 0.25],
        });
      take.noise({ at: 0.2, from: 1800, to: 260, q: 0.9, length: 0.6, attack: 0.05, gain: 0.6 });
      sweep(take, 0.2, 0.3, 600, 200, 0.4);
    },
  },
};
