/**
 * For tests: the game server as another one could be. It keeps what the client was promised, and breaks what is only a
 * habit of ours: views come late and in another order, a break is not made good, the room's state comes seldom. Import it
 * before the server.
 */
import type { Client } from "@colyseus/core";
import { vi } from "vitest";
import type { ServerMessages } from "#shared/protocol/messages";
import type { ActionName, ActionResult } from "#shared/protocol/results";

export interface Habits {
  /** Ms from a change to the own view of it, at most; 0: the view comes before the answer. */
  viewLate: number;
  /** What was said to a dead line is said again when it is back, and all that still runs is told anew. */
  repeats: boolean;
  /** What a view shows is answered as well. */
  answersAll: boolean;
  /** Ms between two updates of the room's state. */
  pace: number;
}

export const OUR_HABITS: Readonly<Habits> = { viewLate: 0, repeats: true, answersAll: true, pace: 50 };

/** Change them at any time. */
export const habits: Habits = { ...OUR_HABITS };

/** Of each kind what the server has said last to a player, heard or not. */
export const saidTo = new Map<string, Partial<ServerMessages>>();

/** For these the player sees what came of it; only a refusal has to be put into words. */
const SHOWN: ReadonlySet<ActionName> = new Set(["guildDeposit", "guildWithdraw", "storage"]);

vi.mock("../server/room/player", async (original) => {
  const real = await original<typeof import("../server/room/player")>();
  class Player extends real.Player {
    constructor(...about: ConstructorParameters<typeof real.Player>) {
      super(...about);
      speakByHabit(this.client);
      saidTo.set(this.character.name, {});
    }

    override send<T extends keyof ServerMessages>(type: T, payload: ServerMessages[T]): void {
      Object.assign(saidTo.get(this.character.name)!, { [type]: payload });
      super.send(type, payload);
    }

    override comeBack(client: Client): void {
      speakByHabit(client);
      if (!habits.repeats) Object.assign(this, { missed: [], viewDue: false });
      const { changed } = this;
      if (!habits.repeats) this.changed = () => {};
      super.comeBack(client);
      this.changed = changed;
    }
  }
  return { ...real, Player };
});

vi.mock("../server/room/events", async (original) => {
  const real = await original<typeof import("../server/room/events")>();
  const happened: typeof real.happened = (event, ...about) => {
    if (event !== "returned" || habits.repeats) real.happened(event, ...about);
  };
  return { ...real, happened };
});

function speakByHabit(client: Client): void {
  const send = client.send.bind(client) as (type: string, payload: unknown, options?: object) => void;
  let view: unknown = null;
  const showView = () => {
    if (view) send("self", view);
    view = null;
  };
  const say = (type: string, payload: unknown, options?: object) => {
    if (type === "self" && habits.viewLate > 0) {
      if (!view) setTimeout(showView, Math.random() * habits.viewLate);
      view = payload;
      return;
    }
    if (type === "self") view = null; // this one is newer
    const { ok, action } = payload as ActionResult;
    if (type !== "result" || !ok || habits.answersAll || !SHOWN.has(action)) send(type, payload, options);
  };
  client.send = say as Client["send"];
}
