/**
 * Makes the files that the game loads: `npm run assets` what has changed, `npm run assets horse icons` what has one of
 * these words in its name, changed or not. `ASSET_PROCESSES` limits how many processes work at it.
 */

import { existsSync } from "node:fs";
import { join } from "node:path";
import { assetFolder, hasFiles } from "../asset-folder";
import { ALL_JOBS } from "./workshop/all-jobs";
import { Fingerprints } from "./workshop/fingerprint";
import { Progress } from "./workshop/progress";
import { STAMPS, Stamps } from "./workshop/stamps";
import { runJobs } from "./workshop/worker-pool";

const FOLDER = assetFolder();

// Somebody may have put other files into a copy of the project's own.
if (hasFiles(FOLDER) && (process.env.ASSETS_DIR || !existsSync(join(FOLDER, STAMPS)))) {
  console.error(`Files in ${FOLDER} may come from elsewhere, and would be lost. Let ASSETS_DIR name an empty folder.`);
  process.exit(1);
}

const words = process.argv.slice(3);
const stamps = new Stamps(FOLDER);
const prints = new Fingerprints("dev/assets").ofAll(ALL_JOBS);
if (prints.size < ALL_JOBS.length) throw new Error("Two jobs have the same name.");
const wanted = [...prints.keys()].filter((name) =>
  words.length ? words.some((word) => name.includes(word)) : !stamps.isFresh(name, prints.get(name)!),
);

const replaced = stamps.replaced((name) => prints.has(name) && !wanted.includes(name));
if (replaced.length > 0) {
  console.error(
    `These files come from elsewhere, and would be lost. Move them to a folder for ASSETS_DIR, or delete them:`,
  );
  for (const file of replaced) console.error(`  ${file}`);
  process.exit(1);
}

const progress = new Progress(wanted.length);
const failed: string[] = [];
const late = new Set(ALL_JOBS.filter((job) => job.after).map((job) => job.name));
for (const round of [wanted.filter((name) => !late.has(name)), wanted.filter((name) => late.has(name))])
  await runJobs(round, FOLDER, (answer) => {
    if ("error" in answer) failed.push(`${answer.job}: ${answer.error}`);
    else stamps.set(answer.job, prints.get(answer.job)!, answer.files);
    progress.step(answer.job);
  });
progress.end();
stamps.keepOnly(new Set(prints.keys()));

for (const failure of failed) console.error(failure);
console.log(`${wanted.length - failed.length} of ${prints.size} jobs done, the others were up to date.`);
process.exitCode = failed.length ? 1 : 0;
