import type { PendingRequests } from "./pending-requests";
import { REQUEST_RULES } from "./request-rules";
import type { Request, Send } from "./room-link";

/** Sends all requests of the player. Those that need an answer are remembered in `pending` until it arrives. */
export function guardedSend(pending: PendingRequests, send: Send): Request {
  return (type, payload) => {
    const rule = REQUEST_RULES[type];
    if (rule) return pending.begin(type, payload, rule, performance.now());
    send(type, payload as never);
    return true;
  };
}
