import { spawn } from "node:child_process";
import { once } from "node:events";
import type { Readable } from "node:stream";
import { neededProgram } from "./programs";

export interface Display {
  /** Environment to start the browser with. */
  env: NodeJS.ProcessEnv;
  close(): void;
}

/** Some browsers draw WebGL only if there is a display. Where there is none, a virtual one is started. */
export async function openDisplay(): Promise<Display> {
  if (process.env.DISPLAY || process.platform !== "linux") return { env: process.env, close() {} };
  // The display chooses a free number by itself, and writes it to file descriptor 3.
  const words = ["-displayfd", "3", "-screen", "0", "1280x800x24", "-nolisten", "tcp"];
  const server = spawn(neededProgram("xvfb"), words, { stdio: ["ignore", "ignore", "ignore", "pipe"] });
  const [number] = await once(server.stdio[3] as Readable, "data");
  return { env: { ...process.env, DISPLAY: `:${String(number).trim()}` }, close: () => void server.kill() };
}
