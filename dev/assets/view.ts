/** `npm run assets:view`: opens the made files on a page of their own. `PORT` chooses the port. */

import { filledAssetFolder } from "../asset-folder";
import { openPages } from "./stage/pages";

const { address } = await openPages(filledAssetFolder(), Number(process.env.PORT) || 0);
console.log(`Look at ${address}`);
