/** The server's clock: things run out by it, and some devices' clocks are an hour off. */

import type { ServerTime } from "#shared/protocol/words";

/** Milliseconds by which it is ahead of `Date.now()`. */
let ahead = 0;

export function setServerClock(now: ServerTime): void {
  ahead = now - Date.now();
}

export function serverNow(): ServerTime {
  return Date.now() + ahead;
}
