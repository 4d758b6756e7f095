/** Musicians read a piece and play it, never twice alike and never quite on the beat. */

import { mulberry32, type Rng } from "#shared/random/rng";
import { Loop, mixInto, type Stereo } from "../dsp/loop";
import { loudestMoment } from "../dsp/loudness";
import { echoOf } from "../dsp/reverb";
import { Take } from "../dsp/take";
import { DRUMS, type DrumName } from "./drums";
import { INSTRUMENTS, type Instrument, type InstrumentName, throughBody } from "./instruments";
import { type Makam, pitchOf } from "./makams";
import { type Phrase, type PhraseNote, readPhrase } from "./phrase";

export interface Part {
  by: InstrumentName | DrumName;
  /** A phrase for each section; "-" rests. */
  plays: string;
  /** How loud it is among the others: 1 for who leads. */
  gain: number;
  /** -1 left to 1 right. */
  pan?: number;
  /** How far away: 0 beside us, 1 at the other end of the room. */
  far?: number;
  /** Octaves above the written notes. */
  octave?: number;
}

export interface Piece {
  makam: Makam;
  /** Hz of degree 1. */
  tonic: number;
  /** Seconds. */
  step: number;
  /** Steps. */
  bar: number;
  /** Bars. A shorter phrase is repeated until the section is full. */
  section: number;
  /** 0 for a dance to 0.2 for one who sings to himself: sections begin and end slower. */
  breathes?: number;
  room: { seconds: number; size: number; dull: number };
  /** Melodies as `readPhrase` takes them; strokes with a letter a step: d and t are softer, r is a short roll. */
  phrases: Readonly<Record<string, string>>;
  parts: readonly Part[];
}

/** Seconds by which hands miss the beat. */
const LOOSE = 0.006;
const GRACE = 0.075;
const TREMBLE = 0.088;
/** Seconds from string to string of a chord. */
const STRUM = 0.016;
/** Instruments that add ornaments when a melody is repeated. */
const SOLOISTS: ReadonlySet<string> = new Set<InstrumentName>(["saz", "kanun", "ney", "zurna", "kemence"]);
const STROKES: Readonly<Record<string, readonly [stroke: "D" | "T" | "k", strength: number]>> = {
  D: ["D", 1],
  d: ["D", 0.55],
  T: ["T", 0.9],
  t: ["T", 0.5],
  k: ["k", 0.6],
  r: ["k", 0.75],
};

export function perform(piece: Piece, seed: number, rate: number): Stereo {
  const { bar, step, parts, room } = piece;
  const sections = parts[0]!.plays.split(" ").length;
  const sectionSteps = piece.section * bar;
  const seconds = sections * sectionSteps * step;
  const whole = new Loop(seconds, rate).samples;
  const mix: Stereo = { left: whole, right: whole.slice() };
  const echoing = whole.slice();
  const timeOf = (section: number, at: number) => {
    const u = at / sectionSteps;
    return (section + u - ((piece.breathes ?? 0) * Math.sin(2 * Math.PI * u)) / (2 * Math.PI)) * sectionSteps * step;
  };

  for (const [number, part] of parts.entries()) {
    const random = mulberry32(seed * 977 + number);
    const loop = new Loop(seconds, rate);
    const plays = part.plays.split(" ");
    if (plays.length !== sections) throw new Error(`${part.by} plays ${plays.length} sections instead of ${sections}.`);
    const play = isDrum(part.by)
      ? drummer(part.by, loop, random)
      : musician(piece, part.by, part.octave ?? 0, loop, random);
    for (const [section, name] of plays.entries()) {
      if (name === "-") continue;
      const phrase = piece.phrases[name];
      if (phrase === undefined) throw new Error(`There is no phrase ${name}.`);
      play(phrase, sectionSteps, (at) => timeOf(section, at));
    }
    if (!isDrum(part.by)) throughBody(loop.samples, rate, INSTRUMENTS[part.by], true);
    const { pan = 0, far = 0.3 } = part;
    const gain = part.gain / loudestMoment([loop.samples], rate, 1);
    mixInto(mix, loop.samples, gain * (1 - 0.5 * far), pan);
    for (let i = 0; i < echoing.length; i++) echoing[i]! += loop.samples[i]! * gain * (0.12 + 0.55 * far);
  }
  const [left, right] = echoOf(echoing, rate, { ...room, loop: true });
  for (let i = 0; i < left.length; i++) {
    mix.left[i]! += left[i]!;
    mix.right[i]! += right[i]!;
  }
  return mix;
}

const isDrum = (name: string): name is DrumName => name in DRUMS;

/** Fills `steps` with a phrase. */
type Play = (phrase: string, steps: number, timeOf: (at: number) => number) => void;

function musician({ makam, tonic, bar }: Piece, name: InstrumentName, octave: number, loop: Loop, random: Rng): Play {
  const played = new Set<string>();
  return (text, steps, timeOf) => {
    const phrase = readPhrase(text, bar);
    const notes =
      SOLOISTS.has(name) && played.has(text) ? phrase.notes.map((note) => adorned(note, random)) : phrase.notes;
    played.add(text);
    if (steps % phrase.length) throw new Error(`"${text}" does not fill ${steps} steps.`);
    for (let from = 0; from < steps; from += phrase.length)
      playPhrase(
        loop,
        random,
        INSTRUMENTS[name],
        { ...phrase, notes },
        {
          makam,
          tonic: tonic * 2 ** octave,
          bar,
          timeOf: (at) => timeOf(from + at),
        },
      );
  };
}

function adorned(note: PhraseNote, random: Rng): PhraseNote {
  if (note.mark || note.length < 2 || note.degrees[0]! < 2 || random() < 0.6) return note;
  return { ...note, mark: note.length > 3 && random() < 0.5 ? "*" : "~" };
}

export function playPhrase(
  loop: Loop,
  random: Rng,
  instrument: Instrument,
  { notes, length }: Phrase,
  { makam, tonic, bar, timeOf }: { makam: Makam; tonic: number; bar: number; timeOf: (at: number) => number },
): void {
  const sound = (degree: number, at: number, seconds: number, strength: number) =>
    loop.add(
      instrument.sound(loop.rate, { frequency: pitchOf(makam, tonic, degree), seconds, strength }, random),
      at,
      1,
    );
  for (const note of notes) {
    const { at, degrees, mark } = note;
    const ends = timeOf(at + note.length);
    let begins = timeOf(at) + loose(random);
    const arc = 0.84 + 0.16 * Math.sin((Math.PI * (at + note.length / 2)) / length);
    const strength = arc * accent(note, bar) * (0.93 + 0.14 * random());
    const takesBreath = instrument.held && note.length * 2 > bar;
    if (mark === "~") {
      sound(Math.max(...degrees) + 1, begins, GRACE * (instrument.held ? 0.8 : 0.5), strength * 0.7);
      begins += GRACE;
    }
    if (mark === "*" && !instrument.held) {
      const strokes = Math.max(2, Math.round((ends - begins) / TREMBLE));
      for (let i = 0; i < strokes; i++) {
        const swell = 0.5 + 0.35 * Math.sin((Math.PI * (i + 0.5)) / strokes) + (i % 2 ? 0 : 0.08);
        for (const degree of degrees)
          sound(degree, begins + (i * (ends - begins)) / strokes + loose(random) / 2, TREMBLE, strength * swell);
      }
      continue;
    }
    for (const [i, degree] of degrees.entries())
      sound(degree, begins + (instrument.held ? 0 : i * STRUM), (ends - begins) * (takesBreath ? 0.86 : 1), strength);
  }
}

function drummer(name: DrumName, loop: Loop, random: Rng): Play {
  const drum = DRUMS[name];
  const takes = (["D", "T", "k"] as const).map((stroke) => {
    const [seconds, make] = drum[stroke];
    const strokes = Array.from({ length: 4 }, () => {
      const take = new Take(seconds, Math.floor(random() * 2 ** 31), loop.rate, 0.02);
      make(take);
      return take.samples;
    });
    return [stroke, strokes] as const;
  });
  const sounds = new Map(takes);
  let last = 0;
  const strike = (letter: string, at: number, share: number) => {
    const known = STROKES[letter];
    if (!known) throw new Error(`"${letter}" is no stroke.`);
    const [stroke, strength] = known;
    last = (last + 1 + Math.floor(random() * 3)) % 4;
    loop.add(sounds.get(stroke)![last]!, at + loose(random), share * strength * (0.88 + 0.2 * random()));
  };
  return (text, steps, timeOf) => {
    const letters = text.replace(/[\s|]/g, "");
    if (steps % letters.length) throw new Error(`"${text}" does not fill ${steps} steps.`);
    for (let at = 0; at < steps; at++) {
      const letter = letters[at % letters.length]!;
      if (letter === "-") continue;
      strike(letter, timeOf(at), 1);
      if (letter === "r") strike(letter, timeOf(at + 0.5), 0.75);
    }
  };
}

/** The sum of three random numbers is spread as a hand misses the beat. */
const loose = (random: Rng) => (random() + random() + random() - 1.5) * LOOSE;

function accent({ at, mark }: PhraseNote, bar: number): number {
  if (mark === "!") return 1.1;
  return at % bar === 0 ? 1 : 0.82;
}
