import { reportOnce } from "#platform/page/error-reports";

/** `now` and `dt` as `startFrames` counts them. */
type FramePart = (now: number, dt: number) => void;
export type FrameParts = Readonly<Record<string, FramePart>>;

/** Ms after which a frame that nobody sees goes on in the next one: the first makes much that later ones only use. */
const LONGEST_MS = 30;

/**
 * Runs the parts of a frame in their order. The engine asks for the next frame only after a whole one, so a part that
 * fails must not end it: the screen would freeze while the character walks on.
 */
export function inTurn(parts: FrameParts, isHidden = () => false): (now: number, dt: number) => void {
  const names = Object.keys(parts);
  const runs = Object.values(parts);
  let next = 0;
  return (now, dt) => {
    const pausesAt = isHidden() ? performance.now() + LONGEST_MS : Number.POSITIVE_INFINITY;
    do {
      runPart(names[next]!, runs[next]!, now, dt);
      next = (next + 1) % runs.length;
    } while (next > 0 && performance.now() < pausesAt);
  };
}

/** @frame What fails in it is told, and all else goes on. */
export function runPart(name: string, run: FramePart, now: number, dt: number): void {
  try {
    run(now, dt);
  } catch (failure) {
    reportOnce(`frame: ${name}`, failure);
  }
}
