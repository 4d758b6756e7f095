/** Splits a long build into short tasks, so that the page stays responsive while the player types. */

import type { Steps } from "#shared/steps";
import { yieldToBrowser } from "./yield-to-browser";

/**
 * Longest task, ms. While the player may be typing, a delay of 16 ms can't be noticed. Behind a loading screen, which
 * only has to move, tasks may be longer.
 */
const CALM_MS = 16;
const PRIORITISED_MS = 40;

const LOADS_AT_ONCE = 4;

/** The build continues after this wait even if the browser is never idle. */
const LONGEST_REST_MS = 300;

/** The error with which an abandoned build ends. */
export class Abandoned extends Error {
  override readonly name = "Abandoned";
}

export class TimeSlices {
  private stepMs = CALM_MS;
  private tellPrioritised!: () => void;
  private readonly prioritised = new Promise<void>((tell) => {
    this.tellPrioritised = tell;
  });
  private isOver = false;
  private readonly loads: Promise<unknown>[] = [];
  private startedAt = 0;

  /** The player now waits for the result: uses longer tasks and no longer waits for idle time. */
  prioritise(): void {
    this.stepMs = PRIORITISED_MS;
    this.tellPrioritised();
  }

  get isPrioritised(): boolean {
    return this.stepMs === PRIORITISED_MS;
  }

  /** Ends everything that uses these slices: its next `pause` throws `Abandoned`. */
  abandon(): void {
    this.isOver = true;
  }

  /** Limits the parallel downloads, so that the sign-in isn't slowed down. No limit after `prioritise`. */
  async follow(load: Promise<unknown>): Promise<void> {
    this.loads.push(load);
    if (this.loads.length === LOADS_AT_ONCE) await Promise.race([this.loads.shift(), this.prioritised]);
    await this.pause();
  }

  async run<T>(steps: Steps<T>): Promise<T> {
    for (;;) {
      await this.pause();
      const step = steps.next();
      if (step.done) return step.value;
    }
  }

  /** Call it between two steps. It waits only if the current task has lasted long enough. */
  async pause(): Promise<void> {
    if (performance.now() - this.startedAt >= this.stepMs) {
      await (this.isPrioritised ? yieldToBrowser() : Promise.race([whenIdle(), this.prioritised]));
      this.startedAt = performance.now();
    }
    if (this.isOver) throw new Abandoned();
  }
}

/**
 * Resolves when the browser has nothing more important to do, such as handling input or the sign-in's answers. Browsers
 * that can't tell just get a pause.
 */
function whenIdle(): Promise<void> {
  const hasTasks = typeof scheduler === "object";
  if (document.hidden || !(hasTasks || typeof requestIdleCallback === "function")) return yieldToBrowser();
  return new Promise((done) => {
    const timeout = LONGEST_REST_MS;
    if (!hasTasks) return requestIdleCallback(() => done(), { timeout });
    // Not `requestIdleCallback`: on an idle page it is called only every 50 ms.
    void scheduler.postTask(done, { priority: "background" });
    setTimeout(done, timeout);
  });
}
