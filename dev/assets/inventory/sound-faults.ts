/** Whether browsers play a sound, whatever its name says, and to its end. */

/** How files of each kind begin. */
const KINDS = [/^OggS/, /^RIFF.{4}WAVE/s, /^ID3/, /^\xff[\xe2-\xff]/, /^fLaC/, /^.{4}ftyp/s];

export function soundFaults(file: Buffer): string[] {
  const start = file.toString("latin1", 0, 12);
  if (!KINDS.some((kind) => kind.test(start))) return ["is no sound that browsers play"];
  return start.startsWith("OggS") && !isWhole(file) ? ["is cut off"] : [];
}

/** An Ogg file is a row of pages, each of which says how long it is. */
function isWhole(file: Buffer): boolean {
  let end = 0;
  while (file.toString("latin1", end, end + 4) === "OggS") {
    const lengths = file.subarray(end + 27, end + 27 + (file[end + 26] ?? 0));
    end += 27 + lengths.length + lengths.reduce((sum, length) => sum + length, 0);
  }
  return end === file.length;
}
