import { guardedSend } from "./guarded-send";
import { PendingRequests } from "./pending-requests";
import type { Request, Send } from "./room-link";

/** The way to a server that a test plays: it hears what passes the guard, and every ping is answered. */
export function testRequests(hear: Send): { pending: PendingRequests; send: Request } {
  const pending = new PendingRequests((answered) => answered());
  return { pending, send: guardedSend(pending, hear) };
}
