/**
 * Puts a built page and the asset files into the folder that a web server hands out, also while somebody plays. Browsers
 * keep a file for a year, so nobody may get an old one under its new address, or half of one: a file comes after those that
 * it names, and takes its place at once.
 */

import { copyFileSync, mkdirSync, renameSync } from "node:fs";
import { dirname, join } from "node:path";
import { assetFolder, filesIn } from "../asset-folder";

/** They tell browsers and the app of the new build. */
const LAST = ["index.html", "app-manifest.json", "app-build.json"];

/** `page`: folder of the built page. `site`: the web server's. What older pages still ask for stays there. */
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
      const incoming = join(site, `.incoming-${process.pid}`); // on the same disk
      mkdirSync(dirname(target), { recursive: true });
      copyFileSync(join(from, file), incoming);
      renameSync(incoming, target);
    }
}
