import { ServerApi } from "./server-api";

/** Seconds for the server's answer at each attempt: some lines are only slow, above all when they are opened. */
const ATTEMPTS_S = [4, 8, 16];
const ATTEMPT_GAP_MS = 2000;

/**
 * Whether the page can be loaded anew: without a network the browser would put its own error page in place of the game,
 * and the app has no way back from there.
 */
export async function serverAnswers(): Promise<boolean> {
  for (const seconds of ATTEMPTS_S) {
    try {
      await ServerApi.status(seconds);
      return true;
    } catch {
      await new Promise((resolve) => setTimeout(resolve, ATTEMPT_GAP_MS));
    }
  }
  return false;
}
