// Runs a TypeScript program: node dev/run.mjs ./dev/server/main.ts [words]
import { runnerImport } from "vite";

await runnerImport(process.argv[2]);
