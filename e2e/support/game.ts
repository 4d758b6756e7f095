/**
 * A game server with the built client, and browsers that play it. Each test file starts its own: the server lives in
 * the file's process, so a test can reach into its world and put a character into any state.
 */

import { mkdirSync } from "node:fs";
import { join } from "node:path";
import { type Browser, type BrowserContext, chromium, type Page } from "playwright-core";
import { afterAll, beforeAll, expect, inject } from "vitest";
import { ClientErrors } from "../../dev/server/http/client-errors";
import { type GameServer, startServer } from "../../dev/server/start-server";

export const SIZES = {
  desk: { viewport: { width: 1440, height: 900 } },
  laptop: { viewport: { width: 1280, height: 720 } },
  /** For tests that take no screenshot. */
  small: { viewport: { width: 960, height: 540 } },
  phone: { viewport: { width: 844, height: 390 }, deviceScaleFactor: 2, hasTouch: true, isMobile: true },
  upright: { viewport: { width: 390, height: 844 }, deviceScaleFactor: 2, hasTouch: true, isMobile: true },
};
export type Size = keyof typeof SIZES;

/** WebGL 2 drawn in software: the machines of the tests have no GPU. */
const BROWSER_WORDS = [
  "--use-angle=swiftshader",
  "--enable-unsafe-swiftshader",
  "--ignore-gpu-blocklist",
  "--autoplay-policy=no-user-gesture-required",
  "--disable-background-networking",
  "--disable-component-update",
  "--disable-sync",
];

/** The page is composited without the software WebGL, which would take longer for that than for the game itself. */
const SOFTWARE_PAGE = ["--disable-gpu-rasterization", "--disable-gpu-compositing"];

/** Machines of tests are slow, and some are busy. */
export const PATIENCE_MS = 300_000;

export interface Game {
  server: GameServer;
  browser: Browser;
  /** Opens a page for a new player, with nothing stored yet. `address` is relative to the server's. */
  open(size?: Size, address?: string, prepare?: (page: Page) => Promise<void>): Promise<Page>;
}

export function launchBrowser(executable: string, ...words: string[]): Promise<Browser> {
  return chromium.launch({ executablePath: executable || undefined, args: [...BROWSER_WORDS, ...words] });
}

/** Call at the top of a test file; the fields are there once its tests run. */
export function playGame(): Game {
  const contexts: BrowserContext[] = [];
  const game = {
    async open(size: Size = "desk", address = "", prepare?: (page: Page) => Promise<void>) {
      const context = await game.browser.newContext({ ...SIZES[size], locale: "tr-TR" });
      context.setDefaultTimeout(PATIENCE_MS);
      contexts.push(context);
      const page = await context.newPage();
      page.on("pageerror", (error) => console.error("Page error:", error));
      await page.addInitScript(ignoreZoomLimits);
      await prepare?.(page);
      await page.goto(new URL(address, game.server.url).href);
      return page;
    },
  } as Game;
  beforeAll(async () => {
    game.server = await startServer({ port: 0, page: inject("page") });
    game.browser = await launchBrowser(inject("chromium"), ...SOFTWARE_PAGE);
  });
  afterAll(async () => {
    const reports = game.server?.world.part(ClientErrors).reports;
    for (const context of contexts) await context.close();
    await game.browser?.close();
    await game.server?.stop();
    const broken = reports?.filter((report) => !report.includes('"slow-load"')); // a busy machine
    expect(broken, "what pages reported as broken").toEqual([]);
  });
  return game;
}

/** Runs in the page before anything else: lets it be zoomed, as iPhones do even when a page forbids it. */
function ignoreZoomLimits(): void {
  document.addEventListener("DOMContentLoaded", () => {
    document.querySelector<HTMLMetaElement>("[name=viewport]")!.content = "width=device-width, viewport-fit=cover";
  });
}

/** Screenshots to look at, below `out/pictures/`. */
export async function screenshot(page: Page, name: string): Promise<void> {
  const folder = join("out", "pictures");
  mkdirSync(folder, { recursive: true });
  await page.screenshot({ path: join(folder, `${name}.png`) });
}
