/**
 * How a feature hears from players. A file in `features/` is found by itself; it says which messages it answers and
 * what happens in the world that concerns it:
 *
 * ```ts
 * on("lockItem", record({ uid: id, locked: flag }), (player, { uid, locked }) => {
 *   const item = player.character.bag.find((slot) => slot?.uid === uid);
 *   if (!item) return refused("Eşya çantanda değil");
 *   item.locked = locked;
 *   return done();
 * });
 * when("joined", (player) => player.send("hints", { seen: [] }));
 * ```
 *
 * A payload reaches the handler only after its check. The answer goes out as `result` with the `action` that the client
 * waits for, after a fresh `self` when it is good. A handler that answers later, or by a view of its own, returns
 * nothing.
 */

import { actionOf } from "#shared/protocol/action-of";
import type { ClientMessages } from "#shared/protocol/messages";
import { BadPayload, type Check } from "../checks";
import { type AnswerTo, refused } from "./answers";
import type { Player } from "./player";

type Type = keyof ClientMessages;

interface Handler {
  check: Check<unknown>;
  handle(player: Player, payload: unknown): ReturnType<typeof refused> | undefined;
}

/** By the message that they answer. */
export const handlers = new Map<string, Handler>();

// biome-ignore lint/suspicious/noConfusingVoidType: a handler without an answer has no return at all
type Handled<T extends Type> = AnswerTo<T> | void;

export function on<T extends Type>(
  type: T,
  check: Check<ClientMessages[T]>,
  handle: (player: Player, payload: ClientMessages[T]) => Handled<T>,
): void {
  if (handlers.has(type)) throw new Error(`Two features answer ${type}`);
  handlers.set(type, { check, handle: handle as Handler["handle"] });
}

export function dispatch(player: Player, type: string, payload: unknown): void {
  const handler = handlers.get(type);
  if (!handler || player.leaving) return;
  try {
    const answer = handler.handle(player, handler.check(payload));
    if (!answer) return;
    if (answer.ok) player.changed();
    player.send("result", { action: actionOf(type), ...answer });
  } catch (error) {
    if (error instanceof BadPayload) {
      console.warn(`${type}: payload refused`);
      return;
    }
    console.error(error);
    player.send("result", {
      action: actionOf(type),
      ...refused("Sunucuda bir şeyler ters gitti. Biraz sonra yeniden dene."),
    });
  }
}
