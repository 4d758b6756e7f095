/**
 * Programs that the tests need. Each is named by a setting (CHROMIUM, NGINX ...) or found on PATH; root on Debian gets
 * those that are missing.
 */

import { execFileSync } from "node:child_process";
import { accessSync, constants, existsSync } from "node:fs";
import { delimiter, join } from "node:path";

const PROGRAMS = {
  chromium: {
    names: ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable", "chrome"],
    packages: ["chromium", "fonts-noto-color-emoji"],
  },
  firefox: { names: ["firefox", "firefox-esr"], packages: ["firefox-esr"] },
  xvfb: { names: ["Xvfb"], packages: ["xvfb", "libgl1-mesa-dri", "libegl-mesa0"] },
  webkit: { names: ["WebKitWebDriver"], packages: ["webkit2gtk-driver"] },
  nginx: { names: ["nginx"], packages: ["nginx-light"] },
};
export type ProgramName = keyof typeof PROGRAMS;

/** Folder of server programs, which is not on everybody's PATH. */
const SERVERS = "/usr/sbin";

export function findProgram(name: ProgramName): string | null {
  const setting = name.toUpperCase();
  const chosen = process.env[setting];
  if (chosen && !existsSync(chosen)) throw new Error(`${setting} names a file that does not exist: ${chosen}`);
  return chosen || onPath(PROGRAMS[name].names);
}

export function neededProgram(name: ProgramName): string {
  const file = findProgram(name);
  if (file) return file;
  const { names, packages } = PROGRAMS[name];
  throw new Error(`The browser tests need ${names[0]}. Install it (Debian: apt-get install ${packages.join(" ")}).`);
}

/** All at once, and before anything else: two installations at a time refuse each other. */
export function installPrograms(names = Object.keys(PROGRAMS) as ProgramName[]): void {
  const missing = names.filter((name) => !findProgram(name)).flatMap((name) => PROGRAMS[name].packages);
  if (missing.length === 0 || process.getuid?.() !== 0 || !existsSync("/usr/bin/apt-get")) return;
  // A new machine is often still installing updates: then the first command fails, and the second one waits.
  for (const words of [["update"], ["install", "-y", "-o", "DPkg::Lock::Timeout=600", ...missing]])
    try {
      runInstaller("apt-get", "-qq", ...words);
    } catch (error) {
      console.error(error); // the test that needs a missing program will name it
    }
}

export function runInstaller(program: string, ...words: string[]): void {
  console.log(`Installing what the tests need: ${program} ${words.join(" ")}`);
  execFileSync(program, words, { stdio: "inherit", env: { ...process.env, DEBIAN_FRONTEND: "noninteractive" } });
}

function onPath(names: readonly string[]): string | null {
  for (const folder of [...(process.env.PATH ?? "").split(delimiter), SERVERS])
    for (const name of names) {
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
