import { build } from "vite";
import { startServer } from "./start-server";

const { HOST, PORT = "4000" } = process.env;
/** With the word `live` the page is built while it is edited. */
const isLive = process.argv.includes("live");
if (!isLive) await build({ logLevel: "error" });
const { url } = await startServer({ port: Number(PORT), host: HOST, page: isLive ? "live" : "dist" });
console.log(`Zevra Online: ${url}`);
