/**
 * What was asked of the server and is not over yet, in the order of asking: the one memory of it. The server answers in
 * that order, so an answer finds its request by its word alone and brings it back to whoever shows it.
 *
 * An answer tells that something has happened, the own view what. Either may come first, and until both are here the
 * player sees old places and old prices: nothing may be done by them.
 */
import { actionOf } from "#shared/protocol/action-of";
import type { ItemInstance } from "#shared/protocol/items";
import type { ClientMessages } from "#shared/protocol/messages";
import type { PendingKey } from "#shared/protocol/results";
import { ItemPayload } from "./item-payload";
import type { RequestRule } from "./request-rules";
import type { Payload, Send } from "./room-link";

/** A request as it went out. */
export type SentRequest = {
  [T in keyof ClientMessages]: {
    readonly type: T;
    readonly payload: ClientMessages[T];
    /** What its payload named, as it was when the player asked. */
    readonly items: readonly ItemInstance[];
    /** Page clock. */
    readonly sentAt: number;
  };
}[keyof ClientMessages];

interface Asked {
  readonly type: keyof ClientMessages;
  /** Of its answer. */
  readonly word: PendingKey;
  readonly rule: RequestRule;
  /** What tells it from others of its type. */
  readonly about: string;
  readonly items: readonly ItemInstance[];
  readonly ask: Payload<keyof ClientMessages>;
  /**
   * `cut`: out when the line broke. Its answer is lost, but for that to work which still goes on. `done`: what came of it
   * is still to be seen.
   */
  state: "waits" | "out" | "cut" | "done";
  /** When an own view came that may show it already. Page clock. */
  seenAt: number;
  /** That view may have been held up on the way, and then tells of something else. */
  isDoubtful: boolean;
  /** As it went out, once it has. */
  payload: unknown;
  sentAt: number;
}

export interface ServerLine {
  send: Send;
  /** The server answers it after all that was sent before; not when the line breaks meanwhile. */
  ping(answered: () => void): void;
  /** What is asked on a closed line goes out when it is back. False also in the moment before the break is noticed. */
  isOpen(): boolean;
  /** What arrives right now may have been held up on the way, and be older than what was asked. */
  isCatchingUp(): boolean;
  /** Nothing moves in the world: then every message comes after a pause, and none was held up. */
  isStill(): boolean;
}

const NEVER = -Infinity;
const TIMEOUT_MS = 8000;
const PING_EVERY_MS = 1000;
/** A view that shows a request comes right before its answer, if not after it. An older one told of something else. */
const SEEN_BEFORE_MS = 150;
/** Not every request changes something, and then there may be no view of it. */
const SEEN_WITHIN_MS = 2500;
/** After a break, if the server sends no view by itself: it may have to look the player up first. */
const SEEN_AGAIN_WITHIN_MS = 5000;
/** What a view alone may answer, or nothing if it has changed nothing, shall not hold up the whole bag. */
const QUIET_MS = 1000;

export class PendingRequests {
  private requests: Asked[] = [];
  private readonly listeners: (() => void)[] = [];
  private readonly lossListeners: ((type: keyof ClientMessages) => void)[] = [];
  private pingAt = 0;
  /** The server tells what is known already, too: such a view proves nothing. */
  private hasOldNews = false;

  constructor(
    private readonly line: ServerLine,
    /** The player has to know what became of a request. */
    private readonly tell: (sentence: string) => void,
  ) {}

  /** False when such a request still waits for its answer, or cannot be done any more: it is not sent. */
  begin<T extends keyof ClientMessages>(type: T, ask: Payload<T>, rule: RequestRule, now: number): boolean {
    const named = ask instanceof ItemPayload;
    const payload = named ? ask.locate() : ask;
    const items = named ? ask.items : [];
    if (payload === null) {
      if (named) this.tell(ask.goneText);
      return false;
    }
    const word = actionOf(type);
    const about = JSON.stringify([payload, items.map(({ uid }) => uid)]);
    const isSame = (other: Asked): boolean =>
      rule.next === "one"
        ? other.rule.next === "one" && other.word === word
        : rule.next === "same" && other.type === type && other.about === about;
    if (this.requests.some(isSame) || (rule.next === "now" && !this.line.isOpen())) return false;
    const seen = { seenAt: NEVER, isDoubtful: false };
    this.requests.push({ type, word, rule, about, items, ask, state: "waits", ...seen, payload, sentAt: now });
    this.goOn(now);
    if (rule.next === "one") this.changed();
    return true;
  }

  /** Of those that only one may follow at a time. */
  isPending(word: PendingKey): boolean {
    return this.requests.some((request) => request.word === word && request.rule.next === "one");
  }

  /** The request that this answers; null when nobody waits for it. */
  resolve(word: PendingKey, ok = true): SentRequest | null {
    return this.settle(ok, (request) => request.word === word && (!ok || request.rule.shown !== true));
  }

  /** A view has come in place of a `result`. */
  resolveShown(word: PendingKey): SentRequest | null {
    return this.settle(true, (request) => request.word === word && request.rule.shown !== undefined);
  }

  /**
   * @frame Time alone proves nothing: a line can be dead for minutes before anybody notices, and what was sent
   * still arrives. An answer is lost only when the server has answered something later.
   */
  expire(now: number): void {
    if (!this.line.isOpen() || now < this.pingAt || !this.isAnyDue(now)) return;
    this.pingAt = now + PING_EVERY_MS;
    this.line.ping(() => {
      for (const request of this.requests)
        if (isQuiet(request) && isShown(request) && request.seenAt === NEVER && isDue(request, now)) finish(request);
      this.giveUp((request) => isDue(request, now));
    });
  }

  /**
   * The line is back. Until a view shows what came of the requests that were out, nobody shall do them again. True when
   * a view is owed: without it the player would go by what is no longer so.
   */
  resume(now: number): boolean {
    const isOwed = this.requests.some((request) => request.state !== "waits" && showsLater(request));
    for (const request of this.requests) {
      if (request.state === "out") request.state = "cut";
      request.sentAt = now;
    }
    this.goOn(now);
    return isOwed;
  }

  /** The own view has come: it tells places anew, and what came of all requests that the server had done by then. */
  onView(isNews = true): void {
    const isOver = (request: Asked) => request.state === "done" || isLost(request);
    if (this.requests.some(isOver)) {
      this.giveUp(isOver);
      return;
    }
    const next = this.requests.find((request) => request.state === "out" && showsLater(request));
    if (!next) this.hasOldNews ||= !isNews;
    else if (isNews || !this.hasOldNews) {
      next.seenAt = performance.now();
      next.isDoubtful = this.line.isCatchingUp();
    }
    this.goOn();
  }

  onChange(listener: () => void): void {
    this.listeners.push(listener);
  }

  /** A request will not be answered. */
  onLoss(listener: (type: keyof ClientMessages) => void): void {
    this.lossListeners.push(listener);
  }

  /** The room is gone: what the player has to hear on the return, of all that was asked since then. */
  unanswered(since: number): string[] {
    return sentences(this.requests.filter(({ state, sentAt }) => state !== "done" && sentAt >= since));
  }

  /**
   * Sends what can go now. Who names a thing waits while others that came before may move it: the server is told the
   * place, and would take whatever lies there by then.
   */
  private goOn(now = performance.now()): void {
    if (!this.line.isOpen()) return;
    for (const request of this.requests) {
      if (request.state !== "waits" || this.mustWait(request)) continue;
      const { type, ask } = request;
      const payload = ask instanceof ItemPayload ? ask.locate() : ask;
      if (payload === null) {
        this.requests = this.requests.filter((other) => other !== request);
        this.lose(type);
        if (ask instanceof ItemPayload) this.tell(ask.goneText);
        this.changed();
        continue;
      }
      request.state = "out";
      request.payload = payload;
      request.sentAt = now;
      this.line.send(type, payload);
    }
  }

  private mustWait(request: Asked): boolean {
    const uids = new Set(request.items.map(({ uid }) => uid));
    const place = this.requests.indexOf(request);
    // What was asked later and names nothing has gone out already.
    const ahead = this.requests.filter((other, i) => i < place || (i > place && other.state !== "waits"));
    return uids.size > 0 && ahead.some(({ rule, items }) => rule.moves || items.some(({ uid }) => uids.has(uid)));
  }

  private settle(ok: boolean, isIt: (request: Asked) => boolean): SentRequest | null {
    const isAsked = ({ state }: Asked) => state === "out" || state === "cut";
    const answered = this.requests.find((request) => isAsked(request) && !isLost(request) && isIt(request));
    if (!answered) return null;
    const isInDoubt = answered.isDoubtful && !this.line.isStill();
    if (ok && (isInDoubt || showsLater(answered))) finish(answered);
    else this.requests = this.requests.filter((request) => request !== answered);
    this.goOn();
    if (answered.rule.next === "one") this.changed();
    return answered as SentRequest;
  }

  private giveUp(isOver: (request: Asked) => boolean): void {
    const over = this.requests.filter(isOver);
    this.requests = this.requests.filter((request) => !isOver(request));
    const cut = over.filter(({ state }) => state === "cut");
    for (const { type } of cut) this.lose(type);
    for (const sentence of sentences(cut)) this.tell(sentence);
    this.goOn();
    this.changed();
  }

  private isAnyDue(now: number): boolean {
    for (const request of this.requests) if (isDue(request, now)) return true;
    return false;
  }

  private lose(type: keyof ClientMessages): void {
    for (const listener of this.lossListeners) listener(type);
  }

  private changed(): void {
    for (const listener of this.listeners) listener();
  }
}

/** Each only once. */
function sentences(requests: readonly Asked[]): string[] {
  const checks = new Set(requests.flatMap(({ rule }) => rule.check ?? []));
  return [...checks].map((check) => `Son isteğinin cevabı gelmedi: ${check}`);
}

function isLost({ state, rule }: Asked): boolean {
  return state === "cut" && !rule.late;
}

/** The own view tells what came of it. */
function isShown({ rule }: Asked): boolean {
  return (rule.next === "one" || rule.next === "same") && !rule.apart;
}

/** The own view has still to tell it. */
function showsLater(request: Asked): boolean {
  return isShown(request) && performance.now() - request.seenAt > SEEN_BEFORE_MS;
}

/** Maybe the server has nothing to say to it. */
function isQuiet({ state, rule }: Asked): boolean {
  return state === "out" && rule.moves === true && rule.shown !== undefined;
}

function finish(request: Asked): void {
  request.state = "done";
  request.sentAt = performance.now();
}

function isDue(request: Asked, now: number): boolean {
  if (request.state === "waits") return false;
  const patience = isLost(request)
    ? SEEN_AGAIN_WITHIN_MS
    : request.state === "done"
      ? SEEN_WITHIN_MS
      : isQuiet(request)
        ? QUIET_MS
        : TIMEOUT_MS;
  return now - request.sentAt >= patience;
}
