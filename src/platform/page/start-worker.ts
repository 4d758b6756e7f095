import { IN_NATIVE_SHELL } from "#platform/native-bridge";
import { abortAfter } from "#platform/server/abort-after";

const SCRIPT_WITHIN_S = 20;

/**
 * Returns null if the page has to do the work itself, as inside the app, where workers can't load files. The worker's
 * script has to call `servePage`, which sends a first message. Browsers wait for a script for ever, so a worker that
 * stays silent is stopped, and its `onerror` is called.
 */
export function startWorker(start: () => Worker): Worker | null {
  if (typeof Worker !== "function" || IN_NATIVE_SHELL) return null;
  try {
    const worker = start();
    const script = abortAfter(SCRIPT_WITHIN_S);
    script.onabort = () => {
      worker.terminate();
      worker.onerror?.(new ErrorEvent("error"));
    };
    const greet = (greeting: Event) => {
      greeting.stopImmediatePropagation(); // the caller's listener expects only results
      script.onabort = null;
    };
    worker.addEventListener("message", greet, { once: true });
    return worker;
  } catch {
    return null;
  }
}

/**
 * Starts a worker, sends it one message and returns its answer; null if the page has to do the work itself. `given`:
 * objects that are transferred to the worker, because copying pictures would be slow.
 */
export async function askWorker<Answer>(
  start: () => Worker,
  question: unknown,
  given: Transferable[] = [],
): Promise<Answer | null> {
  const worker = startWorker(start);
  if (!worker) return null;
  const answer = new Promise<Answer | null>((resolve) => {
    worker.onmessage = ({ data }: MessageEvent<Answer>) => resolve(data);
    worker.onerror = () => resolve(null);
    worker.postMessage(question, given);
  });
  return answer.finally(() => worker.terminate());
}
