/** Browsers that the tests need: looked for on PATH, and installed on a machine that lacks them. */

import { execFileSync } from "node:child_process";
import { accessSync, constants, existsSync } from "node:fs";
import { delimiter, join } from "node:path";

/** The first of these programs that is there. */
export function programOnPath(names: readonly string[]): string | null {
  for (const folder of (process.env.PATH ?? "").split(delimiter))
    for (const name of names) {
      const file = join(folder, name);
      if (isProgram(file)) return file;
    }
  return null;
}

/** The program that a setting names, if it does. */
export function chosenProgram(setting: string): string | null {
  const chosen = process.env[setting];
  if (!chosen) return null;
  if (existsSync(chosen)) return chosen;
  throw new Error(`${setting} names a file that does not exist: ${chosen}`);
}

/** False where that is not the way to install something. */
export function installPackages(...packages: string[]): boolean {
  if (process.getuid?.() !== 0 || !existsSync("/usr/bin/apt-get")) return false;
  runInstaller("apt-get", "update", "-qq");
  runInstaller("apt-get", "install", "-y", "-qq", ...packages);
  return true;
}

export function runInstaller(program: string, ...words: string[]): void {
  console.log(`Installing a browser: ${program} ${words.join(" ")}`);
  execFileSync(program, words, { stdio: "inherit", env: { ...process.env, DEBIAN_FRONTEND: "noninteractive" } });
}

function isProgram(file: string): boolean {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
