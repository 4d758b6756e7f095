/**
 * Melodies as text: degrees of the makam, one step long unless `:` says how many. `'` lifts a tone by an octave, `,`
 * lowers it, `+` joins tones that sound together, `-` is silence. `~` begins with a touch of the tone above, `*`
 * trembles, `!` is struck hard. `|` stands between bars and is checked.
 */

export interface PhraseNote {
  at: number;
  length: number;
  degrees: readonly number[];
  mark: "~" | "*" | "!" | "";
}

export interface Phrase {
  notes: readonly PhraseNote[];
  length: number;
}

const NOTE = /^(-|\d[',]*(?:\+\d[',]*)*)(?::(\d+))?([~*!]?)$/;

export function readPhrase(text: string, bar: number): Phrase {
  const notes: PhraseNote[] = [];
  let at = 0;
  for (const word of text.trim().split(/\s+/)) {
    if (word === "|") {
      if (at % bar) throw new Error(`A bar of "${text}" ends at ${at}, not at a multiple of ${bar}.`);
      continue;
    }
    const [, tones, steps = "1", mark = ""] = NOTE.exec(word) ?? [];
    if (!tones) throw new Error(`"${word}" is no note.`);
    const length = Number(steps);
    if (tones !== "-")
      notes.push({ at, length, degrees: tones.split("+").map(degreeOf), mark: mark as PhraseNote["mark"] });
    at += length;
  }
  if (at % bar) throw new Error(`"${text}" has ${at} steps, no multiple of ${bar}.`);
  return { notes, length: at };
}

function degreeOf(tone: string): number {
  return Number(tone[0]) + 7 * (tone.split("'").length - tone.split(",").length);
}
