const LOOK_EVERY_MS = 1000;

/**
 * A timeout for requests: a connection can die without an error. It counts ticks of a timer instead of comparing clock
 * times: while the page is suspended or busy it can't read answers, so that time must not count.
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
