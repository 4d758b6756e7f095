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
  /**
   * `waiting`: not sent yet. `sent`: not answered yet. `cut`: sent before the connection dropped. No answer will come,
   * except for requests marked `late`. `answered`: the next own view tells what the request has changed.
   */
  state: "waiting" | "sent" | "cut" | "answered";
  payload: unknown;
  /** An own view has come that shows its thing elsewhere, before the answer: so it shows all that the request has changed. */
  isShown: boolean;
  sentAt: number;
  /** Page clock: from then on a ping decides whether the answer, or the own view after it, will still come. */
  dueAt: number;
}

const UNSENT = { state: "waiting", isShown: false, dueAt: Number.POSITIVE_INFINITY } as const;

export interface ServerLine {
  send: Send;
  /** The server answers it after all that was sent before; not when the line breaks meanwhile. */
  ping(answered: () => void): void;
  /** False from the moment in which the socket is closed, though the room client tells of a break a little later. */
  isOpen(): boolean;
}

const ANSWERED_WITHIN_MS = 8000;
/** For what is moved and then shown by a view: a depot that was tidy already may stay unanswered, and the bag waits for it. */
const SHOWN_WITHIN_MS = 1000;
/** From the answer to the own view, which some servers tell only now and then. */
const VIEW_WITHIN_MS = 2500;
/** The same, if one has come since the request was sent: as a rule that was it. */
const ANOTHER_VIEW_WITHIN_MS = 250;

export class PendingRequests {
  /** Those that were sent stand in the order of sending. */
  private requests: PendingRequest[] = [];
  private readonly listeners: (() => void)[] = [];
  private readonly lossListeners: ((type: keyof ClientMessages) => void)[] = [];
  private isPinging = false;
  /** When the last own view came. Page clock. */
  private viewedAt = Number.NEGATIVE_INFINITY;
  /** Since a break of the line no own view has come: none can have told yet what was answered meanwhile. */
  private isViewOwed = false;

  constructor(
    private readonly line: ServerLine,
    /** The player has to know what became of a request. */
    private readonly tell: (sentence: string) => void,
  ) {}

  /** False when the player has to wait for the answer to an earlier request, or the thing is gone: nothing is sent. */
  begin<T extends keyof ClientMessages>(type: T, asked: Payload<T>, rule: RequestRule, now: number): boolean {
    const byView = asked instanceof ItemPayload;
    const ask = byView ? asked : new ItemPayload([], () => asked);
    const payload = ask.locate();
    if (payload === null) {
      this.tell(ask.goneText);
      return false;
    }
    const action = actionOf(type);
    const text = JSON.stringify([payload, ask.items.map(({ uid }) => uid)]);
    // Whoever has heard the answer and asks again means it.
    const isSame = (other: PendingRequest) => other.type === type && other.text === text && other.state !== "answered";
    if (rule.next === "one" && this.isPending(action)) return false;
    if (rule.next === "now" && !this.line.isOpen()) return false;
    if (rule.next === "same" && this.requests.some(isSame)) return false;
    const { items } = ask;
    this.requests.push({ ...UNSENT, type, action, rule, ask, byView, items, text, payload, sentAt: now });
    this.sendWaiting(now);
    if (rule.next === "one") this.changed();
    return true;
  }

  /** Only for actions of which one request at a time may wait for its answer. */
  isPending(action: AnsweredAction): boolean {
    return this.requests.some(
      (request) => request.action === action && request.rule.next === "one" && request.state !== "answered",
    );
  }

  /**
   * A `result` or the like has come. Returns the request that it answers; null when none waits for it. Where a view is the
   * answer (`shown`), a `result` can only refuse.
   */
  resolve(action: AnsweredAction, ok = true): SentRequest | null {
    return this.answer(ok, (request) => request.action === action && (!ok || request.rule.shown !== true));
  }

  /** The same for a view that has come in place of a `result`. */
  resolveShown(action: AnsweredAction): SentRequest | null {
    return this.answer(true, (request) => request.action === action && request.rule.shown !== undefined);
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
      this.finish(({ state, dueAt }) => now >= dueAt && !(state === "answered" && this.isViewOwed));
    });
  }

  /** The line is back. True when the own view has to come anew, since the page may show what is no longer so. */
  resume(now: number): boolean {
    this.isPinging = false;
    const sent = this.requests.filter(({ state }) => state !== "waiting");
    for (const request of sent) {
      if (request.state === "sent") request.state = "cut";
      request.dueAt = now + patience(request);
    }
    this.sendWaiting(now);
    this.isViewOwed ||= sent.some(({ rule }) => rule.next === "one" || rule.next === "same");
    return this.isViewOwed;
  }

  /** The own view has come: it shows all that the server had answered by then, or done before a break of the line. */
  onView(): void {
    this.isViewOwed = false;
    this.viewedAt = performance.now();
    for (const request of this.requests) {
      const { state, ask, payload } = request;
      if (state === "sent") request.isShown ||= JSON.stringify(ask.locate()) !== JSON.stringify(payload);
    }
    this.finish(({ state, rule }) => state === "answered" || (state === "cut" && !rule.late));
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
    const isOpen = ({ state, sentAt }: PendingRequest) => (state === "sent" ? sentAt >= since : state !== "answered");
    return sentences(this.requests.filter(isOpen));
  }

  private sendWaiting(now = performance.now()): void {
    if (!this.line.isOpen()) return;
    const next = () => this.requests.find((request, i) => request.state === "waiting" && !this.hasToWait(request, i));
    // Looked up anew each time: whoever hears of a loss may ask for something at once.
    for (let request = next(); request; request = next()) {
      const { type, ask } = request;
      const payload = ask.locate();
      this.requests = this.requests.filter((other) => other !== request);
      if (payload === null) {
        this.lose(type);
        this.tell(ask.goneText);
        this.changed();
        continue;
      }
      const dueAt = now + patience(request);
      this.requests.push(Object.assign(request, { state: "sent", payload, sentAt: now, dueAt }));
      this.line.send(type, payload);
    }
  }

  /**
   * Earlier requests may change the place of what this one names, and this one the places of what they name: whoever sorts
   * again and again would hold them up for ever.
   */
  private hasToWait({ rule, items, byView }: PendingRequest, place: number): boolean {
    const uids = new Set(items.map(({ uid }) => uid));
    const isMoved = (other: PendingRequest) => other.rule.moves || other.items.some(({ uid }) => uids.has(uid));
    // Whatever was sent has moved to the end of the list.
    const ahead = this.requests.filter(({ state }, i) => i < place || state !== "waiting");
    return ahead.some((other) => (rule.moves && other.state === "waiting") || (byView && isMoved(other)));
  }

  private answer(ok: boolean, isAnswered: (request: PendingRequest) => boolean): SentRequest | null {
    const isOut = ({ state, rule }: PendingRequest) => state === "sent" || (state === "cut" && rule.late);
    const request = this.requests.find((other) => isOut(other) && isAnswered(other));
    if (!request) return null;
    const { rule, items, isShown, sentAt } = request;
    const changesThings = ok && !rule.apart && !isShown && (rule.moves || items.length > 0);
    if (changesThings) {
      request.state = "answered";
      request.dueAt = performance.now() + (this.viewedAt > sentAt ? ANOTHER_VIEW_WITHIN_MS : VIEW_WITHIN_MS);
    } else this.requests = this.requests.filter((other) => other !== request);
    this.sendWaiting();
    if (rule.next === "one") this.changed();
    return request as SentRequest;
  }

  private finish(isOver: (request: PendingRequest) => boolean): void {
    const over = this.requests.filter(isOver);
    if (over.length === 0) return;
    this.requests = this.requests.filter((request) => !isOver(request));
    const cut = over.filter(({ state }) => state === "cut");
    for (const { type } of cut) this.lose(type);
    for (const sentence of sentences(cut)) this.tell(sentence);
    this.sendWaiting();
    this.changed();
  }

  private isAnyDue(now: number): boolean {
    for (const { dueAt } of this.requests) if (now >= dueAt) return true;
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

function patience({ rule }: PendingRequest): number {
  return rule.moves && rule.shown ? SHOWN_WITHIN_MS : ANSWERED_WITHIN_MS;
}
