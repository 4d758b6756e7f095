/**
 * Remembers all requests that the server hasn't answered yet. Requests with the same action are answered in the order
 * of sending, so an answer can be matched with its request by its `action` alone.
 *
 * Requests name items by their slot. While an earlier request may still move an item, the next request for the same
 * item waits here until the page knows the new slot. Messages arrive in order, so the first `self` view after an answer
 * shows what the request has changed.
 */
import { actionOf } from "#shared/protocol/action-of";
import type { ItemInstance } from "#shared/protocol/items";
import type { ClientMessages } from "#shared/protocol/messages";
import type { AnsweredAction } from "#shared/protocol/results";
import { ItemPayload } from "./item-payload";
import type { RequestRule } from "./request-rules";
import type { Payload, Send } from "./room-link";

/** A request as it was sent. */
export type SentRequest = {
  [T in keyof ClientMessages]: {
    readonly type: T;
    readonly payload: ClientMessages[T];
    /** The items that the payload names, as they were when the player made the request. */
    readonly items: readonly ItemInstance[];
    /** Page clock. */
    readonly sentAt: number;
  };
}[keyof ClientMessages];

interface PendingRequest {
  readonly type: keyof ClientMessages;
  readonly rule: RequestRule;
  readonly ask: ItemPayload<ClientMessages[keyof ClientMessages]>;
  /** The payload is an `ItemPayload`: it depends on the latest view. */
  readonly byView: boolean;
  readonly items: readonly ItemInstance[];
  payload: unknown;
  /** Page clock. */
  sentAt: number;
  /** Timeout, page clock. After it, a ping decides whether the answer, or the view after it, can still arrive. */
  dueAt: number;
  /** Sent before the connection dropped: no answer will come, except for requests marked `late`. */
  isCut: boolean;
  /** A `self` view that arrived before the answer already shows what the request has changed. */
  isShown: boolean;
}

export interface ServerLine {
  send: Send;
  /** The server answers after it has handled all earlier messages. If the line breaks, `answered` is never called. */
  ping(answered: () => void): void;
  /** False as soon as the socket is closed; the room client reports the break a little later. */
  isOpen(): boolean;
}

/** Messages to the player. */
export interface RequestNews {
  /** Shows an important sentence about the result of a request. */
  tell(sentence: string): void;
  /** Shows why a click had no effect. */
  refuse(text: string): void;
}

export const STILL_BUSY_TEXT = "Önce mevcut işlem bitsin";

/** Timeout of an answer. After it, a ping decides whether the answer is lost. */
const ANSWER_WITHIN_MS = 8000;
/**
 * The same for requests that move items and are answered by a view. It is short, because the server may send none:
 * sorting a depot that is already sorted changes nothing. Other requests for items wait until then.
 */
const VIEW_AS_ANSWER_WITHIN_MS = 1000;
/** How long to wait for the `self` view if it doesn't come with the answer. Some servers send it only at intervals. */
const VIEW_WITHIN_MS = 2500;
/** A view and an answer that the server sends together are handled within this time, also by a slow phone. */
const TOGETHER_MS = 100;

/**
 * A request goes through three lists:
 *
 * 1. `waiting`, until the line is open and no earlier request can move its items any more. Then it is sent.
 * 2. `sent`, until it is answered. If the line breaks before, it is cut (`isCut`): no answer will come, though the
 *    server may have handled it. It ends with the next `self` view, and the player is told where to check the result.
 * 3. `unseen`, if it may have moved items: the page doesn't know their slots until the next `self` view arrives.
 *
 * If the answer or the view doesn't arrive in time (`dueAt`), the server is pinged, and the request ends with the pong.
 */
export class PendingRequests {
  /** In the order in which the player made them. */
  private waiting: PendingRequest[] = [];
  /** In the order of sending. */
  private sent: PendingRequest[] = [];
  private unseen: PendingRequest[] = [];
  private readonly listeners: (() => void)[] = [];
  private readonly lossListeners: ((type: keyof ClientMessages) => void)[] = [];
  private isPinging = false;
  /** When the last `self` view arrived, page clock. */
  private viewedAt = Number.NEGATIVE_INFINITY;
  /**
   * If the `self` view that belongs to an answer hasn't arrived by then, this server sends its views late. Page clock;
   * infinity: it sends views and answers together.
   */
  private lateFrom = Number.POSITIVE_INFINITY;
  /**
   * The line was broken, and no `self` view has arrived since: the page may not show what has changed during the break.
   */
  private isViewOwed = false;

  constructor(
    private readonly line: ServerLine,
    private readonly news: RequestNews,
  ) {}

  /** Returns false if the request is dropped: an earlier one is unanswered, the item is gone, or the line is broken. */
  begin<T extends keyof ClientMessages>(type: T, asked: Payload<T>, rule: RequestRule, now: number): boolean {
    const byView = asked instanceof ItemPayload;
    const ask = byView ? asked : new ItemPayload([], () => asked);
    const payload = ask.locate();
    if (payload === null) {
      this.news.tell(ask.goneText);
      return false;
    }
    if (rule.next === "now" && !this.line.isOpen()) return false; // the player already sees the "reconnecting" banner
    const isSame = (other: PendingRequest) => other.type === type && asksFor(other, payload);
    if (rule.next === "one" ? this.isPending(actionOf(type)) : rule.next === "same" && this.unfinished.some(isSame)) {
      this.news.refuse(STILL_BUSY_TEXT);
      return false;
    }
    const unsent = { payload, sentAt: now, dueAt: Number.POSITIVE_INFINITY, isCut: false, isShown: false };
    this.waiting.push({ type, rule, ask, byView, items: ask.items, ...unsent });
    this.sendWaiting(now);
    if (rule.next === "one") this.changed();
    return true;
  }

  /** Whether an answer is missing. Only for actions that allow one request at a time. */
  isPending(action: AnsweredAction): boolean {
    return this.unfinished.some(({ type, rule }) => actionOf(type) === action && rule.next === "one");
  }

  /** Call it when a `result` or a similar message arrives. Returns the request that it answers, or null. */
  resolve(action: AnsweredAction, ok = true): SentRequest | null {
    return this.answer(action, ok, ({ answer }) => !ok || answer !== "view");
  }

  /** Call it when a view arrives that may be the answer, instead of a `result`. */
  resolveShown(action: AnsweredAction): SentRequest | null {
    return this.answer(action, true, ({ answer }) => answer !== undefined);
  }

  /**
   * @frame Gives up overdue requests. A timeout alone doesn't prove that an answer is lost, because a stalled line may still
   * deliver it. So the server is pinged, and answers that haven't arrived before the pong are lost.
   */
  expire(now: number): void {
    if (this.isPinging || !this.line.isOpen() || !this.isAnyDue(now)) return;
    this.isPinging = true;
    this.line.ping(() => {
      this.isPinging = false;
      const isOverdue = ({ dueAt }: PendingRequest) => now >= dueAt;
      if (!this.isViewOwed) {
        // No late view has come: the one before the answer showed the change, and only the answer was held up.
        if (this.unseen.some(isOverdue)) this.lateFrom = Number.POSITIVE_INFINITY;
        this.unseen = this.unseen.filter((request) => !isOverdue(request));
      }
      this.giveUp(isOverdue);
    });
  }

  /**
   * Call it when the line is back. Returns true if a new `self` view is necessary, because the page may show old data.
   */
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

  /** Call it when a `self` view arrives: it shows the effects of all answered requests. */
  onView(): void {
    const now = performance.now();
    this.isViewOwed = false;
    this.viewedAt = now;
    if (now < this.lateFrom) this.lateFrom = Number.POSITIVE_INFINITY;
    for (const request of this.sent) request.isShown ||= !asksFor(request, request.payload);
    this.unseen = [];
    this.giveUp(({ isCut, rule }) => isCut && !rule.late);
  }

  /** Whether the next `self` view may show what such a request has changed. */
  isUnseen(type: keyof ClientMessages): boolean {
    return [...this.sent, ...this.unseen].some((request) => request.type === type);
  }

  onChange(listener: () => void): void {
    this.listeners.push(listener);
  }

  /** The listener is called when a request won't be answered any more. */
  onLoss(listener: (type: keyof ClientMessages) => void): void {
    this.lossListeners.push(listener);
  }

  /** Call it when the room is left. Returns sentences about the unanswered requests, to be shown after the reload. */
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
    // Searches the list again each time, because listeners of `onLoss` may add requests.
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
   * A request waits while earlier ones may still move its items. A request that itself moves many items, such as
   * sorting, also waits for all that were made before it: else sorting again and again would hold them up for ever.
   */
  private hasToWait(request: PendingRequest): boolean {
    const { rule, items, byView } = request;
    const askedBefore = this.waiting.slice(0, this.waiting.indexOf(request));
    if (rule.moves && askedBefore.length > 0) return true;
    const uids = new Set(items.map(({ uid }) => uid));
    const mayMoveThem = (other: PendingRequest) => other.rule.moves || other.items.some(({ uid }) => uids.has(uid));
    return byView && [...askedBefore, ...this.sent, ...this.unseen].some(mayMoveThem);
  }

  private answer(action: AnsweredAction, ok: boolean, fits: (rule: RequestRule) => boolean): SentRequest | null {
    const isAnswered = ({ type, rule, isCut }: PendingRequest) =>
      actionOf(type) === action && fits(rule) && (!isCut || rule.late);
    const request = this.sent.find(isAnswered);
    if (!request) return null;
    this.sent.splice(this.sent.indexOf(request), 1);
    const { rule, items } = request;
    if (ok && !rule.apart && (rule.moves || items.length > 0)) this.awaitView(request);
    this.sendWaiting();
    if (rule.next === "one") this.changed();
    return request as SentRequest;
  }

  /**
   * Most servers send the `self` view that shows the change right before the answer. If a view has just arrived, a ping
   * is enough to make sure that no other one follows. Where views come late, the one that is here shows an earlier
   * change.
   */
  private awaitView(request: PendingRequest): void {
    if (request.isShown) {
      this.lateFrom = Number.POSITIVE_INFINITY;
      return;
    }
    const now = performance.now();
    const isHere = this.viewedAt > Math.max(request.sentAt, now - TOGETHER_MS);
    if (!isHere) this.lateFrom = Math.min(this.lateFrom, now + TOGETHER_MS);
    request.dueAt = isHere && now < this.lateFrom ? now : now + VIEW_WITHIN_MS;
    this.unseen.push(request);
  }

  /** Drops requests that won't be answered, and tells the player about those that were lost with the line. */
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

/** Whether the request would have this payload if it were sent now: not once a view shows its item elsewhere. */
function asksFor({ ask }: PendingRequest, payload: unknown): boolean {
  return JSON.stringify(ask.locate()) === JSON.stringify(payload);
}

/** One sentence for each kind of request, without duplicates. */
function sentences(requests: readonly PendingRequest[]): string[] {
  const checks = new Set(requests.flatMap(({ rule }) => rule.check ?? []));
  return [...checks].map((check) => `Son isteğinin cevabı gelmedi: ${check}`);
}

function answerLimit({ moves, answer }: RequestRule): number {
  return moves && answer ? VIEW_AS_ANSWER_WITHIN_MS : ANSWER_WITHIN_MS;
}
