/** Where the asset files lie: the project's own, or those of the folder that `ASSETS_DIR` names. */

import { readdirSync } from "node:fs";
import { join, resolve } from "node:path";

export function assetFolder(): string {
  return resolve(process.env.ASSETS_DIR || "assets");
}

/** Ends the program when none are there: the game would run all the same, with capsules among grey houses. */
export function filledAssetFolder(): string {
  const folder = assetFolder();
  if (hasFiles(join(folder, "assets"))) return folder;
  console.error(
    `There are no asset files in ${folder}. ASSETS_DIR has to name a folder that is laid out like assets/.`,
  );
  process.exit(1);
}

export function hasFiles(folder: string): boolean {
  try {
    return readdirSync(folder).length > 0;
  } catch {
    return false;
  }
}
