/** Browsers pause for some hundredths of a second where a loop starts over: it has to be quiet there, and to fade. */
import { expect, test } from "vitest";
import { AMBIENCE_CONFIG, MUSIC_CONFIG } from "#audio/music-tracks";
import { playGame } from "./support/game";

const game = playGame();

test("nobody hears where music and ambience start over", async () => {
  const page = await game.open("small");
  const loud: string[] = [];
  for (const file of [...Object.values(MUSIC_CONFIG.files), ...Object.values(AMBIENCE_CONFIG.files)]) {
    const { near, at } = await page.evaluate(loudnessAtSeam, file);
    if (near > 0.4 || at > 0.05) loud.push(`${file}: ${near.toFixed(2)}, then ${at.toFixed(2)}`);
  }
  expect(loud).toEqual([]);
});

/**
 * Runs in the page. Loudness of the 30 ms (`near`) and 5 ms (`at`) on both sides of the seam, 1 being the whole file's.
 */
async function loudnessAtSeam(file: string): Promise<{ near: number; at: number }> {
  const bytes = await (await fetch(file)).arrayBuffer();
  const sound = await new OfflineAudioContext(1, 1, 44_100).decodeAudioData(bytes);
  const loudness = (seconds: number) => {
    const count = Math.round(seconds * sound.sampleRate);
    let sum = 0;
    for (let c = 0; c < sound.numberOfChannels; c++) {
      const samples = sound.getChannelData(c);
      for (let i = 0; i < count; i++) sum += samples[i]! ** 2 + samples[samples.length - 1 - i]! ** 2;
    }
    return Math.sqrt(sum / count);
  };
  const usual = loudness(sound.duration / 2);
  return { near: loudness(0.03) / usual, at: loudness(0.005) / usual };
}
