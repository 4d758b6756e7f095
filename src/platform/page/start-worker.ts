import { IN_NATIVE_SHELL } from "#platform/native-bridge";

/** Null where the page has to do the work itself: the app serves its files to the page alone. */
export function startWorker(start: () => Worker): Worker | null {
  if (typeof Worker !== "function" || IN_NATIVE_SHELL) return null;
  try {
    return start();
  } catch {
    return null;
  }
}
