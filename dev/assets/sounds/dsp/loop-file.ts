import type { Stereo } from "./loop";
import { setLoudness } from "./loudness";
import { oggFile } from "./sound-file";

export interface LoopFormat {
  rate: number;
  loudness: number;
  /** 0 small to 10 large. */
  quality: number;
  /** How long the sound is faded out and in again where the loop starts over. */
  lullSeconds: number;
}

/** Music and ambience are as loud as their loudest three seconds. */
export function loopFile({ left, right }: Stereo, format: LoopFormat): Promise<Uint8Array> {
  const { rate, loudness, quality, lullSeconds } = format;
  const channels = [left, right];
  for (const channel of channels) {
    const offset = channel.reduce((sum, sample) => sum + sample, 0) / channel.length;
    for (let i = 0; i < channel.length; i++) channel[i]! -= offset;
  }
  setLoudness(channels, rate, { loudness, windowSeconds: 3, mostPressed: 1.2 });
  return oggFile(startInLull(channels, Math.round(lullSeconds * rate)), rate, quality);
}

/**
 * Browsers pause for some hundredths of a second where a loop starts over. So the file begins where the sound is
 * quietest, and is faded at both ends.
 */
export function startInLull(channels: readonly Float32Array[], lull: number): Float32Array[] {
  const { length } = channels[0]!;
  const start = quietest(channels, lull) + (lull >> 1);
  return channels.map((channel) => {
    const turned = new Float32Array(length);
    turned.set(channel.subarray(start % length));
    turned.set(channel.subarray(0, start % length), length - (start % length));
    for (let i = 0; i < lull / 2; i++) {
      const level = Math.sin((i / lull) * Math.PI) ** 2;
      turned[i]! *= level;
      turned[length - 1 - i]! *= level;
    }
    return turned;
  });
}

/** Where the quietest piece of that length begins. It may reach over the end. */
function quietest(channels: readonly Float32Array[], span: number): number {
  const { length } = channels[0]!;
  const power = (i: number) => channels.reduce((sum, channel) => sum + channel[i % length]! ** 2, 0);
  let sum = 0;
  for (let i = 0; i < span; i++) sum += power(i);
  let least = sum;
  let found = 0;
  for (let i = 1; i < length; i++) {
    sum += power(i + span - 1) - power(i - 1);
    if (sum < least) [least, found] = [sum, i];
  }
  return found;
}
