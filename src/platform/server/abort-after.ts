const LOOK_EVERY_MS = 1000;

/**
 * Aborts after so many seconds: a line can die without a word, and nobody shall wait for ever. They are counted, not
 * measured: a page that slept or was busy has not listened, and what arrived meanwhile is still to be read.
 */
export function abortAfter(seconds: number): AbortSignal {
  const waiting = new AbortController();
  let looks = 0;
  const listening = setInterval(() => {
    if (++looks < seconds) return;
    clearInterval(listening);
    waiting.abort();
  }, LOOK_EVERY_MS);
  return waiting.signal;
}
