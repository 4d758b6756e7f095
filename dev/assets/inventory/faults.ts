/** Compares a folder of made files with what the game wants. */

import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { RGBE_ReadHeader } from "@babylonjs/core/Misc/HighDynamicRange/hdr";
import { modelFaults, validityFaults } from "./model-faults";
import { readPicture } from "./read-picture";
import { soundFaults } from "./sound-faults";
import { WANTED, type Wanted } from "./wanted";

export async function* faultsIn(folder: string): AsyncGenerator<string> {
  for (const wanted of WANTED) {
    const faults = await faultsOf(folder, wanted).catch(unreadable);
    if (faults.length > 0) yield `${wanted.path}: ${faults.join("; ")}`;
  }
}

async function faultsOf(folder: string, { path, model, picture, sound }: Wanted): Promise<string[]> {
  const file = join(folder, path);
  if (!existsSync(file)) return ["is missing"];
  if (model) {
    const start = readFileSync(file).toString("latin1", 0, 4);
    const ending = start === "glTF" ? "glb" : start.startsWith("{") && "gltf";
    if (ending && !path.endsWith(ending)) return [`is a .${ending} file, but the game goes by the name`];
    const invalid = await validityFaults(file);
    return invalid.length ? invalid : modelFaults(file, model);
  }
  if (sound) return soundFaults(readFileSync(file));
  if (path.endsWith(".hdr")) {
    RGBE_ReadHeader(readFileSync(file)); // as the game reads it
    return [];
  }
  const { width, height } = await readPicture(file);
  const isAlike = !picture || Math.abs((width * picture.height) / (height * picture.width) - 1) < 0.01;
  return isAlike ? [] : [`is ${width} by ${height}, which is another shape than ${picture.width} by ${picture.height}`];
}

/** Some readers throw a text instead of an error. */
function unreadable(failure: unknown): string[] {
  return [`cannot be read: ${failure instanceof Error ? failure.message : failure}`];
}
