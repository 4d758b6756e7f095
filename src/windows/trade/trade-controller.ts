import type { Send } from "#platform/server/room-link";
import { TRADE_REQUEST_MS } from "#shared/economy/trade-rules";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { TradeEvent, TradeView } from "#shared/protocol/economy/trade";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { ItemInstance, ItemRef } from "#shared/protocol/items";
import type { ServerMessages } from "#shared/protocol/messages";
import type { ActionResult } from "#shared/protocol/results";
import type { SelfView } from "#shared/protocol/self-view";
import type { RequestId } from "#shared/protocol/words";
import type { ChatPanel } from "#ui/chat/chat-panel";
import type { GameHud } from "#ui/hud/game-hud";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { RequestCards } from "#windows/social/request-cards";
import {
  EQUIPPED_TEXT,
  offeredItemIds,
  type QueuedDrop,
  tradeAddBlocker,
  tradeItemHint,
  tradeOfferCheck,
} from "./trade-model";
import { TradeWindow } from "./trade-window";

/**
 * How long dropped items are remembered: longer than a trade request is valid, so that they are there when it opens.
 */
const QUEUE_MS = TRADE_REQUEST_MS + 3_000;
const ENDED_AWAY_TEXT = "Ticaret sen yokken bitti: altınına ve çantana bak";
const TRADE_QUEUED_TEXT = "Ticaret açılınca bu eşya da teklife konacak.";

export interface TradeOptions {
  host: HTMLElement;
  /** The common stack of request cards. */
  promptsHost: HTMLElement;
  map: MapInfo;
  tooltip: ItemTooltip;
  hud: Pick<GameHud, "notice">;
  chat: Pick<ChatPanel, "addSystem">;
  send: Send;
  self(): SelfView | null;
  onOpen(): void;
  onClose(): void;
  /** Uids in the own offer. */
  onOffer(uids: ReadonlySet<string>): void;
  onDone(): void;
}

/** Two players exchange what they have. The server keeps the offers; every change comes back as a new view. */
export class TradeController {
  readonly window: TradeWindow;
  private readonly requests: RequestCards<RequestId>;
  private view: TradeView | null = null;
  private queued: (QueuedDrop & { until: number }) | null = null;
  /** The connection was lost during this trade. If the trade has ended meanwhile, the player doesn't know how. */
  private isUntold = false;

  constructor(private readonly options: TradeOptions) {
    const { host, promptsHost, map, tooltip, send, self } = options;
    this.window = new TradeWindow(host, map, tooltip, {
      remove: (uid) => send("tradeRemove", { uid }),
      gold: (gold) => send("tradeGold", { gold }),
      confirm: () => {
        if (this.view) send("tradeConfirm", { rev: this.view.rev });
      },
      cancel: () => this.cancel(),
      drop: (ref) => this.offerRef(ref),
      viewer: self,
      ownGold: () => self()?.gold ?? 0,
    });
    this.requests = new RequestCards(promptsHost, "trade-request", "Kabul", (id, accept) =>
      send("tradeRespond", { id, accept }),
    );
  }

  /** Called after a reconnect. */
  resume(): void {
    this.isUntold = this.isOpen;
  }

  get isOpen(): boolean {
    return this.view !== null;
  }

  /** The partner can accept at any moment. */
  get isConfirmed(): boolean {
    return this.view?.mine.confirmed === true;
  }

  onView({ view }: ServerMessages["trade"]): void {
    const { options } = this;
    const wasOpen = this.isOpen;
    this.view = view;
    if (!view) {
      this.window.close();
      if (!wasOpen) return;
      if (this.isUntold) options.chat.addSystem(ENDED_AWAY_TEXT);
      this.isUntold = false;
      options.onOffer(new Set());
      options.onClose();
      return;
    }
    this.isUntold = false; // the trade goes on
    if (!wasOpen) {
      this.requests.clear();
      options.onOpen();
    }
    this.window.set(view, performance.now());
    options.onOffer(offeredItemIds(view));
    if (!wasOpen) this.offerQueued(view);
  }

  onEvent(event: TradeEvent): void {
    const { hud, chat, onDone } = this.options;
    if (event.kind !== "request" && event.kind !== "requestEnd") this.isUntold = false;
    switch (event.kind) {
      case "request": {
        const { id, name, ms } = event;
        chat.addSystem(`${name} seninle ticaret yapmak istiyor.`);
        this.requests.show(id, [{ bold: name }, " seninle ticaret yapmak istiyor"], ms);
        return;
      }
      case "requestEnd":
        this.requests.remove(event.id);
        return;
      case "done":
        chat.addSystem(event.text);
        hud.notice(event.text, "ok");
        onDone();
        return;
      default:
        if (!this.isOpen) this.queued = null; // the other player has declined, or not answered
        chat.addSystem(event.text, event.error ? "error" : "system");
        hud.notice(event.text, event.error ? "error" : "info");
    }
  }

  onResult({ ok, message }: ActionResult): void {
    if (!ok && !this.isOpen) this.queued = null;
    if (!message) return;
    this.options.hud.notice(message, ok ? "ok" : "error");
    this.options.chat.addSystem(message, ok ? "system" : "error");
  }

  /** Name of a player. */
  request(name: string): void {
    this.options.send("tradeRequest", { name });
  }

  /** Offers an item of the own bag. */
  offer(item: ItemInstance | null, equipped = false): void {
    if (!this.view || !item) return;
    const { hud, tooltip, send } = this.options;
    const blocker = equipped ? EQUIPPED_TEXT : tradeAddBlocker(this.view, item.uid);
    if (blocker) {
      hud.notice(blocker, "error");
      return;
    }
    tooltip.hide(); // after a double tap it would stay, over the partner's offer and the next items
    send("tradeAdd", { uid: item.uid });
  }

  /** Asks for a trade and offers the item as soon as it opens. */
  dropOnPlayer(name: string, item: ItemInstance | null, equipped: boolean, distance: number): void {
    const { hud } = this.options;
    const now = performance.now();
    if (this.queued && now > this.queued.until) this.queued = null;
    const { queued } = this;
    const outcome = tradeOfferCheck({ item, equipped, name, distance }, this.view, queued);
    if (outcome.kind === "refuse") {
      if (outcome.text) hud.notice(outcome.text, "error");
    } else if (!item) {
      return;
    } else if (outcome.kind === "offer") {
      this.offer(item);
    } else if (outcome.kind === "queue" && queued) {
      this.queued = { ...queued, uids: [...new Set([...queued.uids, item.uid])] };
      hud.notice(TRADE_QUEUED_TEXT, "info");
    } else {
      this.queued = { name, uids: [item.uid], until: now + QUEUE_MS };
      this.request(name);
    }
  }

  /** Line of the tooltip; null without a trade. */
  hint(item: ItemInstance): string | null {
    return this.view && tradeItemHint(this.view, item.uid);
  }

  /** Only asks the server, which ends the trade. False when there is none. */
  cancel(): boolean {
    if (this.isOpen) this.options.send("tradeCancel", EMPTY_PAYLOAD);
    return this.isOpen;
  }

  /** @frame */
  frame(now: number): void {
    this.window.frame(now);
  }

  private offerRef(ref: ItemRef): void {
    const self = this.options.self();
    if (!self) return;
    if ("slot" in ref) this.offer(self.equipped[ref.slot] ?? null, true);
    else this.offer(self.inventory[ref.invIndex] ?? null);
  }

  private offerQueued({ partnerName }: TradeView): void {
    const { queued } = this;
    this.queued = null;
    if (queued?.name !== partnerName || performance.now() > queued.until) return;
    const bag = this.options.self()?.inventory ?? [];
    for (const uid of queued.uids) {
      if (bag.some((item) => item?.uid === uid)) this.options.send("tradeAdd", { uid });
    }
  }
}
