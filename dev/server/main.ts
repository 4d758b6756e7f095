import { once } from "node:events";
import { createServer } from "node:net";
import { build } from "vite";
import { tempFolder } from "../temp-folder";
import { startServer } from "./start-server";

const { HOST, PORT = "4000", PUBLIC_URL } = process.env;
if (PUBLIC_URL && !(URL.canParse(PUBLIC_URL) && /^https?:/i.test(PUBLIC_URL))) {
  console.error(`PUBLIC_URL has to begin with http:// or https://. It is ${PUBLIC_URL}`);
  process.exit(1);
}
// Tries the port before the long build.
try {
  const trial = createServer().listen(Number(PORT), HOST ?? "127.0.0.1");
  await once(trial, "listening");
  await new Promise((closed) => trial.close(closed));
} catch (error) {
  console.error(`${(error as Error).message}\nThe settings PORT and HOST choose another port and address.`);
  process.exit(1);
}
/** With the word `live` the page is built while it is edited. */
const isLive = process.argv.includes("live");
const page = isLive ? "live" : tempFolder("page"); // a new folder, as another server may be using its own
if (!isLive) await build({ logLevel: "error", build: { outDir: page } });
const { url } = await startServer({ port: Number(PORT), host: HOST, publicUrl: PUBLIC_URL, page });
console.log(`Zevra Online: ${url}`);
