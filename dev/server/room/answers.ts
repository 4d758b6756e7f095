import type { ActionOf, ClientMessages } from "#shared/protocol/messages";
import type { ActionResult } from "#shared/protocol/results";

/** What a request comes to; the room adds the `action` that the client waits for. */
export type Answer = Omit<ActionResult, "action">;

export function refused(message: string): Answer {
  return { ok: false, message };
}

export function done(extra: Omit<Answer, "ok"> = {}): Answer {
  return { ok: true, ...extra };
}

/** Only messages that have an action can be answered. */
export type AnswerTo<T extends keyof ClientMessages> = [ActionOf<T>] extends [never] ? undefined : Answer | undefined;
