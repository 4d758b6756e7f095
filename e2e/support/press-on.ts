import { setTimeout } from "node:timers/promises";
import type { Page } from "playwright-core";

const PRESS_EVERY_S = 0.1;

/**
 * Presses one place on and on until the result is called. The browser is told that a tenth of a second lies between two
 * presses: a busy machine takes longer, and the game would see pauses that no player makes.
 */
export async function pressOn(
  page: Page,
  { x, y }: { x: number; y: number },
  by: "mouse" | "finger",
): Promise<() => Promise<void>> {
  const devtools = await page.context().newCDPSession(page);
  let timestamp = Date.now() / 1000;
  let isOver = false;
  const press = async () => {
    if (by === "finger") {
      await devtools.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: [{ x, y }], timestamp });
      await devtools.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [], timestamp });
    } else {
      const button = { x, y, button: "left", clickCount: 1, timestamp } as const;
      await devtools.send("Input.dispatchMouseEvent", { ...button, type: "mousePressed" });
      await devtools.send("Input.dispatchMouseEvent", { ...button, type: "mouseReleased" });
    }
    timestamp += PRESS_EVERY_S;
    await setTimeout(Math.max(0, timestamp * 1000 - Date.now()));
  };
  const presses = (async () => {
    while (!isOver) await press();
  })();
  return async () => {
    isOver = true;
    await presses;
    await devtools.detach();
  };
}
