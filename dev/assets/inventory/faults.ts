/** Compares a folder of made files with what the game wants. */

import { existsSync, readFileSync } from "node:fs";
import { readdir } from "node:fs/promises";
import { join } from "node:path";
import sharp from "sharp";
import { modelFaults, validityFaults } from "./model-faults";
import { soundFaults } from "./sound-faults";
import { WANTED, type Wanted } from "./wanted";

export async function* faultsIn(folder: string): AsyncGenerator<string> {
  for (const wanted of WANTED) for (const fault of await faultsOf(folder, wanted)) yield `${wanted.path}: ${fault}`;
}

async function faultsOf(folder: string, { path, model, picture, sound }: Wanted): Promise<string[]> {
  const file = join(folder, path);
  if (!existsSync(file)) return ["is missing"];
  if (model) return modelFaults(readFileSync(file), model);
  if (sound) return soundFaults(readFileSync(file), sound);
  if (path.endsWith(".hdr"))
    return readFileSync(file).subarray(0, 10).toString() === "#?RADIANCE" ? [] : ["is no sky light"];
  const { width, height } = await sharp(file).metadata();
  const fits = !picture || (picture.width === width && picture.height === height);
  return fits ? [] : [`is ${width} by ${height} instead of ${picture.width} by ${picture.height}`];
}

/** All models there are, wanted or not, must be valid files. */
export async function* invalidIn(folder: string): AsyncGenerator<string> {
  const names = await readdir(folder, { recursive: true });
  for (const name of names.filter((one) => /\.gl(b|tf)$/.test(one)))
    for (const fault of await validityFaults(readFileSync(join(folder, name)))) yield `${name}: ${fault}`;
}
