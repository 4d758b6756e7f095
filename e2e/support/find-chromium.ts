import { join } from "node:path";
import { findProgram, installPrograms, runInstaller } from "./programs";

/** Path of the installed Chromium. Empty if there is none: Playwright then downloads its own. */
export function findChromium(): string {
  if (!findProgram("chromium")) installPrograms(["chromium"]);
  const file = findProgram("chromium");
  if (file) return file;
  try {
    runInstaller(process.execPath, join("node_modules", "playwright-core", "cli.js"), "install", "chromium");
  } catch (error) {
    console.error((error as Error).message); // the launch will fail and name the missing browser
  }
  return "";
}
