import { build } from "vite";
import { startServer } from "./start-server";

const { HOST, PORT = "4000", PUBLIC_URL } = process.env;
if (PUBLIC_URL && !(URL.canParse(PUBLIC_URL) && /^https?:/i.test(PUBLIC_URL))) {
  console.error(`PUBLIC_URL has to begin with http:// or https://. It is ${PUBLIC_URL}`);
  process.exit(1);
}
/** With the word `live` the page is built while it is edited. */
const isLive = process.argv.includes("live");
if (!isLive) await build({ logLevel: "error" });
const page = isLive ? "live" : "dist";
const { url } = await startServer({ port: Number(PORT), host: HOST, publicUrl: PUBLIC_URL, page });
console.log(`Zevra Online: ${url}`);
