/** Duels, bosses, and what reaches a player from others. */

import { BELL } from "../dsp/take";
import { melody } from "./melody";
import { snap, sweep, thud } from "./pieces";
import type { Recipes } from "./recipe";

const HALL = { seconds: 1.8, size: 1, dull: 4500 };
const GATE = { seconds: 2.4, size: 1.4, dull: 2600 };

export const EVENTS: Recipes = {
  levelup_layer: {
    seconds: 2,
    inTune: true,
    make(take) {
      for (const [i, hz] of [587.33, 739.99, 880, 1174.66].entries())
        take.struck({
          at: 0.1 * i,
          frequency: hz,
          partials: BELL,
          length: 1.6,
          damping: 0.9,
          varies: false,
          gain: 0.36,
        });
      take.noise({ from: 3200, to: 8200, q: 1.5, length: 1.3, attack: 0.45, fall: 3, gain: 0.06 });
      thud(take, 0.3, 74, 0.4, 0.5);
      take.room(0.4, HALL);
    },
  },
  quest_accept: {
    seconds: 0.9,
    inTune: true,
    make(take) {
      take.noise({ from: 2600, to: 4200, q: 0.7, length: 0.16, attack: 0.05, fall: 2, gain: 0.16, tremble: 32 });
      melody(take, "oud", "5, 1:5", { makam: "mahur", tonic: 293.66, step: 0.11, at: 0.07, gain: 0.9 });
      take.room(0.25, HALL);
    },
  },
  whisper: {
    seconds: 0.75,
    inTune: true,
    make(take) {
      take.struck({ frequency: 880, partials: BELL, length: 0.4, varies: false, attack: 0.004, gain: 0.5 });
      take.struck({
        at: 0.1,
        frequency: 1174.66,
        partials: BELL,
        length: 0.6,
        varies: false,
        attack: 0.004,
        gain: 0.5,
      });
    },
  },
  war_horn: {
    seconds: 2.5,
    make(take) {
      melody(take, "horn", "1:3 5:9", { makam: "nihavend", tonic: 110, step: 0.14, gain: 1 });
      melody(take, "horn", "1:3 5:9", { makam: "nihavend", tonic: 109, step: 0.14, at: 0.03, gain: 0.7 });
      take.room(0.5, GATE);
    },
  },
  duel_tick: {
    seconds: 0.2,
    make(take) {
      take.struck({ frequency: 980, partials: [1, 2.31, 3.6], length: 0.13, attack: 0.0006, gain: 0.9 });
      thud(take, 0, 196, 0.06, 0.3);
    },
  },
  duel_start: {
    seconds: 1.8,
    inTune: true,
    make(take) {
      snap(take, 0, 1600, 0.03, 0.5);
      thud(take, 0, 62, 0.6, 1);
      take.struck({
        frequency: 196,
        partials: [1, 1.48, 2.03, 2.71, 3.4, 4.1, 5.3],
        length: 1.7,
        damping: 0.25,
        attack: 0.01,
        fall: 4,
        gain: 0.7,
      });
      take.noise({ from: 5600, to: 2800, q: 0.6, length: 1.1, attack: 0.02, fall: 4, gain: 0.09 });
    },
  },
  duel_win: {
    seconds: 2.1,
    inTune: true,
    make(take) {
      melody(take, "zurna", "1 1 3:2 5:2 8:7", { makam: "mahur", tonic: 440, step: 0.1, gain: 0.6 });
      melody(take, "horn", "1:2 3:2 5:2 8:7", { makam: "mahur", tonic: 220, step: 0.1, gain: 0.6 });
      for (const at of [0, 0.2, 0.4, 0.6]) thud(take, at + 0.02, 62, 0.36, at === 0.6 ? 1 : 0.6);
      take.room(0.35, HALL);
    },
  },
  duel_lose: {
    seconds: 2,
    inTune: true,
    make(take) {
      melody(take, "horn", "5:2 4:2 2:2 1:7", { makam: "saba", tonic: 146.83, step: 0.13, gain: 0.8 });
      melody(take, "kemence", "5:2 4:2 2:2 1:7", { makam: "saba", tonic: 293.66, step: 0.13, gain: 0.4 });
      thud(take, 0.8, 55, 0.6, 0.7);
      take.room(0.4, HALL);
    },
  },
  boss_summon: {
    seconds: 1.7,
    make(take) {
      melody(take, "choir", "1+4:8", { makam: "saba", tonic: 146.83, step: 0.13, gain: 1 });
      take.noise({ from: 200, to: 1300, q: 2, length: 1.3, attack: 0.9, fall: 2, gain: 0.5, tremble: 8 });
      thud(take, 0.95, 52, 0.5, 0.9);
      take.room(0.5, GATE);
    },
  },
  boss_heal: {
    seconds: 1.5,
    make(take) {
      melody(take, "choir", "1+3+5:7", { makam: "mahur", tonic: 220, step: 0.12, gain: 0.9 });
      for (const [i, hz] of [660, 825, 990, 1320].entries())
        take.tone({ at: 0.1 + 0.1 * i, from: hz, length: 0.7, attack: 0.12, fall: 3, gain: 0.12 });
      take.room(0.45, HALL);
    },
  },
  boss_cast: {
    seconds: 1.1,
    make(take) {
      take.cry({
        length: 1,
        attack: 0.6,
        fall: 2,
        pitch: [52, 66, 96],
        mouth: [380, 800, 2200],
        closing: [620, 1100, 2500],
        rough: 0.7,
        breath: 0.3,
        drive: 2,
      });
      take.noise({ from: 220, to: 1500, q: 1.4, length: 1, attack: 0.8, fall: 2, gain: 0.5, tremble: 15 });
    },
  },
  boss_slam: {
    seconds: 1.2,
    make(take) {
      snap(take, 0, 1200, 0.06, 1);
      thud(take, 0, 36, 0.8, 1.7);
      take.noise({ from: 700, to: 70, q: 0.6, pass: "low", length: 1, fall: 4, gain: 1.5, tremble: 14 });
      take.room(0.35, GATE);
    },
  },
  boss_line: {
    seconds: 1.1,
    make(take) {
      snap(take, 0, 1900, 0.04, 0.9);
      for (const [i, at] of [0, 0.11, 0.22, 0.34, 0.47].entries()) thud(take, at, 62 - i * 4, 0.3, 1 - i * 0.13);
      sweep(take, 0, 0.75, 1500, 260, 0.8);
      take.noise({ from: 380, to: 110, q: 0.7, pass: "low", length: 0.95, fall: 3, gain: 1, tremble: 19 });
    },
  },
  boss_meteor: {
    seconds: 1.6,
    make(take) {
      take.noise({ from: 2800, to: 420, q: 1.8, length: 0.55, attack: 0.5, fall: 1, gain: 0.9 });
      take.tone({ from: 720, to: 160, length: 0.54, attack: 0.45, fall: 1, gain: 0.3, harmonics: [1, 0.5] });
      snap(take, 0.53, 1400, 0.07, 1.2);
      thud(take, 0.53, 38, 0.8, 1.7);
      take.noise({ at: 0.53, from: 1400, to: 110, q: 0.5, pass: "low", length: 1, fall: 4, gain: 1.4, tremble: 17 });
      take.room(0.3, GATE);
    },
  },
  boss_cone: {
    seconds: 1.1,
    make(take) {
      take.noise({ from: 420, to: 1500, q: 0.6, length: 1, attack: 0.16, fall: 2, gain: 1.3, tremble: 21 });
      take.noise({ from: 2300, to: 3600, q: 0.7, length: 0.95, attack: 0.2, fall: 2, gain: 0.18 });
      take.cry({
        length: 0.95,
        attack: 0.12,
        fall: 2,
        gain: 0.6,
        pitch: [72, 88, 60],
        mouth: [560, 1000, 2300],
        rough: 0.8,
        breath: 0.5,
        drive: 2,
      });
    },
  },
  boss_enrage: {
    seconds: 1.8,
    make(take) {
      for (const [at, pitch, gain] of [
        [0, 72, 1],
        [0.02, 51, 0.8],
      ] as const)
        take.cry({
          at,
          length: 1.4,
          attack: 0.12,
          fall: 1.8,
          gain,
          pitch: [pitch * 0.8, pitch * 1.3, pitch * 0.85],
          mouth: [520, 940, 2100],
          closing: [380, 760, 1900],
          rough: 0.85,
          breath: 0.3,
          drive: 2.6,
        });
      take.room(0.45, GATE);
    },
  },
};
