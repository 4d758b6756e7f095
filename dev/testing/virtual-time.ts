/** For tests with fake timers: advances the time of page and server together. */
import { setImmediate } from "node:timers/promises";
import { vi } from "vitest";
import { isAnythingMoving } from "./bad-line";

const STEP_MS = 50;
/** Turns of the event loop without network traffic after which no answer can still be on its way. */
const QUIET_TURNS = 8;

/** Lets time pass: timers and frames run, and messages arrive. */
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

/** Awaits a promise that depends on timers, such as a server's shutdown, which waits for players whose line broke. */
export async function settled<T>(waiting: Promise<T>, ms = 120_000): Promise<T> {
  let isOver = false;
  const noted = waiting.finally(() => {
    isOver = true;
  });
  await until(() => isOver, ms);
  return noted;
}
