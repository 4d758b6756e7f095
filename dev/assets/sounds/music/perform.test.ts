import { expect, test } from "vitest";
import { mulberry32 } from "#shared/random/rng";
import { INSTRUMENTS, type InstrumentName } from "./instruments";
import { type Piece, perform } from "./perform";
import { readPhrase } from "./phrase";

const RATE = 22_050;

/** Strength of a frequency in half a second, after the string or the breath has settled. */
function strengthAt(samples: Float32Array, frequency: number): number {
  let [cosine, sine] = [0, 0];
  const [from, length] = [0.15 * RATE, 0.5 * RATE];
  for (let i = 0; i < length; i++) {
    const sample = samples[Math.round(from) + i]! * (1 - Math.cos((2 * Math.PI * i) / length));
    cosine += sample * Math.cos((2 * Math.PI * frequency * i) / RATE);
    sine += sample * Math.sin((2 * Math.PI * frequency * i) / RATE);
  }
  return Math.hypot(cosine, sine);
}

test.each<[InstrumentName, number]>([
  ["saz", 146.8],
  ["saz", 880],
  ["oud", 98],
  ["kanun", 1174],
  ["ney", 440],
  ["horn", 110],
])("%s is in tune at %i Hz", (name, frequency) => {
  const note = { frequency, seconds: 1, strength: 0.9 };
  const sound = INSTRUMENTS[name].sound(RATE, note, mulberry32(3));
  const cents = Array.from({ length: 41 }, (_, i) => (i - 20) * 5);
  const strengths = cents.map((cent) => strengthAt(sound, frequency * 2 ** (cent / 1200)));
  expect(Math.abs(cents[strengths.indexOf(Math.max(...strengths))]!)).toBeLessThanOrEqual(15);
});

const piece: Piece = {
  makam: "hicaz",
  tonic: 220,
  step: 0.25,
  bar: 4,
  section: 1,
  room: { seconds: 1, size: 1, dull: 3000 },
  phrases: { last: "-:3 1", low: "D--T" },
  parts: [{ by: "kanun", plays: "- last", gain: 1 }],
};

test("what ends a piece is still heard at its beginning", () => {
  const { left } = perform(piece, 1, RATE);
  expect(left.length).toBe(2 * RATE);
  const power = (from: number, to: number) =>
    Math.hypot(...left.subarray(from * RATE, to * RATE)) / Math.sqrt((to - from) * RATE);
  expect(power(0, 0.25)).toBeGreaterThan(5 * power(1.25, 1.5));
  expect(Math.abs(left[0]! - left.at(-1)!)).toBeLessThan(power(0, 0.25));
});

test("wrong scores are refused", () => {
  expect(() => readPhrase("1:2 2 3 4 | 1:4", 4)).toThrow("ends at 5");
  expect(() => readPhrase("1 x", 2)).toThrow('"x" is no note');
  expect(() => perform({ ...piece, parts: [...piece.parts, { by: "def", plays: "low", gain: 1 }] }, 1, RATE)).toThrow(
    "def plays 1 sections instead of 2",
  );
});
