/**
 * Presses every button and scrolls every list with a finger or the mouse. Screenshots don't show an invisible element
 * that lies above a button and takes its presses.
 */

import { setTimeout } from "node:timers/promises";
import type { CDPSession, Page } from "playwright-core";
import {
  awaitPresses,
  findGrip,
  findLists,
  findMiddles,
  findMissedButtons,
  findMovedSlider,
  findSliders,
  isTakenBack,
  scrollBack,
  skipRows,
  waitForMove,
} from "./touchable";

/** Fingers that press at once. The browser handles 16, and one of them rests. */
const MOST_FINGERS = 15;
/** Stands for the thumb on the stick: browsers make clicks of touches only while there is a single finger. */
const RESTING_FINGER = { x: 1, y: 1, id: 0 };
/** Pixels. */
const FINGERTIP = { radiusX: 11, radiusY: 11 };
const MOST_PULLS = 12;
const LONGEST_PULL = 260;
const REST_MS = 100;
/** A list is stuck after this many pulls in vain. A busy machine loses one now and then. */
const PATIENCE = 3;

/** `thumbs`: one of them rests on the stick while the other one presses. */
export type Hand = "mouse" | "finger" | "thumbs";

/**
 * Buttons and lists that were tried before, with their place and screen. The display stands behind every window, and is
 * not pressed again: there the browser only tells what a press would hit.
 */
const tried = new Set<string>();

function isNew(screen: string, part: string): boolean {
  const key = `${screen} ${part}`;
  return !tried.has(key) && tried.add(key) !== undefined;
}

export async function tryByHand(page: Page, devtools: CDPSession, by: Hand, screen: string): Promise<string[]> {
  const pull = by === "mouse" ? turnWheel : pullByFinger;
  await page.evaluate(closeAchievement);
  const faults = [
    ...(await findDeadButtons(page, by, devtools, screen)),
    ...(await findStuckLists(page, pull, devtools, screen)),
    ...(by === "mouse" ? [] : await findMovedSliders(page, devtools)),
  ];
  if (by === "mouse") await page.mouse.move(0, 0); // else a tooltip stays open
  return faults;
}

/** Runs in the page. Where an achievement's card covers a window, the first press would only close the card. */
function closeAchievement(): void {
  document.querySelector(".ach-toast")?.classList.remove("show");
}

interface Place {
  x: number;
  y: number;
}

const PRESSES = { mouse: pressByMouse, finger: pressByFinger, thumbs: pressByFingers };

async function findDeadButtons(page: Page, by: Hand, devtools: CDPSession, screen: string): Promise<string[]> {
  const press = PRESSES[by];
  const middles = await page.evaluate(findMiddles, by === "thumbs");
  const places = await page.evaluate(
    awaitPresses,
    middles.map((middle) => isNew(screen, middle)),
  );
  for (let at = 0; at < places.length; at += MOST_FINGERS) await press(devtools, places.slice(at, at + MOST_FINGERS));
  return page.evaluate(findMissedButtons);
}

/** One after the other: the browser itself makes the clicks, on the nearest button below the whole fingertip. */
function pressByFinger(devtools: CDPSession, places: Place[]): Promise<unknown> {
  return Promise.all(
    places.flatMap((place) => [
      devtools.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: [{ ...place, ...FINGERTIP }] }),
      devtools.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] }),
    ]),
  );
}

function pressByFingers(devtools: CDPSession, places: Place[]): Promise<unknown> {
  const touchPoints = [RESTING_FINGER, ...places.map((place, index) => ({ ...place, id: index + 1 }))];
  return Promise.all([
    devtools.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints }),
    devtools.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] }),
  ]);
}

function pressByMouse(devtools: CDPSession, places: Place[]): Promise<unknown> {
  return Promise.all(
    places.flatMap((place) =>
      (["mousePressed", "mouseReleased"] as const).map((type) =>
        devtools.send("Input.dispatchMouseEvent", { ...place, type, button: "left", clickCount: 1 }),
      ),
    ),
  );
}

async function findStuckLists(
  page: Page,
  pull: (devtools: CDPSession, from: Place) => Promise<unknown>,
  devtools: CDPSession,
  screen: string,
): Promise<string[]> {
  const faults: string[] = [];
  const lists = await page.evaluate(findLists);
  for (const [index, { name, place }] of lists.entries()) {
    if (!isNew(screen, place)) continue;
    let [before, inVain, pulls] = [-1, 0, 0];
    for (; pulls < MOST_PULLS; pulls++) {
      const { at, scrolled, hidden } = await page.evaluate(findGrip, index);
      if (!at) break;
      inVain = scrolled === before ? inVain + 1 : 0;
      if (inVain === PATIENCE) {
        faults.push(`${name} cannot be pulled to its last row: ${hidden} px stay hidden`);
        break;
      }
      before = scrolled;
      await pull(devtools, { ...at, x: at.x + (pulls % 2) * 12 }); // else the wheel keeps scrolling the same element
      await page.evaluate(waitForMove, scrolled);
      await page.evaluate(skipRows);
    }
    if (pulls > 0 && (await page.evaluate(isTakenBack))) faults.push(`${name} goes back to its first row by itself`);
    await page.evaluate(scrollBack);
  }
  return faults;
}

/** Sliders that change when the player only scrolls past them. */
async function findMovedSliders(page: Page, devtools: CDPSession): Promise<string[]> {
  const faults: string[] = [];
  for (const [index, place] of (await page.evaluate(findSliders)).entries()) {
    await pullByFinger(devtools, place);
    faults.push(...(await page.evaluate(findMovedSlider, index)));
    await page.evaluate(scrollBack);
  }
  return faults;
}

/** The finger rests before it leaves, else the list glides on, and the next touch would only stop it. */
async function pullByFinger(devtools: CDPSession, { x, y }: Place): Promise<void> {
  const way = Math.min(LONGEST_PULL, y - 4);
  const touch = (type: "touchStart" | "touchMove", share: number) =>
    devtools.send("Input.dispatchTouchEvent", { type, touchPoints: [{ x, y: y - way * share }] });
  await Promise.all([
    touch("touchStart", 0),
    ...[0.1, 0.3, 0.5, 0.7, 0.9, 1].map((share) => touch("touchMove", share)),
  ]);
  await setTimeout(REST_MS);
  await devtools.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
}

function turnWheel(devtools: CDPSession, place: Place): Promise<unknown> {
  return devtools.send("Input.dispatchMouseEvent", { ...place, type: "mouseWheel", deltaX: 0, deltaY: LONGEST_PULL });
}
