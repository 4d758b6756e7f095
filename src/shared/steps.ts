/**
 * Long work that can pause at every `yield`, so that whoever runs it decides how long the page stands still. The server,
 * which has nobody waiting, finishes it at once.
 */

export type Steps<T> = Generator<undefined, T, undefined>;

export function finish<T>(steps: Steps<T>): T {
  for (;;) {
    const step = steps.next();
    if (step.done) return step.value;
  }
}
