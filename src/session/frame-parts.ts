import { reportOnce } from "#platform/page/error-reports";

/** `now` and `dt` as `startFrames` counts them. */
export type FrameParts = Readonly<Record<string, (now: number, dt: number) => void>>;

/**
 * Runs the parts of a frame in their order. The engine asks for the next frame only after a whole one, so a part that
 * fails must not end it: the screen would freeze while the character walks on.
 */
export function inTurn(parts: FrameParts): (now: number, dt: number) => void {
  const names = Object.keys(parts);
  const runs = Object.values(parts);
  return (now, dt) => {
    for (let i = 0; i < runs.length; i++) {
      try {
        runs[i]!(now, dt);
      } catch (failure) {
        reportOnce(`frame: ${names[i]}`, failure);
      }
    }
  };
}
