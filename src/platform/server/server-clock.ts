/**
 * The server's clock. Times that the server sends are compared with it, because some devices' clocks are an hour off.
 */

import type { ServerTime } from "#shared/protocol/words";

/** Server clock minus `Date.now()`, ms. */
let ahead = 0;

export function setServerClock(now: ServerTime): void {
  ahead = now - Date.now();
}

export function serverNow(): ServerTime {
  return Date.now() + ahead;
}
