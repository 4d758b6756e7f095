/** The throats of the monsters, family by family. */

import type { Cry, Take } from "../dsp/take";
import { gravel, snap, thud } from "./pieces";
import type { Recipe, Recipes } from "./recipe";

type Kind = "aggro" | "attack" | "hurt" | "death" | "idle";
/**
 * In KINDS these are factors for the start, middle and end of a cry, which voice multiplies by the
 * hertz of each throat. A beast at 176 Hz in aggro gets 176 * 0.78 = 137.28, then 220, then 158.4.
 */
type Triple = readonly [number, number, number];

/** How a throat moves: pitch against its usual one, and how hard it is pressed. */
const KINDS: Readonly<Record<Kind, { seconds: number; attack: number; fall: number; pitch: Triple; force: number }>> = {
  aggro: { seconds: 0.9, attack: 0.13, fall: 1.6, pitch: [0.78, 1.25, 0.9], force: 1 },
  attack: { seconds: 0.5, attack: 0.035, fall: 2.4, pitch: [1.05, 1.3, 0.85], force: 1.2 },
  hurt: { seconds: 0.34, attack: 0.012, fall: 2.6, pitch: [1.5, 1.38, 0.95], force: 1.1 },
  death: { seconds: 1.3, attack: 0.04, fall: 1.9, pitch: [1.32, 1.08, 0.5], force: 0.9 },
  idle: { seconds: 0.9, attack: 0.32, fall: 1.6, pitch: [0.72, 0.82, 0.7], force: 0.4 },
};

/**
 * What a family adds to the movements in KINDS. An empty pitches list means no cry at all, so also
 * must then make the whole sound. echo is both the amount of room and, times 0.8, the extra
 * seconds given to the recipe.
 */
interface Family {
  /** Hz of its usual pitch, one for each throat. */
  pitches: readonly number[];
  /**
   * Only what stays the same for all kinds belongs here. Timing, gain and pitch are set by voice,
   * which also multiplies drive by the force of the kind.
   */
  throat: Pick<Cry, "mouth" | "closing" | "rough" | "breath" | "vibrato" | "drive">;
  echo?: number;
  also?(take: Take, kind: Kind, seconds: number): void;
}

/**
 * The keys become the first half of the names in VOICES, so renaming a family renames its five
 * recipes.
 */
const FAMILIES: Readonly<Record<string, Family>> = {
  beast: {
    pitches: [176],
    throat: { mouth: [760, 1500, 2900], closing: [520, 1100, 2600], rough: 0.85, breath: 0.26, drive: 2 },
    also(take, kind, seconds) {
      if (kind !== "hurt")
        take.noise({ from: 1500, to: 2600, q: 1, length: seconds, attack: 0.1, fall: 2, gain: 0.2, tremble: 34 });
    },
  },
  brute: {
    pitches: [86, 64],
    throat: { mouth: [480, 860, 2100], closing: [340, 700, 1900], rough: 0.7, breath: 0.22, drive: 2.4 },
    also: (take, _, seconds) =>
      take.noise({ from: 160, to: 110, q: 0.8, pass: "low", length: seconds, attack: 0.1, fall: 2, gain: 0.6 }),
  },
  undead: {
    pitches: [112],
    throat: { mouth: [520, 900, 2500], closing: [360, 760, 2300], rough: 0.95, breath: 0.62, drive: 1.2 },
    // Nine clicks are strewn over the whole cry, but only when it is idle or dying; the other
    // kinds have the bare throat.
    also(take, kind, seconds) {
      if (kind === "idle" || kind === "death")
        take.scatter(0, seconds, 9, (at, strength) => snap(take, at, take.between(700, 1500), 0.012, 0.4 * strength));
    },
  },
  ghost: {
    pitches: [392, 415],
    throat: {
      mouth: [480, 1000, 2700],
      closing: [340, 820, 2500],
      rough: 0.06,
      breath: 0.55,
      vibrato: { hz: 4.4, depth: 0.035 },
      drive: 0.4,
    },
    echo: 0.45,
  },
  insect: {
    pitches: [],
    throat: { mouth: [1800, 3200, 5200] },
    // With no pitches there is no cry, and the voice is a row of chirps. Each turn places one at
    // the time at, then moves on by a random gap, until 96 percent of the time is used. The gap is
    // above zero for each kind, which is what ends the loop.
    also(take, kind, seconds) {
      const { force, pitch } = KINDS[kind];
      // Drawn once per cry, so one creature keeps its height throughout, while the 0.85 to 1.2
      // below is drawn anew for each chirp.
      const lift = take.between(0.88, 1.12);
      let at = 0;
      for (let u = 0; u < 0.96; u = at / seconds) {
        // Loudness starts near half, is fullest at u = 0.38 and fades to nothing by 0.88. Math.min
        // holds the sine at or above zero; past 1 it would turn negative, and a negative number to
        // the power 0.7 is NaN.
        const bow = Math.sin(Math.PI * Math.min(1, u + 0.12)) ** 0.7;
        // Glides from the middle factor of the kind to its last. Halfway through aggro that is
        // 1.25 - 0.35 * 0.5 = 1.075, so 2687.5 Hz before the two random factors.
        const hz = 2500 * lift * (pitch[1] + (pitch[2] - pitch[1]) * u) * take.between(0.85, 1.2);
        take.struck({
          at,
          frequency: hz,
          partials: [1, 1.53, 2.4],
          length: 0.026,
          attack: 0.0006,
          gain: 0.55 * bow * force,
        });
        snap(take, at, hz * 1.6, 0.009, 0.45 * bow * force);
        // Greater force means quicker chirps: idle draws 26 to 44.4 a second, attack 26 to 65.2.
        at += 1 / take.between(26, 34 + 26 * force);
      }
      take.noise({
        from: 3600,
        to: 2700,
        q: 2,
        length: seconds,
        attack: 0.08,
        fall: 2,
        gain: 0.3 * force,
        tremble: 47,
      });
    },
  },
  reptile: {
    pitches: [74],
    throat: { mouth: [620, 1500, 3400], rough: 0.9, breath: 0.75, drive: 0.6 },
    also(take, kind, seconds) {
      const { attack, fall, force } = KINDS[kind];
      take.noise({ from: 4300, to: 6400, q: 0.8, length: seconds, attack: attack * 1.3, fall, gain: 1.1 });
      // Only this trembling layer follows force. In idle its gain drops to 0.24 while the hiss
      // above stays at 1.1, so a resting reptile mostly hisses.
      take.noise({ from: 2100, to: 3000, q: 1.5, length: seconds, attack, fall, gain: 0.6 * force, tremble: 29 });
    },
  },
  demon: {
    pitches: [76, 107.5],
    throat: { mouth: [440, 980, 2400], closing: [560, 820, 2100], rough: 0.6, breath: 0.24, drive: 2.6 },
    echo: 0.3,
    also: (take, _, seconds) =>
      take.tone({ from: 44, to: 36, length: seconds, attack: 0.08, fall: 2, gain: 0.5, drive: 1 }),
  },
  golem: {
    pitches: [48],
    throat: { mouth: [260, 620, 1500], rough: 1, breath: 0.5, drive: 2 },
    also(take, kind, seconds) {
      const { attack, fall, force } = KINDS[kind];
      take.noise({ from: 420, to: 240, q: 1.3, length: seconds, attack, fall, gain: 1.4, tremble: 22 });
      // The count grows with the length to keep the density even: 8 stones for hurt, 31 for death.
      gravel(take, 0, seconds * 0.9, Math.round(24 * seconds), 0.5 * force);
      // The body drops late in death, at 1.3 * 0.55 = 0.715 s. In the other kinds the thud comes
      // almost at once, and idle has none.
      if (kind !== "idle") thud(take, kind === "death" ? seconds * 0.55 : 0.02, 52, 0.32, 0.9);
    },
  },
  humanoid: {
    pitches: [138],
    throat: { mouth: [640, 1120, 2500], closing: [480, 940, 2400], rough: 0.3, breath: 0.2, drive: 1.2 },
  },
  dragon: {
    pitches: [61, 88],
    throat: { mouth: [400, 760, 1800], closing: [300, 620, 1600], rough: 0.75, breath: 0.36, drive: 3 },
    echo: 0.5,
    also(take, _, seconds) {
      take.noise({ from: 700, to: 320, q: 0.6, length: seconds, attack: 0.1, fall: 2, gain: 0.8, tremble: 25 });
      take.tone({ from: 42, to: 33, length: seconds, attack: 0.06, fall: 2, gain: 0.7, drive: 1 });
    },
  },
};

/**
 * Joins one family with one kind. Each further throat starts 0.012 s later and is shorter by as
 * much, so that all end together, and it loses 0.3 of gain. That allows four throats at most,
 * since a fifth would get 1 - 1.2 = -0.2.
 */
const voice = ({ pitches, throat, echo = 0, also }: Family, kind: Kind): Recipe => {
  const { seconds, attack, fall, pitch, force } = KINDS[kind];
  return {
    seconds: seconds + echo * 0.8,
    make(take) {
      for (const [i, hz] of pitches.entries())
        take.cry({
          ...throat,
          at: i * 0.012,
          length: seconds - i * 0.012,
          attack,
          fall,
          gain: 1 - i * 0.3,
          pitch: [hz * pitch[0], hz * pitch[1], hz * pitch[2]],
          drive: (throat.drive ?? 1) * force,
        });
      also?.(take, kind, seconds);
      // The room comes after the cries and the family's own layers are in. A family without echo
      // has 0 here and skips it.
      if (echo) take.room(echo, { seconds: 1.6, size: 1.1, dull: 3200 });
    },
  };
};

/** By "<family>/<kind>". */
export const VOICES: Recipes = Object.fromEntries(
  Object.entries(FAMILIES).flatMap(([name, family]) =>
    (Object.keys(KINDS) as Kind[]).map((kind) => [`${name}/${kind}`, voice(family, kind)]),
  ),
);
