/** For tests with fake timers: time that passes only while the test waits, for the page and the server alike. */
import { setImmediate } from "node:timers/promises";
import { vi } from "vitest";

const STEP_MS = 50;
/** Of the event loop: enough for a request over a socket and its answer. */
const TURNS = 8;

/** Meanwhile timers and frames run, and what was said over a socket arrives. */
export async function pass(ms: number, stepMs = STEP_MS): Promise<void> {
  for (let left = ms; left > 0; left -= stepMs) {
    await vi.advanceTimersByTimeAsync(Math.min(left, stepMs));
    for (let turn = 0; turn < TURNS; turn++) await setImmediate();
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
