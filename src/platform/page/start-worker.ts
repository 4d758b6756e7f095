import { IN_NATIVE_SHELL } from "#platform/native-bridge";
import { abortAfter } from "#platform/server/abort-after";

const SCRIPT_WITHIN_S = 20;

/**
 * Null where the page has to do the work itself: the app serves its files to the page alone. A worker first says
 * something by `servePage`, for browsers wait for its script for ever: one that stays silent ends like one without any.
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
      greeting.stopImmediatePropagation(); // whoever started it waits for results
      script.onabort = null;
    };
    worker.addEventListener("message", greet, { once: true });
    return worker;
  } catch {
    return null;
  }
}

/**
 * What a worker of its own has to say to one message; null where the page has to find it out itself. `given`: goes over to
 * the worker, since a copy of pictures would take long.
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
