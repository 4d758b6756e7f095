/** The great moments, each with a few notes of its own: levels, upgrades, journeys, quests, loot and death. */

import { STEEL } from "../dsp/take";
import { melody } from "./melody";
import { snap, thud } from "./pieces";
import type { Recipes } from "./recipe";

const HALL = { seconds: 1.8, size: 1, dull: 4500 };
/**
 * HALL serves the shorter tunes, and GATE, which lasts longer and has a lower dull, is kept for
 * boss_spawn, dungeon_enter and death. Both are shared objects, so changing a number here is heard
 * in each recipe that passes it.
 */
const GATE = { seconds: 2.4, size: 1.4, dull: 2600 };

/**
 * The parts of a tune are lined up by hand. A note without a colon lasts one step and the number
 * after a colon counts steps, while at is in seconds. Whoever changes a step must therefore work
 * out again when the other parts come in.
 */
export const TUNES: Recipes = {
  level_up: {
    seconds: 2.2,
    make(take) {
      // Seven single steps of 0.062 s bring the held 8 at 0.434 s. The kanun enters just before
      // it, at 0.42, and an octave higher because its tonic is doubled.
      melody(take, "saz", "1 2 3 4 5 6 7 8:6", { makam: "mahur", tonic: 293.66, step: 0.062, gain: 0.8 });
      melody(take, "kanun", "1+5:3 3+8:6", { makam: "mahur", tonic: 587.33, step: 0.15, at: 0.42, gain: 0.5 });
      melody(take, "strings", "1+3+5:6", { makam: "mahur", tonic: 293.66, step: 0.16, at: 0.2, gain: 0.35 });
      take.room(0.45, HALL);
    },
  },
  upgrade_ok: {
    seconds: 1.2,
    make(take) {
      melody(take, "saz", "1 3 5 8:5", { makam: "rast", tonic: 392, step: 0.085, gain: 0.8 });
      melody(take, "kanun", "1+5:5", { makam: "rast", tonic: 784, step: 0.1, at: 0.26, gain: 0.4 });
      take.room(0.3, HALL);
    },
  },
  upgrade_fail: {
    seconds: 1.1,
    make(take) {
      melody(take, "oud", "5 4 2 1:4~", { makam: "saba", tonic: 196, step: 0.13, gain: 0.9 });
      take.room(0.25, HALL);
    },
  },
  teleport_out: {
    seconds: 1.4,
    // Six notes of 0.036 s and a last one of six steps end at 0.432 s, just inside the limit. The
    // noise peaks at 0.25 s, so its whole rise is heard even if the rest is cut off.
    make(take) {
      // The page loads anew after 0.45 s: what is to be heard comes before.
      melody(take, "kanun", "1 3 5 7 8 3' 5':6", { makam: "hicaz", tonic: 293.66, step: 0.036, gain: 0.7 });
      take.noise({ from: 400, to: 5200, q: 1.6, length: 0.8, attack: 0.25, fall: 3, gain: 0.18 });
      take.room(0.5, HALL);
    },
  },
  teleport_in: {
    seconds: 1.4,
    make(take) {
      melody(take, "kanun", "5' 4' 3' 2' 8 7 6 5 4 3 2 1:6", { makam: "hicaz", tonic: 293.66, step: 0.052, gain: 0.7 });
      take.noise({ from: 5200, to: 300, q: 1.6, length: 0.9, attack: 0.04, fall: 2, gain: 0.18 });
      // The run needs eleven steps of 0.052 s to reach its low 1 at 0.572 s, and this thud lands
      // just after it.
      thud(take, 0.62, 73, 0.4, 0.6);
      take.room(0.5, HALL);
    },
  },
  quest_done: {
    seconds: 1.7,
    make(take) {
      melody(take, "saz", "5:2 7:2 8:8", { makam: "mahur", tonic: 293.66, step: 0.085, gain: 0.85 });
      melody(take, "kanun", "1+3+5:8", { makam: "mahur", tonic: 587.33, step: 0.1, at: 0.35, gain: 0.4 });
      // The saz reaches its 8 after four steps of 0.085 s, at 0.34. The kanun chord at 0.35 and
      // this thud at 0.36 fall on that same beat.
      thud(take, 0.36, 73, 0.35, 0.4);
      take.room(0.35, HALL);
    },
  },
  rare_drop: {
    seconds: 1.3,
    make(take) {
      melody(take, "bells", "5 7 8:6", { makam: "hicaz", tonic: 587.33, step: 0.09, gain: 0.9 });
      take.noise({ from: 3800, to: 8200, q: 1.5, length: 0.9, attack: 0.3, fall: 3, gain: 0.06 });
      take.room(0.4, HALL);
    },
  },
  legendary_drop: {
    seconds: 2.9,
    make(take) {
      snap(take, 0, 3000, 0.02, 0.4);
      thud(take, 0, 73, 0.8, 0.9);
      melody(take, "kanun", "1 2 3 4 5 6 7 8 2' 3' 5':6", { makam: "hicaz", tonic: 293.66, step: 0.055, gain: 0.7 });
      melody(take, "bells", "5:2 7:2 8:2 5':6", { makam: "hicaz", tonic: 587.33, step: 0.14, at: 0.45, gain: 0.6 });
      melody(take, "choir", "1+5+8:8", { makam: "hicaz", tonic: 293.66, step: 0.17, at: 0.15, gain: 0.7 });
      take.room(0.5, HALL);
    },
  },
  boss_spawn: {
    seconds: 3,
    make(take) {
      for (const [at, strength] of [
        [0, 1],
        [0.24, 0.6],
        [0.48, 1.1],
      ] as const)
        thud(take, at, 46, 0.9, strength);
      melody(take, "horn", "1:5 2:3 1:8", { makam: "hicaz", tonic: 98, step: 0.15, at: 0.1, gain: 1 });
      // The same phrase an octave up at half the gain, 0.02 s behind. The two note strings and
      // steps have to stay alike, or the horns drift apart.
      melody(take, "horn", "1:5 2:3 1:8", { makam: "hicaz", tonic: 196, step: 0.15, at: 0.12, gain: 0.5 });
      take.noise({ from: 60, to: 190, q: 0.8, pass: "low", length: 2.5, attack: 0.8, fall: 2, gain: 1.1, tremble: 9 });
      take.room(0.45, GATE);
    },
  },
  dungeon_enter: {
    seconds: 3,
    make(take) {
      take.noise({ from: 130, to: 320, q: 0.9, length: 1.2, attack: 0.3, fall: 1.5, gain: 1.4, tremble: 13 });
      thud(take, 1.05, 43, 0.9, 1.3);
      // Shares its 1.05 s with the thud above, so that both are heard as one blow; move them
      // together.
      take.struck({ at: 1.05, frequency: 166, partials: STEEL, length: 0.9, gain: 0.25 });
      melody(take, "strings", "1+8:8", { makam: "saba", tonic: 73.42, step: 0.22, at: 0.3, gain: 0.7 });
      melody(take, "ney", "3:3 2:2 1:6", { makam: "saba", tonic: 293.66, step: 0.16, at: 0.9, gain: 0.4 });
      take.room(0.6, GATE);
    },
  },
  death: {
    seconds: 3.2,
    make(take) {
      thud(take, 0, 49, 0.9, 1);
      melody(take, "ney", "5:3 4:2 3:2 2:3 1:7~", { makam: "saba", tonic: 220, step: 0.13, at: 0.1, gain: 0.8 });
      melody(take, "strings", "1+5:14", { makam: "saba", tonic: 110, step: 0.15, at: 0, gain: 0.5 });
      // The ney spends ten steps of 0.13 s before its final 1, and having started at 0.1 it gets
      // there at 1.4 s, exactly on this second thud.
      thud(take, 1.4, 49, 0.9, 0.7);
      take.room(0.5, GATE);
    },
  },
};
