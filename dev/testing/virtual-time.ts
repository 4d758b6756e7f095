/** For tests with fake timers: time that passes only while the test waits, for the page and the server alike. */
import { setImmediate } from "node:timers/promises";
import { vi } from "vitest";
import { isAnythingMoving } from "./bad-line";

const STEP_MS = 50;
/** Of the event loop, in which nothing moves: enough for an answer to set off. */
const QUIET_TURNS = 8;

/** Meanwhile timers and frames run, and what was said over a socket arrives. */
export async function pass(ms: number, stepMs = STEP_MS): Promise<void> {
  for (let left = ms; left > 0; left -= stepMs) {
    await vi.advanceTimersByTimeAsync(Math.min(left, stepMs));
    for (let quiet = 0; quiet < QUIET_TURNS; quiet = isAnythingMoving() ? 0 : quiet + 1) await setImmediate();
  }
}

export async function until<T>(holds: () => T, ms = 20_000): Promise<NonNullable<T>> {
  for (let waited = 0; ; waited += STEP_MS) {
    const reached = holds();
    if (reached) return reached;
    if (waited > ms) throw new Error(`Waited in vain for ${holds}`);
    await pass(STEP_MS);
  }
}

/** What waits by the test's clock, such as a server that ends and expects back whom it has lost. */
export async function settled<T>(waiting: Promise<T>, ms = 120_000): Promise<T> {
  let isOver = false;
  const noted = waiting.finally(() => {
    isOver = true;
  });
  await until(() => isOver, ms);
  return noted;
}
