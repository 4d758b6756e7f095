import { guardedSend } from "./guarded-send";
import { PendingRequests } from "./pending-requests";
import type { Request, Send } from "./room-link";

/** The way to a server that a test plays: it hears what goes out, answers every ping, and shows before it answers. */
export function testRequests(hear: Send): { pending: PendingRequests; send: Request } {
  const line = {
    send: hear,
    ping: (answered: () => void) => answered(),
    isOpen: () => true,
    isCatchingUp: () => false,
    isStill: () => false,
  };
  const pending = new PendingRequests(line, () => {});
  const resolve = pending.resolve.bind(pending);
  pending.resolve = (word, ok) => {
    pending.onView();
    return resolve(word, ok);
  };
  return { pending, send: guardedSend(pending, hear) };
}
