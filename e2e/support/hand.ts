/**
 * What a real hand does and automation leaves out: a finger stays on the glass for a moment before the browser clicks
 * for it, and the keyboard of a phone commits a word only when it is finished.
 */
import { setTimeout } from "node:timers/promises";
import type { CDPSession, Locator, Page } from "playwright-core";

export interface Place {
  x: number;
  y: number;
}

/**
 * How long a finger stays on the screen: the game answers a press before the finger leaves. The events' timestamps say
 * so, too: a busy machine takes longer.
 */
const PRESS_S = 0.12;
/** Without rests, the browser takes the drop for a fling, and the next tap would only stop that. */
const REST_MS = 50;
/** An on-screen keyboard sends Enter without a `code`. */
const ENTER = { key: "Enter", windowsVirtualKeyCode: 13, text: "\r" };

/** The middle of what is shown, once it rests: a list glides on after a swipe. */
export async function middleOf(part: Locator): Promise<Place> {
  await part.waitFor();
  for (let last = ""; ; ) {
    const box = await part.boundingBox();
    const place = JSON.stringify(box);
    if (box && place === last) return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
    last = place;
  }
}

/** Returns after everything that the tap has set off in the page. */
export async function tap(page: Page, at: Place | Locator): Promise<void> {
  const place = "x" in at ? at : await middleOf(at);
  await withDevtools(page, async (devtools) => {
    const timestamp = Date.now() / 1000;
    await devtools.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: [place], timestamp });
    await setTimeout(PRESS_S * 1000);
    const end = timestamp + PRESS_S;
    await devtools.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [], timestamp: end });
    // Is answered after the tap's click. A mouse event would be, too, but no mouse moves on a phone.
    await devtools.send("Input.dispatchKeyEvent", { type: "keyUp", key: "Unidentified" });
  });
}

/** Lifts an item by a long press and drops it. */
export async function carry(page: Page, item: Locator, to: Locator): Promise<void> {
  const [from, end] = [await middleOf(item), await middleOf(to)];
  await withDevtools(page, async (devtools) => {
    const touch = (type: "touchStart" | "touchMove" | "touchEnd", ...touchPoints: Place[]) =>
      devtools.send("Input.dispatchTouchEvent", { type, touchPoints });
    await touch("touchStart", from);
    await page.locator(".touch-lifted").waitFor();
    for (const share of [0.3, 0.6, 1]) {
      await touch("touchMove", { x: from.x + (end.x - from.x) * share, y: from.y + (end.y - from.y) * share });
      await setTimeout(REST_MS);
    }
    await touch("touchEnd");
  });
}

/** Two fingers that move apart. */
export async function spread(page: Page, { x, y }: Place): Promise<void> {
  await withDevtools(page, async (devtools) => {
    const fingers = (type: "touchStart" | "touchMove", half: number) =>
      devtools.send("Input.dispatchTouchEvent", {
        type,
        touchPoints: [
          { x, y: y - half, id: 1 },
          { x, y: y + half, id: 2 },
        ],
      });
    await fingers("touchStart", 40);
    for (const half of [50, 60, 70, 80]) await fingers("touchMove", half);
    await devtools.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  });
}

/** Types into the focused field as a phone does: the word isn't committed yet. */
export async function write(page: Page, text: string): Promise<void> {
  await withDevtools(page, async (devtools) => {
    const end = text.length;
    await devtools.send("Input.imeSetComposition", { text, selectionStart: end, selectionEnd: end });
  });
}

/** Presses the key of a phone's keyboard that stands for Enter. */
export async function pressSend(page: Page): Promise<void> {
  await withDevtools(page, async (devtools) => {
    await devtools.send("Input.dispatchKeyEvent", { type: "keyDown", ...ENTER });
    await devtools.send("Input.dispatchKeyEvent", { type: "keyUp", ...ENTER });
  });
}

async function withDevtools(page: Page, act: (devtools: CDPSession) => Promise<void>): Promise<void> {
  const devtools = await page.context().newCDPSession(page);
  try {
    await act(devtools);
  } finally {
    await devtools.detach();
  }
}
