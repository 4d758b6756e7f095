import { startServer } from "./start-server";
import { enter } from "./test-player";

const server = await startServer({ port: 0, page: "src", mail: "out/test-mail" });
console.time("enter");
const p = await enter(server, "Deneme").catch((e) => console.error("ERR", e.message));
console.timeEnd("enter");
console.log(p && Object.keys(p.heard));
console.log(p && JSON.stringify(p.me));
await server.stop();
process.exit();
