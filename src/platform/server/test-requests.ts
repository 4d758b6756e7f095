import { guardedSend } from "./guarded-send";
import { PendingRequests } from "./pending-requests";
import type { Request, Send } from "./room-link";

/** The way to a server that a test plays: it hears what goes out, and every ping is answered. */
export function testRequests(hear: Send): { pending: PendingRequests; send: Request } {
  const line = { send: hear, ping: (answered: () => void) => answered(), isOpen: () => true };
  const pending = new PendingRequests(line, () => {});
  return { pending, send: guardedSend(pending, hear) };
}
