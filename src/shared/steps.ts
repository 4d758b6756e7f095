/**
 * Long work that can pause at every `yield`, so that the caller decides for how long it blocks the page. The server has
 * no page to keep responsive, and finishes it at once.
 */

export type Steps<T> = Generator<undefined, T, undefined>;

export function finish<T>(steps: Steps<T>): T {
  for (;;) {
    const step = steps.next();
    if (step.done) return step.value;
  }
}
