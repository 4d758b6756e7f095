/**
 * For tests: makes the game server behave like another one could. It still keeps the protocol, but changes what the
 * protocol leaves open: views come late and in another order, messages that a broken line lost are not repeated, the
 * room's state is updated seldom. Import it before the server.
 */
import type { Client } from "@colyseus/core";
import { vi } from "vitest";
import type { ServerMessages } from "#shared/protocol/messages";
import type { ActionName, ActionResult } from "#shared/protocol/results";
import { namedRng } from "#shared/random/rng";
import type { WorldRoom } from "../server/room/world-room";

export interface Habits {
  /** Longest delay in ms between a change and the own view that shows it. With 0 the view comes before the answer. */
  viewLate: number;
  /** When a player reconnects, sends the messages that were lost, and again the state of whatever still runs. */
  repeats: boolean;
  /** Delay in ms of the first own view after a player reconnects, as if it came from a database. */
  returnLate: number;
  /** Sends own views every second, even if nothing has changed. */
  chatters: boolean;
  /** Answers also requests whose effect the own view shows, and sends views that show nothing new. */
  answersAll: boolean;
  /** Longest delay in ms of some answers, so that others overtake them. Answers to the same action keep their order. */
  answerLate: number;
  /** Ms between two updates of the room's state. */
  pace: number;
}

export const OUR_HABITS: Readonly<Habits> = {
  viewLate: 0,
  repeats: true,
  returnLate: 0,
  chatters: false,
  answersAll: true,
  answerLate: 0,
  pace: 50,
};

/** May be changed at any time. */
export const habits: Habits = { ...OUR_HABITS };

/** The request that the server is handling right now, and the player who sent it. */
export const handling: { type: string; of: object | null } = { type: "", of: null };

/** The last message of each type that the server has sent to a player, whether it arrived or not. */
export const saidTo = new Map<string, Partial<ServerMessages>>();

/** Actions whose success shows in the window, so that the client needs no answer to it. */
const SHOWN: ReadonlySet<ActionName> = new Set(["guildDeposit", "guildWithdraw", "storage"]);

vi.mock("../server/room/player", async (original) => {
  const real = await original<typeof import("../server/room/player")>();
  class Player extends real.Player {
    private ownView: OwnView = { notBefore: 0, due: null };
    /** An answer was lost, because the line was down or the room had not yet noticed that it was back. */
    private hasMissedAnswer = false;

    constructor(...about: ConstructorParameters<typeof real.Player>) {
      super(...about);
      speakByHabit(this, this.client, this.ownView);
      saidTo.set(this.character.name, {});
    }

    override send<T extends keyof ServerMessages>(type: T, payload: ServerMessages[T]): void {
      Object.assign(saidTo.get(this.character.name)!, { [type]: payload });
      if (!this.isForgotten) super.send(type, payload);
    }

    override changed(): void {
      if (handling.of === this) {
        this.ownView.notBefore = 0;
        this.hasMissedAnswer ||= this.isLost;
      }
      if (!this.isForgotten) super.changed();
    }

    override show<T extends keyof ServerMessages>(type: T, payload: ServerMessages[T]): void {
      const said = saidTo.get(this.character.name)!;
      const isNews = JSON.stringify(said[type]) !== JSON.stringify(payload);
      Object.assign(said, { [type]: payload });
      if (isNews || habits.answersAll || !/^storage(Sort|Move)$/.test(handling.type)) super.show(type, payload);
    }

    override comeBack(client: Client): void {
      const notBefore = this.hasMissedAnswer ? 0 : performance.now() + habits.returnLate;
      this.ownView.due = null; // this view was meant for the lost connection
      this.ownView = { notBefore, due: null };
      this.hasMissedAnswer = false;
      speakByHabit(this, client, this.ownView);
      if (habits.repeats) {
        super.comeBack(client);
        return;
      }
      this.client = client;
      this.isLost = false;
      this.hearMissed();
    }

    /**
     * Whether a message is lost with the line. Not while a request is handled: its sender is back, though the room
     * hasn't noticed.
     */
    private get isForgotten(): boolean {
      return !habits.repeats && this.isLost && handling.of !== this;
    }
  }
  return { ...real, Player };
});

vi.mock("../server/room/events", async (original) => {
  const real = await original<typeof import("../server/room/events")>();
  const happened: typeof real.happened = (event, ...about) => {
    if (event === "second" && habits.chatters) {
      const [{ players }] = about as unknown as [WorldRoom];
      for (const player of players.values()) player.changed();
    }
    if (event !== "returned" || habits.repeats) real.happened(event, ...about);
  };
  return { ...real, happened };
});

interface OwnView {
  /**
   * No view before this time, in `performance.now()`. Set when the player reconnects, cleared by the player's next
   * request.
   */
  notBefore: number;
  /** A delayed view. Dropped when the line breaks, because it would be out of date afterwards. */
  due: unknown;
}

function speakByHabit(player: Readonly<{ isLost: boolean }>, client: Client, ownView: OwnView): void {
  const send = client.send.bind(client) as (type: string, payload: unknown, options?: object) => void;
  const showView = () => {
    if (ownView.due && !player.isLost) send("self", ownView.due);
    ownView.due = null;
  };
  const say = (type: string, payload: unknown, options?: object) => {
    const late = Math.max(ownView.notBefore - performance.now(), Math.random() * habits.viewLate);
    if (type === "self" && late > 0) {
      ownView.due = payload;
      setTimeout(showView, late);
      return;
    }
    if (type === "self") ownView.due = null; // this one is newer
    const { ok, action } = payload as ActionResult;
    if (type === "result" && ok && !habits.answersAll && SHOWN.has(action)) return;
    const wait = type === "result" || type === "storage" ? answerLate(action ?? type) : 0;
    if (wait > 0) setTimeout(() => send(type, payload, options), wait);
    else send(type, payload, options);
  };
  client.send = say as Client["send"];
}

/** The same delay for all answers to an action, so that they keep their order. */
function answerLate(action: string): number {
  const share = namedRng(habits.answerLate, action)();
  return share < 0.5 ? 0 : share * habits.answerLate;
}
