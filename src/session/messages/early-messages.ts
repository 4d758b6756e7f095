/**
 * The server sends messages right after the join, but most windows are built only when the map has loaded. Until all
 * windows are there, messages are kept, queued or dropped.
 */
import { reportOnce } from "#platform/page/error-reports";
import type { WorldRoom } from "#platform/server/room-link";
import type { ServerMessages } from "#shared/protocol/messages";
import type { ActionResult } from "#shared/protocol/results";

/**
 * `keep`: keeps only the latest message, because each is a complete view. `queue`: keeps all in the order of arrival.
 * `drop`: drops messages that arrive before their handler is registered.
 */
type Policy = "keep" | "queue" | "drop";

/** Not buffered here: their handlers run from the start, because they also do things that need no window. */
type SessionMessages = "self" | "result" | "farPlayers" | "kicked" | "teleport";
type FightMessages = "damage" | "cast" | "mount" | "pet" | "buff" | "bossCast" | "bossCastEnd";
/** Not buffered here: these windows buffer their messages themselves. */
type MailMessages = "mail" | "mailNotice";
type ProgressMessages =
  "daily" | "achievements" | "leaderboards" | "achievementUnlocked" | "progressNotice" | "progressResult";

export type RoutedMessages = Omit<ServerMessages, SessionMessages | FightMessages | MailMessages | ProgressMessages> & {
  /** Not a message type of the server: a `result` that belongs to the social controller. */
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

/** `arrivedAt`: page clock. Durations in a message count from then, not from when the handler gets it. */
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

  /** Registers the handlers of a window. */
  route(handlers: Handlers): void {
    Object.assign(this.handlers, handlers);
    this.routes.push(handlers);
  }

  /** Called when all windows are built: hands out the waiting messages; from then on each is handled on arrival. */
  open(): void {
    this.isOpen = true;
    for (const handlers of this.routes) {
      for (const { type, payload, arrivedAt } of this.waiting) {
        try {
          (handlers[type] as ((payload: unknown, arrivedAt: number) => void) | undefined)?.(payload, arrivedAt);
        } catch (failure) {
          reportOnce(`message: ${type}`, failure); // one bad message must not keep the player out of the world
        }
      }
    }
    this.waiting = [];
    for (const type of Object.keys(POLICIES)) if (!(type in this.handlers)) reportOnce(`message: ${type}`, "no owner");
  }
}
