/**
 * Firefox, driven by real mouse and keys. It draws WebGL in software, but only beside a display: where there is none, it
 * gets one without a screen. Both are looked for on PATH, Firefox first in the setting FIREFOX, and installed when missing.
 */

import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import type { Readable } from "node:stream";
import puppeteer, { type Browser } from "puppeteer-core";
import { PATIENCE_MS } from "./game";
import { chosenProgram, installPackages, programOnPath } from "./programs";

const NAMES = ["firefox", "firefox-esr"];
const PACKAGES = ["firefox-esr", "xvfb", "libgl1-mesa-dri", "libegl-mesa0"];

export interface Firefox {
  browser: Browser;
  close(): Promise<void>;
}

export async function launchFirefox(): Promise<Firefox> {
  const display = process.env.DISPLAY || process.platform !== "linux" ? null : await openDisplay();
  const browser = await puppeteer.launch({
    browser: "firefox",
    executablePath: chosenProgram("FIREFOX") ?? installed(NAMES),
    env: { ...process.env, ...(display && { DISPLAY: display.name }) },
    extraPrefsFirefox: { "webgl.force-enabled": true },
    defaultViewport: { width: 960, height: 540 },
    timeout: PATIENCE_MS,
    protocolTimeout: PATIENCE_MS,
  });
  return {
    browser,
    async close() {
      await browser.close();
      display?.server.kill();
    },
  };
}

/** It chooses a free number by itself, and tells it through the fourth of its streams. */
async function openDisplay(): Promise<{ server: ChildProcess; name: string }> {
  const words = ["-displayfd", "3", "-screen", "0", "1280x800x24", "-nolisten", "tcp"];
  const server = spawn(installed(["Xvfb"]), words, { stdio: ["ignore", "ignore", "ignore", "pipe"] });
  const [number] = await once(server.stdio[3] as Readable, "data");
  return { server, name: `:${String(number).trim()}` };
}

function installed(names: readonly string[]): string {
  const file = programOnPath(names) ?? (installPackages(...PACKAGES) ? programOnPath(names) : null);
  if (file) return file;
  throw new Error(`The browser tests need ${names[0]}. Install it (Debian: apt-get install ${PACKAGES.join(" ")}).`);
}
