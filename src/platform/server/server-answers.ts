import { ApiError, ServerApi } from "./server-api";

/** How many seconds each attempt waits for the answer. They get longer, because the line may just be slow. */
const ATTEMPTS_S = [4, 8, 16];
const ATTEMPT_GAP_MS = 2000;

/**
 * Whether the failure is an answer of the server, such as a refusal. A reload then works, and the new page tells more.
 */
export function isAnswer(failure: unknown): boolean {
  return failure instanceof ApiError && failure.status !== 0;
}

/** False if no attempt was answered. `mayRefuse`: an error from the server also counts as an answer. */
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
