/** `npm run assets:view`: opens the made files on a page of their own. `PORT` chooses the port. */

import { openPages } from "./stage/pages";

const { address } = await openPages(process.env.ASSET_FOLDER ?? "assets", Number(process.env.PORT) || 0);
console.log(`Look at ${address}`);
