/** `npm run assets:odd`: writes asset files as they could come from elsewhere, to play with. */

import { rmSync } from "node:fs";
import { makeOddFiles } from "./odd-files";

const folder = "out/odd-assets";
rmSync(folder, { recursive: true, force: true });
await makeOddFiles("assets", folder);
console.log(`Play with them: ASSETS_DIR=${folder} npm start`);
process.exit();
