import { guardedSend } from "./guarded-send";
import { PendingRequests } from "./pending-requests";
import type { Request, Send } from "./room-link";

/**
 * Requests for tests without a server. `hear` gets each message. After each answer, a new `self` view counts as
 * received.
 */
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
