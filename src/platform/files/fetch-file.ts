/** Whole files over a line that can die without a word. */

/**
 * Ms without news from any file. One alone may be silent for longer: on a slow line it waits until the others are
 * through.
 */
const SILENCE_MS = 20_000;
/** For news that has come while the thread was busy. */
const LAST_CHANCE_MS = 1000;

const underway = new Set<AbortController>();
let silence: ReturnType<typeof setTimeout> | undefined;

/** Asks once more for a file that never comes or stops in the middle, then fails. */
export async function fetchFile(url: string, priority: RequestPriority, isSecond = false): Promise<ArrayBuffer> {
  const request = new AbortController();
  underway.add(request);
  hear();
  try {
    const response = await fetch(url, { priority, signal: request.signal });
    if (!response.ok) throw new Error(`HTTP ${response.status}`);
    const parts = new TransformStream<Uint8Array, Uint8Array<ArrayBuffer>>({
      transform(part, whole) {
        hear();
        whole.enqueue(part as Uint8Array<ArrayBuffer>);
      },
    });
    return await new Response(response.body?.pipeThrough(parts)).arrayBuffer();
  } catch (failure) {
    if (isSecond || !request.signal.aborted) throw failure;
  } finally {
    underway.delete(request);
    hear();
  }
  return fetchFile(url, priority, true);
}

function hear(): void {
  clearTimeout(silence);
  if (underway.size === 0) return;
  silence = setTimeout(() => {
    silence = setTimeout(giveUp, LAST_CHANCE_MS);
  }, SILENCE_MS);
}

function giveUp(): void {
  for (const request of underway) request.abort();
}
