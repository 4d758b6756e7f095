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
