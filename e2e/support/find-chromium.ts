/**
 * The browser that plays the game. Looked for in the setting CHROMIUM, then on PATH; a machine without one gets it
 * installed, so that the test command works on a fresh machine.
 */

import { execFileSync } from "node:child_process";
import { accessSync, constants, existsSync } from "node:fs";
import { delimiter, join } from "node:path";

const NAMES = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable", "chrome"];

export function findChromium(): string {
  const chosen = process.env.CHROMIUM;
  if (chosen) {
    if (existsSync(chosen)) return chosen;
    throw new Error(`CHROMIUM names a file that does not exist: ${chosen}`);
  }
  return onPath() ?? installed();
}

function onPath(): string | null {
  for (const folder of (process.env.PATH ?? "").split(delimiter))
    for (const name of NAMES) {
      const file = join(folder, name);
      if (isProgram(file)) return file;
    }
  return null;
}

function isProgram(file: string): boolean {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

function installed(): string {
  const run = (program: string, ...words: string[]) => {
    console.log(`No Chromium found. Installing it: ${program} ${words.join(" ")}`);
    execFileSync(program, words, { stdio: "inherit", env: { ...process.env, DEBIAN_FRONTEND: "noninteractive" } });
  };
  const failures: unknown[] = [];
  if (process.getuid?.() === 0 && existsSync("/usr/bin/apt-get")) {
    try {
      run("apt-get", "update", "-qq");
      run("apt-get", "install", "-y", "-qq", "chromium", "fonts-noto-color-emoji");
      const file = onPath();
      if (file) return file;
    } catch (error) {
      failures.push(error);
    }
  }
  try {
    run(process.execPath, join("node_modules", "playwright-core", "cli.js"), "install", "chromium");
    return "";
  } catch (error) {
    failures.push(error);
  }
  throw new Error(
    "The browser tests need Chromium. Install it (Debian: apt-get install chromium) or set CHROMIUM to its path.",
    { cause: failures },
  );
}
