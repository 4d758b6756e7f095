/**
 * The server speaks at once, but most windows are built only when the map has loaded. Until all of them are there, what
 * comes is kept, queued or dropped.
 */
import { reportOnce } from "#platform/page/error-reports";
import type { WorldRoom } from "#platform/server/room-link";
import type { ServerMessages } from "#shared/protocol/messages";
import type { ActionResult } from "#shared/protocol/results";

/**
 * `keep`: the last one counts, a whole view. `queue`: each one counts, in the order of arrival. `drop`: it counts from
 * the moment on in which its owner is there.
 */
type Policy = "keep" | "queue" | "drop";

/** These have handlers of their own, because part of what they say counts at any time. */
type SessionMessages = "self" | "result" | "farPlayers" | "kicked" | "teleport";
type FightMessages = "damage" | "cast" | "mount" | "pet" | "buff" | "bossCast" | "bossCastEnd";
/** Two buffers of the windows' own. */
type MailMessages = "mail" | "mailNotice";
type ProgressMessages =
  "daily" | "achievements" | "leaderboards" | "achievementUnlocked" | "progressNotice" | "progressResult";

export type RoutedMessages = Omit<ServerMessages, SessionMessages | FightMessages | MailMessages | ProgressMessages> & {
  /** A `result` for the social controller. */
  socialResult: ActionResult;
};

const POLICIES: Readonly<Record<keyof RoutedMessages, Policy>> = {
  calendar: "keep",
  rest: "keep",
  season: "keep",
  wheel: "drop",
  wheelResult: "drop",
  autoHunt: "keep",
  autoPotion: "keep",
  social: "queue",
  guild: "queue",
  guildEvent: "queue",
  guildChat: "queue",
  rankings: "queue",
  profile: "queue",
  guildWar: "queue",
  guildWarEvent: "queue",
  guildWarLive: "keep",
  socialEvent: "queue",
  socialResult: "queue",
  whisper: "queue",
  party: "queue",
  partyEvent: "queue",
  partyChat: "queue",
  partyVitals: "queue",
  trade: "drop",
  tradeEvent: "drop",
  duel: "drop",
  duelEvent: "drop",
  bosses: "keep",
  channels: "keep",
  veins: "keep",
  hiddenSpot: "keep",
  travelCast: "drop",
  channelCast: "drop",
  events: "keep",
  dungeonPrompt: "drop",
  dungeonPromptEnd: "drop",
  dungeon: "keep",
  announce: "drop",
  arenaEvents: "keep",
  arena: "keep",
  playerAnnounce: "drop",
  chat: "drop",
  inspect: "drop",
  market: "drop",
  marketMine: "drop",
  storage: "drop",
  marketEvent: "queue",
  bossHeal: "drop",
  spell: "drop",
  status: "drop",
  bossShield: "drop",
  bossCombo: "drop",
  heal: "drop",
  stun: "drop",
  hints: "drop",
  emote: "drop",
};

/** `arrivedAt`: page clock; what a message says about its moment counts from there. */
export type Handlers = {
  [T in keyof RoutedMessages]?: (payload: RoutedMessages[T], arrivedAt: number) => void;
};

interface Waiting {
  type: keyof RoutedMessages;
  payload: unknown;
  arrivedAt: number;
}

export class EarlyMessages {
  private readonly handlers: Handlers = {};
  private readonly routes: Handlers[] = [];
  private waiting: Waiting[] = [];
  private isOpen = false;

  constructor(room: Pick<WorldRoom, "onMessage">) {
    for (const type of Object.keys(POLICIES) as (keyof RoutedMessages)[]) {
      if (type !== "socialResult") room.onMessage(type, (payload) => this.receive(type, payload as never));
    }
  }

  receive<T extends keyof RoutedMessages>(type: T, payload: RoutedMessages[T]): void {
    const arrivedAt = performance.now();
    const handler = this.handlers[type];
    if (handler && this.isOpen) {
      handler(payload, arrivedAt);
      return;
    }
    const policy = POLICIES[type];
    if (policy === "drop" && !handler) return;
    if (policy === "keep") this.waiting = this.waiting.filter((message) => message.type !== type);
    this.waiting.push({ type, payload, arrivedAt });
  }

  /** The owner of these types is there. */
  route(handlers: Handlers): void {
    Object.assign(this.handlers, handlers);
    this.routes.push(handlers);
  }

  /** So is everybody else: each owner gets what waited, the first one first, then everything as it comes. */
  open(): void {
    this.isOpen = true;
    for (const handlers of this.routes) {
      for (const { type, payload, arrivedAt } of this.waiting) {
        try {
          (handlers[type] as ((payload: unknown, arrivedAt: number) => void) | undefined)?.(payload, arrivedAt);
        } catch (failure) {
          reportOnce(`message: ${type}`, failure); // the world opens all the same
        }
      }
    }
    this.waiting = [];
    for (const type of Object.keys(POLICIES)) if (!(type in this.handlers)) reportOnce(`message: ${type}`, "no owner");
  }
}
