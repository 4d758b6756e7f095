import type { Stereo } from "./loop";
import { setLoudness } from "./loudness";
import { oggFile } from "./sound-file";

/** Music and ambience are as loud as their loudest three seconds. */
export function loopFile(
  { left, right }: Stereo,
  rate: number,
  loudness: number,
  quality: number,
): Promise<Uint8Array> {
  const channels = [left, right];
  for (const channel of channels) {
    const offset = channel.reduce((sum, sample) => sum + sample, 0) / channel.length;
    for (let i = 0; i < channel.length; i++) channel[i]! -= offset;
  }
  setLoudness(channels, rate, { loudness, windowSeconds: 3, mostPressed: 1.2 });
  return oggFile(channels, rate, quality);
}
