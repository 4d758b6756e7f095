import { startServer } from "./start-server";

const { HOST, PORT = "4000" } = process.env;
const { url } = await startServer({ port: Number(PORT), host: HOST, page: "live" });
console.log(`Zevra Online: ${url}`);
