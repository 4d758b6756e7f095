/** Whole files over a line that can die without a word. */

/**
 * Ms without news from any file. One alone may be silent for longer: on a slow line it waits until the others are
 * through.
 */
const SILENCE_MS = 20_000;
/** For news that has come while the thread was busy. */
const LAST_CHANCE_MS = 1000;
/** A line that broke off may be back by then. */
const PAUSE_MS = 2000;

const underway = new Set<AbortController>();
let silence: ReturnType<typeof setTimeout> | undefined;

/** Asks once more for a file that never comes, or whose line breaks off, then fails. At once where the server refuses it. */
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
