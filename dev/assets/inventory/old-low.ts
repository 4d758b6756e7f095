/** Finds low-quality files that still show an old model, because somebody has replaced only the main file. */

import { existsSync } from "node:fs";
import { join } from "node:path";
import { lowPath } from "../kit/file/paths";
import { Stamps } from "../workshop/stamps";

export function* oldLowIn(folder: string): Generator<string> {
  const replaced = new Set(new Stamps(folder).replaced(() => false));
  for (const path of replaced) {
    const low = lowPath(path);
    if (!replaced.has(low) && existsSync(join(folder, low)))
      yield `${low}: low quality still shows the one that ${path} has replaced`;
  }
}
