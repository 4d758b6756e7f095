/** All of this runs in the page: a tab in the background gets messages, but no frames. */

interface Sleeper {
  missed: FrameRequestCallback[];
  nextFrame: typeof requestAnimationFrame;
}
type Sleeping = typeof globalThis & { sleeper: Sleeper };

export function fallAsleep(): void {
  const missed: FrameRequestCallback[] = [];
  Object.assign(window, { sleeper: { missed, nextFrame: window.requestAnimationFrame } });
  window.requestAnimationFrame = (draw) => missed.push(draw);
  Object.defineProperty(document, "hidden", { value: true, configurable: true });
  document.dispatchEvent(new Event("visibilitychange"));
}

/** Puts the clock of the page forward. */
export function passTime(ms: number): void {
  const now = performance.now.bind(performance);
  performance.now = () => now() + ms;
}

/** Returns after the first frame. */
export function wakeUp(): Promise<void> {
  const { missed, nextFrame } = (window as unknown as Sleeping).sleeper;
  window.requestAnimationFrame = nextFrame;
  Object.defineProperty(document, "hidden", { value: false, configurable: true });
  document.dispatchEvent(new Event("visibilitychange"));
  for (const draw of missed) nextFrame(draw);
  return new Promise((drawn) => nextFrame(() => drawn()));
}
