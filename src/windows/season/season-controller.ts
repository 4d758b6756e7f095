import type { Notice } from "#platform/page/notice";
import type { Send } from "#platform/server/room-link";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { PremiumProduct } from "#shared/protocol/catalogue/shop";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { SeasonView } from "#shared/protocol/progress/season";
import type { ActionResult } from "#shared/protocol/results";
import type { SelfView } from "#shared/protocol/self-view";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { seasonReadyCount } from "./season-model";
import { SeasonPassWindow } from "./season-pass-window";

const SEASON_REFRESH_MS = 3000;

export interface SeasonOptions {
  host: HTMLElement;
  map: MapInfo;
  tooltip: ItemTooltip;
  send: Send;
  notice: Notice;
  system(text: string): void;
  /** Rewards to claim. */
  onWaiting(count: number): void;
  buyPremium(product: PremiumProduct): void;
  /** What opens the premium track. */
  product(): PremiumProduct | null;
}

export class SeasonController {
  private readonly window: SeasonPassWindow;
  private askedAt = 0;

  constructor(private readonly options: SeasonOptions) {
    const { host, map, tooltip, send, product, buyPremium } = options;
    this.window = new SeasonPassWindow(host, map, tooltip, {
      claim: (level, track) => send("seasonClaim", { level, track }),
      claimAll: () => send("seasonClaimAll", EMPTY_PAYLOAD),
      buyPremium() {
        const pass = product();
        if (pass) buyPremium(pass);
      },
    });
  }

  setSelf({ premium = 0 }: Pick<SelfView, "premium">): void {
    this.window.setBalance(premium);
  }

  onSeason(view: SeasonView, arrivedAt = performance.now()): void {
    this.window.setView(view, arrivedAt);
    this.options.onWaiting(seasonReadyCount(view));
  }

  onResult({ ok, message }: Pick<ActionResult, "ok" | "message">): void {
    if (!message) return;
    if (ok) this.options.system(`Sezon Yolu — ${message}`);
    this.options.notice(message, ok ? "ok" : "error");
  }

  toggle(): void {
    this.window.toggle();
    if (this.window.isOpen) this.ask(performance.now());
  }

  escape(): boolean {
    return this.window.close();
  }

  /** @frame */
  frame(now: number): void {
    if (!this.window.isOpen) return;
    this.window.frame(now);
    if (now - this.askedAt > SEASON_REFRESH_MS) this.ask(now);
  }

  private ask(now: number): void {
    this.askedAt = now;
    this.options.send("seasonView", EMPTY_PAYLOAD);
  }
}
