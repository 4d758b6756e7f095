/**
 * Firefox, driven by real mouse and keys. It draws WebGL in software, but only beside a display. Playwright drives only a
 * Firefox of its own making, so this takes another driver.
 */

import puppeteer, { type Browser } from "puppeteer-core";
import { openDisplay } from "./display";
import { PATIENCE_MS } from "./game";
import { neededProgram } from "./programs";

export interface Firefox {
  browser: Browser;
  close(): Promise<void>;
}

export async function launchFirefox(): Promise<Firefox> {
  const display = await openDisplay();
  const browser = await puppeteer.launch({
    browser: "firefox",
    executablePath: neededProgram("firefox"),
    env: display.env,
    extraPrefsFirefox: { "webgl.force-enabled": true },
    defaultViewport: { width: 960, height: 540 },
    timeout: PATIENCE_MS,
    protocolTimeout: PATIENCE_MS,
  });
  return {
    browser,
    async close() {
      await browser.close();
      display.close();
    },
  };
}
