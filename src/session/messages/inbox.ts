import { reportOnce } from "#platform/page/error-reports";
import type { WorldRoom } from "#platform/server/room-link";
import type { ServerMessages } from "#shared/protocol/messages";
import { fillMissingFields } from "#shared/protocol/missing-fields";

type Handler<T extends keyof ServerMessages> = (payload: ServerMessages[T]) => void;

/**
 * Receives all messages of the room. Fills in a message's missing fields once, then calls its handlers in the order of
 * registration. An error in one handler doesn't stop the next.
 */
export class Inbox {
  private readonly handlers: { [T in keyof ServerMessages]?: Handler<T>[] } = {};

  constructor(private readonly room: Pick<WorldRoom, "onMessage">) {}

  onMessage<T extends keyof ServerMessages>(type: T, handler: Handler<T>): void {
    const known: Handler<T>[] | undefined = this.handlers[type];
    if (known) {
      known.push(handler);
      return;
    }
    const handlers = [handler];
    Object.assign(this.handlers, { [type]: handlers });
    this.room.onMessage(type, (payload) => {
      fillMissingFields(type, payload);
      for (const handle of handlers) {
        try {
          handle(payload);
        } catch (failure) {
          reportOnce(`message: ${type}`, failure);
        }
      }
    });
  }
}
