/** Brings every file to the loudness of its kind, so that the game's own gains mean the same everywhere. */

import { Filter } from "./filter";

/** The highest sample there may be: the encoder adds a little. */
const CEILING = 0.86;
/** Above this, samples are compressed instead of clipped. */
const KNEE = 0.5;

/** The loudest moment as an ear weighs it: rumble counts for little, what is around 3 kHz for more. */
export function loudestMoment(samples: readonly Float32Array[], rate: number, windowSeconds: number): number {
  const length = samples[0]!.length;
  const window = Math.max(1, Math.min(length, Math.round(windowSeconds * rate)));
  const power = new Float64Array(length);
  for (const channel of samples) {
    const rumble = new Filter(rate, 70);
    const presence = new Filter(rate, 1500);
    for (let i = 0; i < length; i++) {
      const heard = rumble.run(channel[i]!).high;
      power[i]! += (heard + 0.6 * presence.run(heard).high) ** 2 / samples.length;
    }
  }
  let sum = 0;
  let loudest = 0;
  for (let i = 0; i < length; i++) {
    sum += power[i]! - (i >= window ? power[i - window]! : 0);
    loudest = Math.max(loudest, sum);
  }
  return Math.sqrt(loudest / window);
}

/** In place. Sharp sounds stay below the wanted loudness rather than lose their edge. */
export function setLoudness(
  samples: readonly Float32Array[],
  rate: number,
  { loudness, windowSeconds, mostPressed = 1.5 }: { loudness: number; windowSeconds: number; mostPressed?: number },
): void {
  let peak = 0;
  for (const channel of samples) for (const sample of channel) peak = Math.max(peak, Math.abs(sample));
  if (!(peak > 0)) throw new Error("The sound is silent or broken.");
  const gain = Math.min(loudness / loudestMoment(samples, rate, windowSeconds), mostPressed / peak);
  for (const channel of samples) for (let i = 0; i < channel.length; i++) channel[i] = pressed(channel[i]! * gain);
}

function pressed(sample: number): number {
  const size = Math.abs(sample);
  if (size <= KNEE) return sample;
  return Math.sign(sample) * (KNEE + (CEILING - KNEE) * Math.tanh((size - KNEE) / (CEILING - KNEE)));
}
