/** Turns samples into the files that browsers play. */

import { createOggEncoder } from "wasm-media-encoders";

/** `quality`: 0 small to 10 large. */
export async function oggFile(channels: readonly Float32Array[], rate: number, quality: number): Promise<Uint8Array> {
  const encoder = await createOggEncoder();
  encoder.configure({ sampleRate: rate, channels: channels.length as 1 | 2, vbrQuality: quality });
  const pages: Uint8Array[] = [];
  const length = channels[0]!.length;
  for (let from = 0; from < length; from += rate) {
    const part = channels.map((channel) => channel.subarray(from, from + rate));
    pages.push(encoder.encode(part as [Float32Array, Float32Array]).slice()); // the encoder uses its memory again
  }
  pages.push(encoder.finalize().slice());
  return Buffer.concat(pages);
}

/** One channel with 16 bits a sample. */
export function wavFile(samples: Float32Array, rate: number): Uint8Array {
  const file = Buffer.alloc(44 + samples.length * 2);
  file.write("RIFF", 0);
  file.writeUInt32LE(file.length - 8, 4);
  file.write("WAVEfmt ", 8);
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20);
  file.writeUInt16LE(1, 22);
  file.writeUInt32LE(rate, 24);
  file.writeUInt32LE(rate * 2, 28);
  file.writeUInt16LE(2, 32);
  file.writeUInt16LE(16, 34);
  file.write("data", 36);
  file.writeUInt32LE(samples.length * 2, 40);
  for (const [i, sample] of samples.entries()) file.writeInt16LE(Math.round(sample * 32767), 44 + i * 2);
  return file;
}
