/** Shares the page's thread between a long build and the player, who may be typing meanwhile. */

import type { Steps } from "#shared/steps";
import { yieldToBrowser } from "./yield-to-browser";

/** Ms without an answer. A letter that waits for one step appears at once; a loading screen only has to move. */
const CALM_MS = 16;
const HURRIED_MS = 40;

const LOADS_AT_ONCE = 4;

/** Else a page that never rests would never get on. */
const LONGEST_REST_MS = 300;

/** Why a build ended that nobody wants any more. */
export class Abandoned extends Error {
  override readonly name = "Abandoned";
}

export class TimeSlices {
  private stepMs = CALM_MS;
  private tellHurry!: () => void;
  private readonly hurried = new Promise<void>((tell) => {
    this.tellHurry = tell;
  });
  private isOver = false;
  private readonly loads: Promise<unknown>[] = [];
  private startedAt = 0;

  /** From now on somebody waits for the end of it. */
  prioritise(): void {
    this.stepMs = HURRIED_MS;
    this.tellHurry();
  }

  get isPrioritised(): boolean {
    return this.stepMs === HURRIED_MS;
  }

  /** Whatever runs at this pace fails with `Abandoned` instead of going on. */
  abandon(): void {
    this.isOver = true;
  }

  /** Only some files at a time, unless somebody waits: the sign-in needs the line, too. */
  async follow(load: Promise<unknown>): Promise<void> {
    this.loads.push(load);
    if (this.loads.length === LOADS_AT_ONCE) await Promise.race([this.loads.shift(), this.hurried]);
    await this.pause();
  }

  async run<T>(steps: Steps<T>): Promise<T> {
    for (;;) {
      await this.pause();
      const step = steps.next();
      if (step.done) return step.value;
    }
  }

  /** Between two steps; waits only when the time for them is used up. */
  async pause(): Promise<void> {
    if (performance.now() - this.startedAt >= this.stepMs) {
      await (this.isPrioritised ? yieldToBrowser() : Promise.race([whenIdle(), this.hurried]));
      this.startedAt = performance.now();
    }
    if (this.isOver) throw new Abandoned();
  }
}

/** After everything that the player has asked for, such as the answers of the sign-in. Not every browser tells. */
function whenIdle(): Promise<void> {
  const hasTasks = typeof scheduler === "object";
  if (document.hidden || !(hasTasks || typeof requestIdleCallback === "function")) return yieldToBrowser();
  return new Promise((done) => {
    const timeout = LONGEST_REST_MS;
    if (!hasTasks) return requestIdleCallback(() => done(), { timeout });
    void scheduler.postTask(done, { priority: "background" }); // a page that rests has idle time only every 50 ms
    setTimeout(done, timeout);
  });
}
