/** Where the asset files lie: the project's own, or those of the folder that `ASSETS_DIR` names. */

import { readdirSync, statSync } from "node:fs";
import { join, resolve } from "node:path";

export function assetFolder(): string {
  return resolve(process.env.ASSETS_DIR || "assets");
}

/** Ends the program if the folder has no models: the game would start all the same, and show capsules and grey houses. */
export function filledAssetFolder(): string {
  const folder = assetFolder();
  const models = join(folder, "assets");
  if (hasFiles(models) && !hasFiles(join(models, "assets"))) return folder; // else `ASSETS_DIR` names the folder above this one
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

/** Paths relative to the folder, with "/". Follows links, because large files are often kept elsewhere. */
export function filesIn(folder: string, below = ""): string[] {
  return readdirSync(join(folder, below))
    .sort()
    .flatMap((name) => {
      const path = below + name;
      const entry = statSync(join(folder, path), { throwIfNoEntry: false }); // a link may lead nowhere
      if (entry?.isDirectory()) return filesIn(folder, `${path}/`);
      return entry ? [path] : [];
    });
}
