/**
 * Firefox draws WebGL in software, but only if there is a display. Playwright drives only its own build of Firefox, so
 * this takes another driver.
 */

import puppeteer from "puppeteer-core";
import { openDisplay } from "./display";
import { PATIENCE_MS } from "./game";
import { neededProgram } from "./programs";
import type { TourBrowser } from "./tour";

export async function launchFirefox(): Promise<TourBrowser> {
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
  const page = await browser.newPage();
  page.setDefaultTimeout(PATIENCE_MS);
  return {
    goto: (url) => page.goto(url),
    evaluate: (run, ...args) => page.evaluate(run as (...args: unknown[]) => unknown, ...args) as never,
    buttons: ["left", "right"],
    mouse: page.mouse,
    keyboard: page.keyboard as TourBrowser["keyboard"],
    screenshot: async () => Buffer.from(await page.screenshot()),
    async close() {
      await browser.close();
      display.close();
    },
  };
}
