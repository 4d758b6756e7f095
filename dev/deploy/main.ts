import { build } from "vite";
import { putInPlace } from "./put-in-place";

const site = process.argv[3];
if (!site) {
  console.error("Name the folder that the web server hands out: npm run deploy /srv/zevra");
  process.exit(1);
}
await build({ logLevel: "error" });
putInPlace("dist", site);
