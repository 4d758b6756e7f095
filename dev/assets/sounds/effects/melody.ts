import { Loop } from "../dsp/loop";
import type { Take } from "../dsp/take";
import { INSTRUMENTS, type InstrumentName, throughBody } from "../music/instruments";
import type { Makam } from "../music/makams";
import { playPhrase } from "../music/perform";
import { readPhrase } from "../music/phrase";

/** A musician joins in for a few notes. */
export function melody(
  take: Take,
  by: InstrumentName,
  text: string,
  { makam, tonic, step, at = 0, gain = 0.6 }: { makam: Makam; tonic: number; step: number; at?: number; gain?: number },
): void {
  const phrase = readPhrase(text, 1);
  const loop = new Loop(take.samples.length / take.rate + 4, take.rate); // too long for any tone to wrap round
  playPhrase(loop, take.random, INSTRUMENTS[by], phrase, {
    makam,
    tonic,
    bar: 99,
    timeOf: (steps) => 0.02 + steps * step,
  });
  throughBody(loop.samples, take.rate, INSTRUMENTS[by]);
  take.add(loop.samples, at, gain);
}
