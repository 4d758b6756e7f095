/** Downloads complete files, and notices when the connection has died without an error. */

/**
 * If no file at all receives data for this long (ms), all requests are aborted. A single file may wait longer: on a
 * slow line, the others come first.
 */
const SILENCE_MS = 20_000;
/** Extra time before the abort: after a busy period, received data may still be queued. */
const LAST_CHANCE_MS = 1000;
/** Pause before the second attempt: the connection may be back by then. */
const PAUSE_MS = 2000;

const underway = new Set<AbortController>();
let silence: ReturnType<typeof setTimeout> | undefined;

/** Retries once if the file doesn't arrive or the connection breaks. Fails at once if the server refuses the file. */
export async function fetchFile(url: string, priority: RequestPriority, isSecond = false): Promise<ArrayBuffer> {
  const request = new AbortController();
  let isRefused = false;
  underway.add(request);
  hear();
  try {
    const response = await fetch(url, { priority, signal: request.signal });
    isRefused = !response.ok;
    if (isRefused) throw new Error(`HTTP ${response.status}`);
    const parts = new TransformStream<Uint8Array, Uint8Array<ArrayBuffer>>({
      transform(part, whole) {
        hear();
        whole.enqueue(part as Uint8Array<ArrayBuffer>);
      },
    });
    return await new Response(response.body?.pipeThrough(parts)).arrayBuffer();
  } catch (failure) {
    if (isSecond || isRefused) throw failure;
  } finally {
    underway.delete(request);
    hear();
  }
  await new Promise((again) => setTimeout(again, PAUSE_MS));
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
