/**
 * Looks at every part of the interface on a desk's screen, a small laptop and a phone held either way, in the smallest and
 * the largest size that players can choose, and reports what lies on each other, is cut off or can hardly be read.
 * Screenshots go to `out/interface/`.
 *
 * With a pattern, only the cases whose name fits: node dev/run.mjs ./dev/interface/check/main.ts "inventory|phone"
 */

import { mkdirSync, rmSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join, resolve } from "node:path";
import express from "express";
import { chromium } from "playwright-core";
import { build } from "vite";
import { findChromium } from "../../../e2e/support/find-chromium";
import { assetFiles } from "../../server/asset-files";
import { findFaintTexts } from "./contrast";
import { findCutParts, findOverlaps } from "./findings";

interface Screen {
  width: number;
  height: number;
  density: number;
  /** Added to the page's address. */
  query: string;
}

const SCREENS: Record<string, Screen> = {
  desk: { width: 1920, height: 1080, density: 1, query: "&world=valley" },
  "laptop-0.8": { width: 1280, height: 720, density: 1, query: "&scale=0.8&world=snow" },
  "laptop-1.3": { width: 1280, height: 720, density: 1, query: "&scale=1.3&world=dungeon" },
  phone: { width: 844, height: 390, density: 2, query: "&touch&notch=left right&world=snow" },
  upright: { width: 390, height: 844, density: 2, query: "&touch&notch=top&world=valley" },
};
const AT_ONCE = 2;

const wanted = process.argv[3] ?? "";
const screenshots = resolve("out/interface");
const outDir = resolve("out", `interface-${process.pid}`);
mkdirSync(screenshots, { recursive: true });

await build({
  logLevel: "warn",
  build: { outDir, emptyOutDir: true, target: "esnext", rollupOptions: { input: "dev/interface/index.html" } },
});
const app = express().use(assetFiles(resolve("assets")), express.static(outDir));
const server = createServer(app).listen(0, "127.0.0.1");
await new Promise((done) => server.once("listening", done));
const page = `http://127.0.0.1:${(server.address() as AddressInfo).port}/dev/interface/index.html`;
const browser = await chromium.launch({
  executablePath: findChromium() || undefined,
  args: ["--disable-gpu"],
});

const cases = (await listWays()).flatMap((show) =>
  Object.entries(SCREENS).map(([screen, about]) => ({
    name: `${show.replaceAll(/[:,]/g, "-")}-${screen}`,
    show,
    about,
  })),
);
const queue = cases.filter(({ name }) => new RegExp(wanted).test(name));
let faulty = 0;
await Promise.all(Array.from({ length: AT_ONCE }, work));
console.log(faulty === 0 ? "Everything is in its place." : `${faulty} cases with faults.`);
await browser.close();
server.close();
rmSync(outDir, { recursive: true });
process.exit(faulty > 0 ? 1 : 0);

/** The page itself knows its parts. */
async function listWays(): Promise<string[]> {
  const tab = await browser.newPage();
  await tab.goto(page);
  await tab.waitForSelector("body[data-ready]", { timeout: 120_000 });
  const links = await tab.locator("a").evaluateAll((found) => found.map((link) => link.textContent ?? ""));
  await tab.close();
  return links;
}

/** Runs in the page: until everything has arrived in its place and was drawn there. */
async function settle(): Promise<void> {
  await Promise.allSettled(document.getAnimations().map(({ finished }) => finished));
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
}

async function work(): Promise<void> {
  for (let next = queue.shift(); next; next = queue.shift()) {
    const { name, show, about } = next;
    const { width, height, density, query } = about;
    const tab = await browser.newPage({ viewport: { width, height }, deviceScaleFactor: density });
    const faults = new Set<string>();
    tab.on("pageerror", (error) => faults.add(`error in the page: ${error.message}`));
    await tab.route("**/*.glb", (route) => route.abort()); // figures take seconds to draw without a GPU
    await tab.emulateMedia({ reducedMotion: "reduce" });
    await tab.goto(`${page}?show=${show}${query}`);
    await tab.waitForSelector("body[data-ready]", { timeout: 120_000 });
    await tab.evaluate(settle);
    await tab.screenshot({ path: join(screenshots, `${name}.png`), timeout: 120_000 });
    for (const fault of await tab.evaluate(findOverlaps)) faults.add(fault);
    for (const fault of await tab.evaluate(findCutParts)) faults.add(fault);
    for (const fault of await findFaintTexts(tab, density)) faults.add(fault);
    if (faults.size > 0) faulty++;
    console.log(faults.size > 0 ? `✗ ${name}\n    ${[...faults].join("\n    ")}` : `✓ ${name}`);
    await tab.close();
  }
}
