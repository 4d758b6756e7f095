import { ApiError, ServerApi } from "./server-api";

/** Seconds for the server's answer at each attempt: some lines are only slow, above all when they are opened. */
const ATTEMPTS_S = [4, 8, 16];
const ATTEMPT_GAP_MS = 2000;

/** It may have refused: then the page can be loaded anew all the same, and tells more. */
export function isAnswer(failure: unknown): boolean {
  return failure instanceof ApiError && failure.status !== 0;
}

/** False when it has not answered at any attempt. `mayRefuse`: nobody waits until it is well again. */
export async function serverAnswers({ mayRefuse }: { mayRefuse: boolean }): Promise<boolean> {
  for (const seconds of ATTEMPTS_S) {
    try {
      await ServerApi.status(seconds);
      return true;
    } catch (failure) {
      if (mayRefuse && isAnswer(failure)) return true;
      await new Promise((resolve) => setTimeout(resolve, ATTEMPT_GAP_MS));
    }
  }
  return false;
}
