/**
 * The one memory of what was asked of the server. Requests of one action are answered in the order of sending, so an
 * answer finds its request by its `action` alone.
 *
 * Requests name things by their places. While an earlier request may still move a thing, the next one that names it
 * waits here, until the page knows the new place. Messages arrive in the order in which they were sent: the first own
 * view after an answer tells what the request has changed.
 */
import { actionOf } from "#shared/protocol/action-of";
import type { ItemInstance } from "#shared/protocol/items";
import type { ClientMessages } from "#shared/protocol/messages";
import type { AnsweredAction } from "#shared/protocol/results";
import { ItemPayload } from "./item-payload";
import type { RequestRule } from "./request-rules";
import type { Payload, Send } from "./room-link";

/** A request as it went out. */
export type SentRequest = {
  [T in keyof ClientMessages]: {
    readonly type: T;
    readonly payload: ClientMessages[T];
    /** The things that its payload names, as they were when the player asked. */
    readonly items: readonly ItemInstance[];
    /** Page clock. */
    readonly sentAt: number;
  };
}[keyof ClientMessages];

interface PendingRequest {
  readonly type: keyof ClientMessages;
  /** Of its answer. */
  readonly action: AnsweredAction;
  readonly rule: RequestRule;
  readonly ask: ItemPayload<ClientMessages[keyof ClientMessages]>;
  /** Its payload depends on what the page shows. */
  readonly byView: boolean;
  readonly items: readonly ItemInstance[];
  /** Payload and things. Two requests of the same type and text ask for the same. */
  readonly text: string;
  payload: unknown;
  /** Page clock. */
  sentAt: number;
  /** Page clock: from then on a ping decides whether the answer, or the own view after it, will still come. */
  dueAt: number;
  /** Sent before the connection dropped: no answer will come, except for requests marked `late`. */
  isCut: boolean;
  /** An own view has come before the answer and shows its thing elsewhere: so it shows all that the request has changed. */
  isShown: boolean;
}

export interface ServerLine {
  send: Send;
  /** The server answers it after all that was sent before; not when the line breaks meanwhile. */
  ping(answered: () => void): void;
  /** False from the moment in which the socket is closed, though the room client tells of a break a little later. */
  isOpen(): boolean;
}

/** What the player reads. */
export interface RequestNews {
  /** What became of a request: a whole sentence that nobody should miss. */
  tell(sentence: string): void;
  /** Why a press does nothing. */
  refuse(text: string): void;
}

export const STILL_BUSY_TEXT = "Önce mevcut işlem bitsin";

/** From a request to its answer. After this time a ping decides. */
const ANSWER_WITHIN_MS = 8000;
/**
 * The same for what moves things and is answered by a view. Whoever tidies a tidy depot changes nothing, and then no view
 * comes; meanwhile whatever is asked in the bag has to wait.
 */
const VIEW_AS_ANSWER_WITHIN_MS = 1000;
/** From an answer to the own view: some servers send it only now and then. */
const VIEW_WITHIN_MS = 2500;
/** The same if a view has come between the request and its answer: as a rule that one has shown the change already. */
const ANOTHER_VIEW_WITHIN_MS = 250;

export class PendingRequests {
  /** Not sent yet, in the order of asking. */
  private waiting: PendingRequest[] = [];
  /** Not answered yet, in the order of sending. */
  private sent: PendingRequest[] = [];
  /** Answered, but the page does not know yet where they have put things: the next own view tells. */
  private unseen: PendingRequest[] = [];
  private readonly listeners: (() => void)[] = [];
  private readonly lossListeners: ((type: keyof ClientMessages) => void)[] = [];
  private isPinging = false;
  /** When the last own view came. Page clock. */
  private viewedAt = Number.NEGATIVE_INFINITY;
  /** Since a break of the line no own view has come: none can have told yet what was answered meanwhile. */
  private isViewOwed = false;

  constructor(
    private readonly line: ServerLine,
    private readonly news: RequestNews,
  ) {}

  /** False when nothing is sent: the player has to wait for an earlier answer, the thing is gone or the line is broken. */
  begin<T extends keyof ClientMessages>(type: T, asked: Payload<T>, rule: RequestRule, now: number): boolean {
    const byView = asked instanceof ItemPayload;
    const ask = byView ? asked : new ItemPayload([], () => asked);
    const payload = ask.locate();
    if (payload === null) {
      this.news.tell(ask.goneText);
      return false;
    }
    const { items } = ask;
    const action = actionOf(type);
    const text = JSON.stringify([payload, items.map(({ uid }) => uid)]);
    if (rule.next === "now" && !this.line.isOpen()) return false; // a banner tells of the break
    const isSame = (other: PendingRequest) => other.type === type && other.text === text;
    if (rule.next === "one" ? this.isPending(action) : rule.next === "same" && this.unfinished.some(isSame)) {
      this.news.refuse(STILL_BUSY_TEXT);
      return false;
    }
    const unsent = { payload, sentAt: now, dueAt: Number.POSITIVE_INFINITY, isCut: false, isShown: false };
    this.waiting.push({ type, action, rule, ask, byView, items, text, ...unsent });
    this.sendWaiting(now);
    if (rule.next === "one") this.changed();
    return true;
  }

  /** Only for actions of which one request at a time may wait for its answer. */
  isPending(action: AnsweredAction): boolean {
    return this.unfinished.some((request) => request.action === action && request.rule.next === "one");
  }

  /** A `result` or the like has come. Returns the request that it answers; null when none waits for it. */
  resolve(action: AnsweredAction, ok = true): SentRequest | null {
    return this.answer(ok, (request) => request.action === action && !(ok && request.rule.answer === "view"));
  }

  /** The same for a view that has come in place of a `result`. */
  resolveShown(action: AnsweredAction): SentRequest | null {
    return this.answer(true, (request) => request.action === action && request.rule.answer !== undefined);
  }

  /**
   * @frame Time alone proves nothing: a line can be dead for minutes before anybody notices, and what was sent still
   * arrives. So the server is pinged, and what has not arrived before its answer is lost.
   */
  expire(now: number): void {
    if (this.isPinging || !this.line.isOpen() || !this.isAnyDue(now)) return;
    this.isPinging = true;
    this.line.ping(() => {
      this.isPinging = false;
      if (!this.isViewOwed) this.unseen = this.unseen.filter(({ dueAt }) => now < dueAt);
      this.giveUp(({ dueAt }) => now >= dueAt);
    });
  }

  /** The line is back. True when the own view has to come anew, since the page may show what is no longer so. */
  resume(now: number): boolean {
    this.isPinging = false;
    for (const request of this.sent) {
      request.isCut = true;
      request.dueAt = now + answerLimit(request.rule);
    }
    const mayHaveChanged = ({ rule }: PendingRequest) => !rule.apart && (rule.next === "one" || rule.next === "same");
    this.isViewOwed ||= this.unseen.length > 0 || this.sent.some(mayHaveChanged);
    this.sendWaiting(now);
    return this.isViewOwed;
  }

  /** The own view has come: it shows all that the server had answered by then, or done before a break of the line. */
  onView(): void {
    this.isViewOwed = false;
    this.viewedAt = performance.now();
    for (const request of this.sent) {
      request.isShown ||= JSON.stringify(request.ask.locate()) !== JSON.stringify(request.payload);
    }
    this.unseen = [];
    this.giveUp(({ isCut, rule }) => isCut && !rule.late);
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
    const isRecent = ({ isCut, sentAt }: PendingRequest) => isCut || sentAt >= since;
    return sentences([...this.waiting, ...this.sent.filter(isRecent)]);
  }

  private get unfinished(): PendingRequest[] {
    return [...this.sent, ...this.waiting];
  }

  private sendWaiting(now = performance.now()): void {
    if (!this.line.isOpen()) return;
    const next = () => this.waiting.find((request) => !this.hasToWait(request));
    // Looked up anew each time: whoever hears of a loss may ask for something at once.
    for (let request = next(); request; request = next()) {
      const { type, ask, rule } = request;
      this.waiting.splice(this.waiting.indexOf(request), 1);
      const payload = ask.locate();
      if (payload === null) {
        this.lose(type);
        this.news.tell(ask.goneText);
        this.changed();
        continue;
      }
      this.sent.push(Object.assign(request, { payload, sentAt: now, dueAt: now + answerLimit(rule) }));
      this.line.send(type, payload);
    }
  }

  /**
   * Earlier requests may change the place of what this one names, and this one the places of what they name: whoever sorts
   * again and again would hold them up for ever.
   */
  private hasToWait(request: PendingRequest): boolean {
    const { rule, items, byView } = request;
    const askedBefore = this.waiting.slice(0, this.waiting.indexOf(request));
    if (rule.moves && askedBefore.length > 0) return true;
    const uids = new Set(items.map(({ uid }) => uid));
    const mayMoveThem = (other: PendingRequest) => other.rule.moves || other.items.some(({ uid }) => uids.has(uid));
    return byView && [...askedBefore, ...this.sent, ...this.unseen].some(mayMoveThem);
  }

  private answer(ok: boolean, isAnswered: (request: PendingRequest) => boolean): SentRequest | null {
    const request = this.sent.find((other) => (!other.isCut || other.rule.late) && isAnswered(other));
    if (!request) return null;
    this.sent.splice(this.sent.indexOf(request), 1);
    const { rule, items, isShown, sentAt } = request;
    const hasMoved = ok && !rule.apart && !isShown && (rule.moves || items.length > 0);
    if (hasMoved) {
      request.dueAt = performance.now() + (this.viewedAt > sentAt ? ANOTHER_VIEW_WITHIN_MS : VIEW_WITHIN_MS);
      this.unseen.push(request);
    }
    this.sendWaiting();
    if (rule.next === "one") this.changed();
    return request as SentRequest;
  }

  /** No answer will come to these. What is lost with the line the player has to know. */
  private giveUp(isOver: (request: PendingRequest) => boolean): void {
    const over = this.sent.filter(isOver);
    this.sent = this.sent.filter((request) => !isOver(request));
    const cut = over.filter(({ isCut }) => isCut);
    for (const { type } of cut) this.lose(type);
    for (const sentence of sentences(cut)) this.news.tell(sentence);
    this.sendWaiting();
    if (over.length > 0) this.changed();
  }

  private isAnyDue(now: number): boolean {
    for (const { dueAt } of this.sent) if (now >= dueAt) return true;
    if (!this.isViewOwed) for (const { dueAt } of this.unseen) if (now >= dueAt) return true;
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
function sentences(requests: readonly PendingRequest[]): string[] {
  const checks = new Set(requests.flatMap(({ rule }) => rule.check ?? []));
  return [...checks].map((check) => `Son isteğinin cevabı gelmedi: ${check}`);
}

function answerLimit({ moves, answer }: RequestRule): number {
  return moves && answer ? VIEW_AS_ANSWER_WITHIN_MS : ANSWER_WITHIN_MS;
}
