/** Windows, things in the bag, coins and bottles. */

import { cloth, coin, snap, steel, thud } from "./pieces";
import type { Recipes } from "./recipe";

export const HANDLING: Recipes = {
  ui_click: {
    seconds: 0.09,
    make(take) {
      take.struck({ frequency: 1250, partials: [1, 2.3], length: 0.05, attack: 0.0008, gain: 0.8 });
      take.tone({ from: 420, to: 300, length: 0.04, gain: 0.4 });
      snap(take, 0, 3000, 0.006, 0.3);
    },
  },
  ui_open: {
    seconds: 0.32,
    make(take) {
      take.noise({ from: 1700, to: 3600, q: 0.7, length: 0.18, attack: 0.07, fall: 2, gain: 0.32, tremble: 27 });
      take.struck({ at: 0.05, frequency: 587, partials: [1, 2.01, 3.02], length: 0.24, attack: 0.003, gain: 0.36 });
      take.struck({ at: 0.1, frequency: 880, partials: [1, 2.01], length: 0.2, attack: 0.003, gain: 0.24 });
    },
  },
  ui_close: {
    seconds: 0.28,
    make(take) {
      take.noise({ from: 3000, to: 1300, q: 0.7, length: 0.15, attack: 0.035, fall: 2, gain: 0.32, tremble: 27 });
      take.struck({ at: 0.05, frequency: 440, partials: [1, 2.01, 3.02], length: 0.2, attack: 0.003, gain: 0.34 });
      thud(take, 0.07, 150, 0.07, 0.3);
    },
  },
  ui_error: {
    seconds: 0.32,
    make(take) {
      for (const at of [0, 0.11])
        take
          .tone({
            at,
            from: 185,
            to: 170,
            length: 0.13,
            attack: 0.003,
            fall: 4,
            gain: 0.7,
            harmonics: [1, 0.6, 0.4, 0.2],
          })
          .struck({ at, frequency: 370, partials: [1, 1.06], length: 0.12, gain: 0.25 });
    },
  },
  equip_metal: {
    seconds: 0.4,
    make(take) {
      cloth(take, 0, 0.12, 0.3);
      for (const [at, hz] of [
        [0.02, 1700],
        [0.1, 2350],
      ] as const) {
        snap(take, at, 3600, 0.01, 0.6);
        steel(take, at, hz, 0.26, 0.42);
      }
      thud(take, 0.1, 170, 0.07, 0.5);
    },
  },
  equip_cloth: {
    seconds: 0.32,
    make(take) {
      cloth(take, 0, 0.28, 0.8);
      thud(take, 0.11, 120, 0.08, 0.35);
    },
  },
  item_move: {
    seconds: 0.19,
    make(take) {
      take.noise({ from: 1300, to: 700, q: 0.8, length: 0.1, attack: 0.018, fall: 3, gain: 0.8 });
      thud(take, 0.045, 145, 0.08, 0.6);
    },
  },
  pickup_item: {
    seconds: 0.3,
    make(take) {
      cloth(take, 0, 0.16, 0.5);
      take.struck({ at: 0.07, frequency: 660, partials: [1, 2.3, 3.9], length: 0.14, gain: 0.5 });
      thud(take, 0.07, 160, 0.07, 0.5);
    },
  },
  pickup_gold: {
    seconds: 0.48,
    make(take) {
      for (const at of [0, take.between(0.04, 0.07), take.between(0.1, 0.15)]) coin(take, at, 0.4);
    },
  },
  coins: {
    seconds: 0.8,
    make(take) {
      take.scatter(0, 0.45, 9, (at, strength) => coin(take, at, 0.36 * strength), 1.3);
      thud(take, 0.02, 190, 0.07, 0.25);
    },
  },
  potion: {
    seconds: 0.72,
    make(take) {
      snap(take, 0, 900, 0.02, 0.5);
      take.tone({ from: 320, to: 620, length: 0.05, gain: 0.6 });
      for (const [i, at] of [0.14, 0.3, 0.47].entries())
        take
          .tone({
            at,
            from: 210 - i * 18,
            to: 430 - i * 30,
            length: 0.1,
            attack: 0.02,
            fall: 3,
            gain: 0.8,
            harmonics: [1, 0.25],
          })
          .noise({ at: at + 0.01, from: 700, to: 1300, q: 2, length: 0.08, attack: 0.02, gain: 0.4 });
    },
  },
};
