import { guardedSend } from "./guarded-send";
import { PendingRequests } from "./pending-requests";
import type { Request, Send } from "./room-link";

/** The way to a server that a test plays: it hears what goes out, and sends the own view after each answer. */
export function testRequests(hear: Send): { pending: PendingRequests; send: Request } {
  const line = {
    send: hear,
    ping: (answered: () => void) => answered(),
    isOpen: () => true,
  };
  const pending = new PendingRequests(line, { tell() {}, refuse() {} });
  const resolve = pending.resolve.bind(pending);
  pending.resolve = (action, ok) => {
    const request = resolve(action, ok);
    pending.onView();
    return request;
  };
  return { pending, send: guardedSend(pending, hear) };
}
