/** Compares a folder of made files with what the game wants. */

import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import sharp from "sharp";
import { filesIn } from "../../asset-folder";
import { modelFaults, validityFaults } from "./model-faults";
import { soundFaults } from "./sound-faults";
import { WANTED, type Wanted } from "./wanted";

export async function* faultsIn(folder: string): AsyncGenerator<string> {
  for (const wanted of WANTED) {
    for (const fault of await faultsOf(folder, wanted).catch(unreadable)) yield `${wanted.path}: ${fault}`;
  }
}

async function faultsOf(folder: string, { path, model, picture, sound }: Wanted): Promise<string[]> {
  const file = join(folder, path);
  if (!existsSync(file)) return ["is missing"];
  if (model) {
    const invalid = await validityFaults(file);
    return invalid.length ? invalid : modelFaults(file, model);
  }
  if (sound) return soundFaults(readFileSync(file), sound);
  if (path.endsWith(".hdr"))
    return readFileSync(file).subarray(0, 10).toString() === "#?RADIANCE" ? [] : ["is no sky light"];
  const { width, height } = await sharp(file).metadata();
  const fits = !picture || (picture.width === width && picture.height === height);
  return fits ? [] : [`is ${width} by ${height} instead of ${picture.width} by ${picture.height}`];
}

/** Models that nobody wants must be valid files as well. */
export async function* invalidIn(folder: string): AsyncGenerator<string> {
  const wanted = new Set(WANTED.map(({ path }) => path));
  for (const path of filesIn(folder).filter((one) => /\.gl(b|tf)$/.test(one) && !wanted.has(one)))
    for (const fault of await validityFaults(join(folder, path)).catch(unreadable)) yield `${path}: ${fault}`;
}

/** The validator fails with a text. */
function unreadable(failure: unknown): string[] {
  return [`cannot be read: ${failure instanceof Error ? failure.message : failure}`];
}
