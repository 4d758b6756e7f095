import { join } from "node:path";
import { findProgram, installPrograms, runInstaller } from "./programs";

/** Empty for the one that is downloaded where there is no other way to get it. */
export function findChromium(): string {
  if (!findProgram("chromium")) installPrograms(["chromium"]);
  const file = findProgram("chromium");
  if (file) return file;
  try {
    runInstaller(process.execPath, join("node_modules", "playwright-core", "cli.js"), "install", "chromium");
  } catch (error) {
    console.error((error as Error).message); // whoever opens it says that there is none
  }
  return "";
}
