import { reportOnce } from "#platform/page/error-reports";

/** `now`: page clock, ms. `dt`: seconds since the last frame, limited. */
type FramePart = (now: number, dt: number) => void;
export type FrameParts = Readonly<Record<string, FramePart>>;

/**
 * Behind the loading screen, a frame that takes longer than this continues in the next one: the first frames create
 * many objects, and would block the page.
 */
const LONGEST_MS = 30;

/**
 * Runs the parts of a frame in their order. An error in one part must not end the frame: the engine would not request
 * the next one, and the picture would freeze while the character walks on.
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

/** @frame Reports an error of this part instead of throwing it, so that the other parts go on. */
export function runPart(name: string, run: FramePart, now: number, dt: number): void {
  try {
    run(now, dt);
  } catch (failure) {
    reportOnce(`frame: ${name}`, failure);
  }
}
