/**
 * Copies a built page and the asset files into the folder that a web server serves, also while somebody plays. Browsers
 * cache a file for a year, so they must never receive an old or a half-written file under a new address. Therefore each
 * file is copied after the files that it refers to, and renamed into place in one step.
 */

import { copyFileSync, mkdirSync, renameSync } from "node:fs";
import { dirname, join } from "node:path";
import { assetFolder, filesIn } from "../asset-folder";

/** Browsers and the app learn from these that there is a new build, so they are copied last. */
const LAST = ["index.html", "app-manifest.json", "app-build.json"];

/** `page`: folder of the built page. `site`: the web server's folder. Old files stay, because open pages still request them. */
export function putInPlace(page: string, site: string): void {
  const assets = assetFolder();
  const others = filesIn(page).filter((file) => !LAST.includes(file));
  for (const [from, files] of [
    [assets, filesIn(assets)],
    [page, others],
    [page, LAST],
  ] as const)
    for (const file of files) {
      const target = join(site, file);
      const incoming = join(site, `.incoming-${process.pid}`); // in the same file system, or renaming would not be atomic
      mkdirSync(dirname(target), { recursive: true });
      copyFileSync(join(from, file), incoming);
      renameSync(incoming, target);
    }
}
