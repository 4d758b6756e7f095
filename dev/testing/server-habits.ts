/**
 * For tests: the game server as another one could be. It keeps what the client was promised, and breaks what is only a
 * habit of ours: views come late and in another order, a break is not made good, the room's state comes seldom. Import it
 * before the server.
 */
import type { Client } from "@colyseus/core";
import { vi } from "vitest";
import type { ServerMessages } from "#shared/protocol/messages";
import type { ActionName, ActionResult } from "#shared/protocol/results";
import { namedRng } from "#shared/random/rng";
import type { WorldRoom } from "../server/room/world-room";

export interface Habits {
  /** Ms from a change to the own view of it, at most; 0: the view comes before the answer. */
  viewLate: number;
  /** What was said to a dead line is said again when it is back, and all that still runs is told anew. */
  repeats: boolean;
  /** Ms from a player's return to the own view that tells of it: the database has to be asked first. */
  returnLate: number;
  /** Own views also come every second, whether anything has changed or not. */
  chatters: boolean;
  /** What a view shows is answered as well, and a view that shows nothing new comes, too. */
  answersAll: boolean;
  /** Ms that some answers wait for the database, at most, while others overtake them. Those of an action keep their order. */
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

/** Change them at any time. */
export const habits: Habits = { ...OUR_HABITS };

/** The request that the server handles right now, and whose; told by who passes them on. */
export const handling: { type: string; of: object | null } = { type: "", of: null };

/** Of each kind what the server has said last to a player, heard or not. */
export const saidTo = new Map<string, Partial<ServerMessages>>();

/** For these the player sees what came of it; only a refusal has to be put into words. */
const SHOWN: ReadonlySet<ActionName> = new Set(["guildDeposit", "guildWithdraw", "storage"]);

vi.mock("../server/room/player", async (original) => {
  const real = await original<typeof import("../server/room/player")>();
  class Player extends real.Player {
    private readonly ownView: OwnView = { notBefore: 0, due: null };
    /** To a request that was handled while the line was lost, or before the room has noticed the return. */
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
      Object.assign(this.ownView, { notBefore, due: null });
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

    /** Said to a dead line. But whoever asks is back already, before the room has noticed. */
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
  /** Page clock. Set by a return, and lifted as soon as the player has done something. */
  notBefore: number;
  /** Waits to be sent. It is lost with the line, for on a new one it would tell what is no longer so. */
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

/** Always the same for an action. */
function answerLate(action: string): number {
  const share = namedRng(habits.answerLate, action)();
  return share < 0.5 ? 0 : share * habits.answerLate;
}
