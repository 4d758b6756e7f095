/** `npm run assets:check`: are all files there, valid, with everything inside that the game asks for, and nothing else? */

import { filledAssetFolder } from "../asset-folder";
import { faultsIn } from "./inventory/faults";
import { oldLowIn } from "./inventory/old-low";
import { sizeTable } from "./inventory/sizes";
import { surplusIn } from "./inventory/surplus";
import { WANTED } from "./inventory/wanted";

const folder = filledAssetFolder();
let faults = 0;
for (const check of [faultsIn, surplusIn, oldLowIn])
  for await (const fault of check(folder)) {
    faults++;
    console.error(fault);
  }
console.log(sizeTable(folder));
console.log(`${WANTED.length} wanted files, ${faults} faults.`);
process.exitCode = faults ? 1 : 0;
