import type { PendingRequests } from "./pending-requests";
import { REQUEST_RULES } from "./request-rules";
import type { Request, Send } from "./room-link";

/** The one way to the server for all that the player asks: what has to be answered is remembered until then. */
export function guardedSend(pending: PendingRequests, send: Send): Request {
  return (type, payload) => {
    const rule = REQUEST_RULES[type];
    if (rule) return pending.begin(type, payload, rule, performance.now());
    send(type, payload as never);
    return true;
  };
}
