/** Reads in the head of a sound file what the game's players would stumble over. */

export interface SoundNeeds {
  channels: 1 | 2;
  /** Seconds, from and to. */
  lasts: readonly [number, number];
}

interface SoundHead {
  channels: number;
  rate: number;
  samples: number;
}

export function soundFaults(file: Buffer, { channels, lasts: [shortest, longest] }: SoundNeeds): string[] {
  const head = file.toString("latin1", 0, 4) === "RIFF" ? wavHead(file) : vorbisHead(file);
  if (!head) return ["is no sound that browsers play"];
  const seconds = head.samples / head.rate;
  return [
    ...(head.channels === channels ? [] : [`has ${head.channels} channels`]),
    ...(seconds >= shortest && seconds <= longest ? [] : [`lasts ${seconds.toFixed(2)} s`]),
  ];
}

function wavHead(file: Buffer): SoundHead {
  const channels = file.readUInt16LE(22);
  return { channels, rate: file.readUInt32LE(24), samples: file.readUInt32LE(40) / (2 * channels) };
}

/** The first page tells how it was recorded, the last one how many samples there are. */
function vorbisHead(file: Buffer): SoundHead | null {
  const last = file.lastIndexOf("OggS");
  if (last <= 0 || file.toString("latin1", 29, 35) !== "vorbis") return null;
  return { channels: file[39]!, rate: file.readUInt32LE(40), samples: Number(file.readBigInt64LE(last + 6)) };
}
