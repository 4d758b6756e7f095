/**
 * The browser that plays the game. Looked for in the setting CHROMIUM, then on PATH; a machine without one gets it
 * installed, so that the test command works on a fresh machine.
 */

import { join } from "node:path";
import { chosenProgram, installPackages, programOnPath, runInstaller } from "./programs";

const NAMES = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable", "chrome"];

export function findChromium(): string {
  return chosenProgram("CHROMIUM") ?? programOnPath(NAMES) ?? installed();
}

function installed(): string {
  const failures: unknown[] = [];
  try {
    const file = installPackages("chromium", "fonts-noto-color-emoji") && programOnPath(NAMES);
    if (file) return file;
  } catch (error) {
    failures.push(error);
  }
  try {
    runInstaller(process.execPath, join("node_modules", "playwright-core", "cli.js"), "install", "chromium");
    return "";
  } catch (error) {
    failures.push(error);
  }
  throw new Error(
    "The browser tests need Chromium. Install it (Debian: apt-get install chromium) or set CHROMIUM to its path.",
    { cause: failures },
  );
}
