/**
 * Looks at every part of the interface on the screens that players have, and touches it there: reports what lies on
 * each other, is cut off, can hardly be read or not be seen at all, which button is missed by a press, and which list
 * can't be pulled to its end. Screenshots go to `out/interface/`.
 *
 * With a pattern, only the cases whose name fits: npm run interface:check -- "inventory|phone"
 */

import { mkdirSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { availableParallelism } from "node:os";
import { join, resolve } from "node:path";
import { setTimeout } from "node:timers/promises";
import express from "express";
import { chromium, type Page } from "playwright-core";
import { build } from "vite";
import { PLACES } from "#ui/hud/lanes";
import { OTHER_CONTENTS } from "../../dev/interface/other-content";
import { assetFiles } from "../../dev/server/asset-files";
import { tempFolder } from "../../dev/temp-folder";
import { findChromium } from "../support/find-chromium";
import { findFaintTexts } from "./contrast";
import { findBurstPlates, findHiddenPlayers, findStrayParts, findWaitingParts } from "./crowded";
import { findButtonsUnderWords, findCutParts, findOverlaps } from "./findings";
import { tryByHand } from "./hand";
import { findDeafFields, findLostFields } from "./keyboard";
import { findSmallPictures, rememberPaintedWords } from "./painted";
import { findCrossedTexts, findNarrowFields } from "./texts";
import { rememberTouches } from "./touchable";
import { findAlikeStates, findLostHand } from "./unheeded";
import { findUnseenTexts } from "./unseen-texts";

interface Screen {
  width: number;
  height: number;
  /** Scale of the interface and the world behind it, as parameters of the page. */
  about: string;
  /** Also runs the checks that are slow or hardly depend on the screen: contrast, animations, states. */
  isThorough?: true;
  /** The other screens only get crowded moments: all else fits on them if it fits on the usual and the tightest. */
  kind?: "usual" | "tightest";
}

/** A part of the interface and where to look at it. */
interface Visit {
  name: string;
  /** Which part the page shows. */
  show: string;
  /** Another game's names and prices, if any. They are only looked at, not pressed. */
  content: string | undefined;
  screens: [name: string, screen: Screen][];
}

const SCREENS: Readonly<Record<"mouse" | "finger" | "app", Readonly<Record<string, Screen>>>> = {
  mouse: {
    desk: { width: 1920, height: 1080, about: "world=valley", isThorough: true, kind: "usual" },
    laptop: { width: 1366, height: 768, about: "world=valley", kind: "usual" },
    // The laptop with the browser's bars, and a smaller one
    "laptop-bars": { width: 1366, height: 625, about: "world=valley", kind: "usual" },
    "laptop-small": { width: 1280, height: 577, about: "world=snow" },
    "laptop-0.8": { width: 1280, height: 720, about: "scale=0.8&world=snow", isThorough: true },
    "laptop-1.3": { width: 1280, height: 720, about: "scale=1.3&world=dungeon", isThorough: true, kind: "tightest" },
    // What the browser's own zoom and its bars leave of a screen of 1366 by 768
    "zoom-67": { width: 2039, height: 963, about: "world=snow" },
    "zoom-150": { width: 911, height: 430, about: "world=snow" },
    half: { width: 683, height: 768, about: "world=valley", kind: "tightest" },
  },
  finger: {
    "phone-short": { width: 740, height: 360, about: "world=valley" },
    "phone-small": { width: 640, height: 360, about: "world=valley", kind: "usual" },
    "upright-small": { width: 360, height: 640, about: "world=valley" },
    // Phones that are set to show everything larger; and the game's largest interface, on screens with room for it
    "phone-bars": { width: 740, height: 280, about: "world=valley", kind: "tightest" }, // without full screen
    "phone-320": { width: 568, height: 320, about: "world=valley" },
    "upright-320": { width: 320, height: 568, about: "world=valley" },
    "phone-1.3": { width: 915, height: 412, about: "scale=1.3&world=snow" },
    "upright-1.3": { width: 412, height: 915, about: "scale=1.3&world=valley" },
    tablet: { width: 1024, height: 768, about: "world=valley" },
    "tablet-upright": { width: 768, height: 1024, about: "world=valley" },
    "tablet-1.3": { width: 1024, height: 768, about: "scale=1.3&world=valley", kind: "tightest" },
    "tablet-upright-1.3": { width: 820, height: 1180, about: "scale=1.3&world=valley" },
  },
  // Phones in the Android app. `bars`: the phone's own bars take a part of the screen.
  app: {
    phone: { width: 844, height: 390, about: "world=snow", isThorough: true, kind: "usual" },
    upright: { width: 390, height: 844, about: "world=valley", isThorough: true, kind: "usual" },
    "phone-bars-720": { width: 720, height: 360, about: "world=valley" },
    "phone-bars-640": { width: 640, height: 360, about: "world=valley", kind: "tightest" },
    "upright-bars-360": { width: 360, height: 640, about: "world=valley" },
  },
};
/** One of each kind is enough for another game's names and prices. */
const OTHER_CONTENT_SCREENS = new Set(["laptop-bars", "phone-small", "upright-small"]);
/** Pixels for each CSS pixel. Phones have two, which are slow to draw, so only `app` has them: it measures contrast. */
const DENSITY = { mouse: 1, finger: 1, app: 2 };
/** What the keyboard on the screen leaves of the height. */
const ABOVE_KEYBOARD = { upright: 0.55, flat: 0.46 };
const WEIGHTS = Object.fromEntries(
  Object.entries(PLACES).map(([name, place]) => [name, "weight" in place ? place.weight : 0]),
);
const AT_ONCE = availableParallelism();
const PATIENCE_MS = 120_000;
const SECOND_LOOK_MS = 1_000;

const wanted = process.argv[3] ?? "";
const screenshots = resolve("out/interface");
const outDir = tempFolder("interface");
mkdirSync(screenshots, { recursive: true });

await build({
  logLevel: "warn",
  build: { outDir, emptyOutDir: true, target: "esnext", rollupOptions: { input: "dev/interface/index.html" } },
});
const app = express();
app.get(/\.glb$/, (_, response) => void response.sendStatus(404)); // figures take seconds to draw without a GPU
app.use(assetFiles(resolve("assets")), express.static(outDir));
const server = createServer(app).listen(0, "127.0.0.1");
await new Promise((done) => server.once("listening", done));
const page = `http://127.0.0.1:${(server.address() as AddressInfo).port}/dev/interface/index.html`;

const ways = await listWays();
const queues = { mouse: listVisits("mouse"), finger: listVisits("finger"), app: listVisits("app") };
if (Object.values(queues).every(({ length }) => length === 0)) throw new Error(`No part is called "${wanted}"`);
let faulty = 0;
/** Parts that look the same with another game's names and prices, so they aren't checked again on touch screens. */
const inVain = new Set<string>();
await Promise.all(
  Array.from({ length: AT_ONCE }, async () => {
    for (const by of ["mouse", "finger", "app"] as const) await work(by);
  }),
);
console.log(faulty === 0 ? "Everything is in its place." : `${faulty} cases with faults.`);
server.close();
process.exit(faulty > 0 ? 1 : 0);

function report(name: string, faults: ReadonlySet<string>): void {
  if (faults.size > 0) faulty++;
  console.log(faults.size > 0 ? `✗ ${name}\n    ${[...faults].join("\n    ")}` : `✓ ${name}`);
}

/** The names of all parts, which the page lists as links. */
async function listWays(): Promise<string[]> {
  const tab = await openTab("mouse");
  await tab.goto(page);
  await tab.waitForSelector("body[data-ready]");
  const links = await tab.locator("a").evaluateAll((found) => found.map((link) => link.textContent ?? ""));
  await tab.context().browser()?.close();
  return links;
}

/** Each tab gets a browser of its own: in the background, it would seldom draw and miss some scrolling. */
async function openTab(by: keyof typeof SCREENS): Promise<Page> {
  const isTouch = by !== "mouse";
  const browser = await chromium.launch({
    executablePath: findChromium() || undefined,
    args: ["--disable-gpu", "--disable-smooth-scrolling"],
    ignoreDefaultArgs: by === "mouse" ? ["--hide-scrollbars"] : [], // they take room on desks
  });
  const tab = await browser.newPage({
    deviceScaleFactor: DENSITY[by],
    hasTouch: isTouch,
    isMobile: isTouch,
    reducedMotion: "reduce",
  });
  tab.setDefaultTimeout(PATIENCE_MS);
  for (const script of [rememberTouches, rememberPaintedWords]) await tab.addInitScript(script);
  return tab;
}

/** Runs in the page: waits until animations have ended and visible images are loaded. */
async function settle(): Promise<void> {
  for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
  const running = document.getAnimations().filter(({ playState }) => playState === "running");
  await Promise.allSettled(running.map(({ finished }) => finished));
  const MOST_FRAMES = 120;
  const isLate = (image: HTMLImageElement): boolean => {
    const { left, top, right, bottom } = image.getBoundingClientRect();
    return !image.complete && right > 0 && bottom > 0 && left < innerWidth && top < innerHeight && right > left;
  };
  for (let frame = 0; frame < 3 || (frame < MOST_FRAMES && [...document.images].some(isLate)); frame++) {
    await new Promise(requestAnimationFrame);
  }
}

/** Runs in the page. */
function showsText(pattern: string): boolean {
  return new RegExp(pattern).test(document.body.textContent!);
}

function listVisits(by: keyof typeof SCREENS): Visit[] {
  return [undefined, ...Object.keys(OTHER_CONTENTS)].flatMap((content) =>
    ways.flatMap((show) => {
      const name = [show.replaceAll(/[:,]/g, "-"), content].filter(Boolean).join("-");
      const screens = Object.entries(SCREENS[by]).filter(
        ([screen, { kind }]) =>
          new RegExp(wanted).test(`${name}-${screen}`) &&
          (content ? OTHER_CONTENT_SCREENS.has(screen) : kind || show.startsWith("crowd")),
      );
      return screens.length > 0 ? [{ name, show, content, screens }] : [];
    }),
  );
}

/**
 * Opens each part once and resizes it from screen to screen, as if a phone was turned. All parts use the same tab:
 * opening a new one takes four times as long.
 */
async function work(by: keyof typeof SCREENS): Promise<void> {
  const queue = queues[by];
  if (queue.length === 0) return;
  const tab = await openTab(by);
  const devtools = await tab.context().newCDPSession(tab);
  const errors: string[] = [];
  tab.on("pageerror", ({ message }) => errors.push(`error in the page: ${message}`));
  for (let next = queue.shift(); next; next = queue.shift()) {
    const { name, show, content, screens } = next;
    if (inVain.has(name)) continue;
    const manner = { mouse: "", finger: "&touch", app: "&touch&app" }[by] + (content ? `&content=${content}` : "");
    const [first] = screens;
    await tab.setViewportSize(first![1]);
    await tab.goto(`${page}?show=${show}${manner}#${first![1].about}`);
    await tab.waitForSelector("body[data-ready]");
    if (content && !(await tab.evaluate(showsText, OTHER_CONTENTS[content as keyof typeof OTHER_CONTENTS]))) {
      inVain.add(name);
      continue;
    }
    for (const [screen, { width, height, about, isThorough = false, kind }] of screens) {
      await tab.setViewportSize({ width, height });
      await tab.evaluate((hash) => location.replace(`#${hash}`), about);
      await tab.evaluate(settle);
      const file = join(screenshots, `${name}-${screen}.jpg`);
      await tab.screenshot({ path: file, type: "jpeg", scale: "css" });
      const touch = async (hands: string) => [
        ...(await findUnseenTexts(tab, isThorough)),
        ...(isThorough ? await tab.evaluate(findAlikeStates) : []),
        ...(isThorough && by === "mouse" ? await tab.evaluate(findLostHand) : []),
        ...(await tab.evaluate(findSmallPictures)),
        ...(isThorough ? await findFaintTexts(tab, DENSITY[by]) : []),
        ...(await tryByHand(tab, devtools, by === "mouse" ? by : width > height ? "thumbs" : "finger", hands)),
        ...(by !== "mouse" ? await tab.evaluate(findLostFields, ABOVE_KEYBOARD) : []),
      ];
      const look = async (hands: string) =>
        new Set([
          ...errors.splice(0),
          ...(await tab.evaluate(findOverlaps)),
          ...(await tab.evaluate(findButtonsUnderWords)),
          ...(await tab.evaluate(findCutParts)),
          ...(await tab.evaluate(findCrossedTexts)),
          ...(await tab.evaluate(findNarrowFields)),
          ...(await tab.evaluate(findBurstPlates)),
          ...(await tab.evaluate(findHiddenPlayers)),
          ...(await tab.evaluate(findStrayParts)),
          ...(show.startsWith("crowd") || kind === "usual" ? await tab.evaluate(findWaitingParts, WEIGHTS) : []),
          ...(content ? [] : await touch(hands)),
        ]);
      let faults = await look(screen);
      if (faults.size > 0 && ![...faults].some((fault) => fault.startsWith("error"))) {
        await setTimeout(SECOND_LOOK_MS); // a busy machine is late with its layout
        faults = await look(file); // another name, so everything is pressed again
      }
      report(`${name}-${screen}`, faults);
    }
    // Comes last, because sending a field may close its window.
    if (by === "finger" && !content) report(`${name}-sent`, await findDeafFields(tab));
  }
  await tab.context().browser()?.close();
}
