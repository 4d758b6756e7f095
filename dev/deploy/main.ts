import { build } from "vite";
import { tempFolder } from "../temp-folder";
import { putInPlace } from "./put-in-place";

const site = process.argv[3];
if (!site) {
  console.error("Name the folder that the web server hands out: npm run deploy /srv/zevra");
  process.exit(1);
}
const page = tempFolder("page"); // not `dist/`: two deploys may run at once
await build({ logLevel: "error", build: { outDir: page } });
putInPlace(page, site);
