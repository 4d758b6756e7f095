/** Blades, blows and the skills of those who carry them. */

import { cloth, gravel, snap, steel, sweep, thud } from "./pieces";
import type { Recipes } from "./recipe";

const CHAMBER = { seconds: 0.5, size: 0.35, dull: 3500 };
/**
 * OPEN is the wider place for quake, slam and warcry, while crit and finisher use the small
 * CHAMBER. The remaining recipes here stay dry.
 */
const OPEN = { seconds: 1, size: 0.8, dull: 2600 };

/**
 * Most blows are built in layers: a high snap for the contact, often a lower one for the flesh, a
 * thud for the weight and steel for the ring. The starts differ by a few thousandths of a second,
 * so the layers still fuse into one blow.
 */
export const WEAPONS: Recipes = {
  swing_sword: {
    seconds: 0.4,
    make(take) {
      sweep(take, 0, 0.38, 820, 260);
      // Both noises begin after the sweep and end before it, at 0.34 and 0.30 s against 0.38, so
      // they only thicken its middle.
      take.noise({ at: 0.08, from: 210, to: 120, q: 0.9, length: 0.26, attack: 0.08, fall: 3, gain: 0.9 });
      take.noise({ at: 0.06, from: 3600, to: 2100, q: 3, length: 0.24, attack: 0.07, fall: 3, gain: 0.1 });
    },
  },
  swing_dagger: {
    seconds: 0.24,
    make(take) {
      sweep(take, 0, 0.2, 2000, 950);
      take.noise({ at: 0.03, from: 5200, to: 3200, q: 2.5, length: 0.14, attack: 0.04, fall: 3, gain: 0.16 });
    },
  },
  swing_staff: {
    seconds: 0.5,
    make(take) {
      sweep(take, 0, 0.36, 620, 300, 0.8);
      // Four partials glide up together, the lowest from 660 to 700 Hz. Dividing the gain by the
      // partial keeps the upper ones softer: 0.11 for the first, about 0.036 for the last. 2.01
      // and 3.02 are slightly off whole numbers, which makes the sum shimmer.
      for (const partial of [1, 1.5, 2.01, 3.02])
        take.tone({
          at: 0.08,
          from: 660 * partial,
          to: 700 * partial,
          length: 0.38,
          attack: 0.07,
          fall: 4,
          gain: 0.11 / partial,
        });
    },
  },
  hit_sword: {
    seconds: 0.34,
    make(take) {
      snap(take, 0, 3400, 0.018, 1);
      snap(take, 0.004, 1100, 0.07, 0.9);
      thud(take, 0.003, 66, 0.2, 0.9);
      take.noise({ at: 0.012, from: 520, to: 240, q: 0.7, length: 0.12, fall: 4, gain: 0.6 });
      steel(take, 0.001, 1750, 0.3, 0.22);
    },
  },
  hit_dagger: {
    seconds: 0.22,
    make(take) {
      // The same layers as hit_sword, but higher and shorter throughout, which is what tells the
      // lighter blade from the heavier one.
      snap(take, 0, 4600, 0.014, 1);
      snap(take, 0.003, 1700, 0.05, 0.8);
      thud(take, 0.002, 105, 0.11, 0.6);
      steel(take, 0, 2900, 0.17, 0.16);
    },
  },
  hit_magic: {
    seconds: 0.42,
    make(take) {
      snap(take, 0, 2200, 0.03, 0.7);
      thud(take, 0, 80, 0.18, 0.7);
      take.tone({ from: 980, to: 330, drop: 4, length: 0.32, harmonics: [1, 0.3, 0.2], gain: 0.4 });
      take.noise({ from: 4200, to: 900, q: 2, length: 0.32, fall: 4, gain: 0.4 });
    },
  },
  hit_monster: {
    seconds: 0.28,
    make(take) {
      snap(take, 0, 800, 0.04, 0.9);
      thud(take, 0.002, 74, 0.2, 1);
      take.noise({ at: 0.01, from: 420, to: 200, q: 0.8, length: 0.14, fall: 4, gain: 0.7 });
    },
  },
  hurt_armor: {
    seconds: 0.4,
    make(take) {
      thud(take, 0, 95, 0.14, 0.8);
      // Six small plates ring at random heights instead of one clear tone. The last can start at
      // 0.16 s and rings for 0.2, so it still ends within the 0.4 s.
      take.scatter(0, 0.16, 6, (at, strength) => steel(take, at, take.between(620, 1500), 0.2, 0.26 * strength));
      take.noise({ from: 1300, q: 0.9, length: 0.12, gain: 0.5 });
    },
  },
  stone_hit: {
    seconds: 0.42,
    make(take) {
      snap(take, 0, 2600, 0.016, 1);
      // The partials are no whole multiples and die within 0.08 s, so this is heard as a knock and
      // not as a note.
      take.struck({ frequency: 620, partials: [1, 1.63, 2.42, 3.1], length: 0.08, gain: 0.7 });
      thud(take, 0, 88, 0.14, 0.8);
      gravel(take, 0.03, 0.3, 12, 0.3);
    },
  },
  crit: {
    seconds: 0.7,
    make(take) {
      snap(take, 0, 3800, 0.022, 1.1);
      snap(take, 0.003, 1000, 0.1, 1);
      thud(take, 0.002, 52, 0.36, 1.3);
      steel(take, 0.002, 1320, 0.55, 0.36);
      take.room(0.35, CHAMBER);
    },
  },
  blade_draw: {
    seconds: 0.6,
    make(take) {
      take.noise({ from: 2300, to: 5600, q: 3.5, length: 0.3, attack: 0.2, fall: 2, gain: 0.6, tremble: 70 });
      take.noise({ from: 900, to: 1900, q: 1.5, length: 0.22, attack: 0.12, fall: 2, gain: 0.3 });
      // Rings out just after the scrape has reached its peak at 0.2 s, and ends at 0.58 s, inside
      // the 0.6.
      steel(take, 0.22, 2450, 0.36, 0.32);
    },
  },
  cleave_impact: {
    seconds: 0.6,
    make(take) {
      // The blow falls at 0.02 s, while this swing has hardly begun, so the sweep is heard through
      // the impact and not before it.
      sweep(take, 0, 0.22, 1100, 300, 0.5);
      snap(take, 0.02, 1500, 0.09, 1);
      thud(take, 0.02, 58, 0.34, 1.2);
      steel(take, 0.022, 1500, 0.34, 0.22);
      take.noise({ at: 0.04, from: 700, to: 180, q: 0.6, length: 0.42, fall: 3, gain: 0.7 });
    },
  },
  warcry_wave: {
    seconds: 0.9,
    make(take) {
      take.noise({ from: 90, to: 420, q: 0.8, pass: "low", length: 0.8, attack: 0.12, fall: 3, gain: 1.4 });
      take.tone({ from: 46, to: 70, length: 0.7, attack: 0.06, fall: 3, gain: 0.8, drive: 0.6 });
      take.noise({ at: 0.05, from: 500, to: 2400, q: 0.7, length: 0.7, attack: 0.2, fall: 3, gain: 0.5 });
    },
  },
  quake: {
    seconds: 1.9,
    make(take) {
      snap(take, 0, 900, 0.08, 1);
      thud(take, 0, 40, 0.7, 1.5);
      take.noise({ from: 260, to: 70, q: 0.7, pass: "low", length: 1.7, attack: 0.03, fall: 3, gain: 2, tremble: 11 });
      gravel(take, 0.08, 1.5, 46, 0.42);
      // The longest layer, the rumble, stops at 1.7 s, which leaves 0.2 s of the recipe for the
      // room to fade.
      take.room(0.3, OPEN);
    },
  },
  stone_break: {
    seconds: 1.1,
    make(take) {
      snap(take, 0, 2300, 0.03, 1.1);
      // Follows the plan of stone_hit with a lower knock, a longer thud and nearly three times the
      // gravel, so the two are heard as the same stone.
      take.struck({ frequency: 440, partials: [1, 1.71, 2.33, 3.4], length: 0.13, gain: 0.7 });
      thud(take, 0, 56, 0.35, 1.1);
      take.noise({ from: 1500, to: 350, q: 0.6, length: 0.5, fall: 4, gain: 0.6 });
      gravel(take, 0.05, 0.9, 34, 0.42);
    },
  },
  slam: {
    seconds: 0.9,
    make(take) {
      snap(take, 0, 1500, 0.05, 1);
      thud(take, 0, 38, 0.6, 1.6);
      steel(take, 0.002, 760, 0.4, 0.24);
      take.noise({ at: 0.02, from: 500, to: 90, q: 0.6, pass: "low", length: 0.7, fall: 4, gain: 1.1 });
      take.room(0.3, OPEN);
    },
  },
  warcry: {
    seconds: 1.25,
    make(take) {
      // Two throats shout as one: the second is lower, half as loud and 0.015 s late. The main one
      // moves from 158 * 0.85 = 134.3 Hz up to 192.76 and back to 145.36.
      for (const [at, pitch, gain] of [
        [0, 158, 1],
        [0.015, 121, 0.5],
      ] as const)
        take.cry({
          at,
          length: 1,
          attack: 0.05,
          fall: 2,
          gain,
          pitch: [pitch * 0.85, pitch * 1.22, pitch * 0.92],
          mouth: [620, 1150, 2600],
          closing: [480, 900, 2450],
          rough: 0.45,
          breath: 0.18,
          drive: 1.6,
        });
      take.room(0.45, OPEN);
    },
  },
  stab_impact: {
    seconds: 0.32,
    make(take) {
      snap(take, 0, 5000, 0.012, 0.9);
      take.noise({ from: 1500, to: 420, q: 1.4, length: 0.13, fall: 4, gain: 0.9, tremble: 55 });
      thud(take, 0.005, 92, 0.14, 0.8);
      // Rises where the noise above falls, and starts before that one has ended at 0.13 s, so the
      // stab seems to go in and come out again.
      take.noise({ at: 0.09, from: 900, to: 1900, q: 2, length: 0.09, attack: 0.03, fall: 3, gain: 0.35 });
    },
  },
  knife_throw: {
    seconds: 0.24,
    make(take) {
      sweep(take, 0, 0.19, 2700, 1700);
      take.noise({ from: 5400, to: 4300, q: 4, length: 0.18, attack: 0.05, fall: 3, gain: 0.22, tremble: 42 });
    },
  },
  knife_hits: {
    seconds: 0.46,
    make(take) {
      // The random ranges do not overlap, so the three knives keep their order with 0.06 to 0.11 s
      // between them. Even the latest, at 0.18 s, has finished ringing by 0.34.
      for (const [i, at] of [0, take.between(0.07, 0.09), take.between(0.15, 0.18)].entries()) {
        snap(take, at, 4200, 0.013, 0.9);
        snap(take, at + 0.002, 1400, 0.05, 0.7);
        // Each knife sounds a little different: the thuds go down through 110, 98 and 86 Hz while
        // the steel goes up through 2700, 2950 and 3200.
        thud(take, at, 110 - i * 12, 0.12, 0.7);
        steel(take, at, 2700 + i * 250, 0.16, 0.14);
      }
    },
  },
  finisher: {
    seconds: 0.95,
    make(take) {
      sweep(take, 0, 0.2, 2400, 700, 0.6);
      // The blow waits until 0.13 s, well into the sweep. The next three layers are set around the
      // same moment, so shift all four together.
      snap(take, 0.13, 3600, 0.025, 1.1);
      snap(take, 0.133, 900, 0.1, 1);
      thud(take, 0.13, 50, 0.42, 1.3);
      steel(take, 0.132, 1900, 0.55, 0.34);
      take.room(0.35, CHAMBER);
    },
  },
  shadow_dash: {
    seconds: 0.55,
    make(take) {
      // Nearly all of its length is attack, so it swells and breaks off. The burst at 0.31 s and
      // the falling tone at 0.29 s take over right at that peak.
      take.noise({ from: 300, to: 2600, q: 1.2, length: 0.34, attack: 0.29, fall: 1.5, gain: 1 });
      take.noise({ from: 3000, to: 6500, q: 1, length: 0.32, attack: 0.28, fall: 1.5, gain: 0.16 });
      take.noise({ at: 0.31, from: 1200, to: 200, q: 0.8, length: 0.22, fall: 4, gain: 0.8 });
      take.tone({ at: 0.29, from: 140, to: 60, length: 0.22, gain: 0.5 });
    },
  },
  death_fall: {
    seconds: 0.95,
    make(take) {
      cloth(take, 0, 0.25, 0.4);
      thud(take, 0.1, 62, 0.28, 1.1);
      snap(take, 0.1, 600, 0.06, 0.7);
      // A second, weaker and higher thud, as when the rest of the body follows the first fall.
      thud(take, 0.33, 78, 0.2, 0.6);
      take.scatter(0.1, 0.5, 8, (at, strength) => steel(take, at, take.between(700, 1900), 0.2, 0.16 * strength));
      gravel(take, 0.14, 0.4, 8, 0.14);
    },
  },
};
