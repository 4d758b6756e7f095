import type { Notice } from "#platform/page/notice";
import type { PendingRequests } from "#platform/server/pending-requests";
import type { Send } from "#platform/server/room-link";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { WheelResultMessage, WheelView } from "#shared/protocol/economy/wheel";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { SelfView } from "#shared/protocol/self-view";
import type { PremiumShopWindow } from "#windows/shop/premium-shop-window";
import { FortuneWheelPanel, type WheelSound } from "./fortune-wheel-panel";

const WHEEL_TAB_ID = "cark";

const WHEEL_SOUNDS: Record<WheelSound, [key: string, gain: number]> = {
  tick: ["ui.click", 0.7],
  win: ["ui.coins", 1],
  winRare: ["loot.rare", 1],
  winJackpot: ["loot.legendary", 1],
};

export interface WheelOptions {
  map: MapInfo;
  shop: Pick<PremiumShopWindow, "addExtra" | "isOpen" | "shownExtra">;
  send: Send;
  pending: PendingRequests;
  notice: Notice;
  system(text: string): void;
  play(sound: string, gain: number): void;
}

/** Gives the shop a page with the wheel; does nothing on maps without one. */
export class WheelController {
  private readonly panel: FortuneWheelPanel | null = null;

  constructor(private readonly options: WheelOptions) {
    const { map, shop, send, pending, play } = options;
    if (!map.wheel || map.wheel.prizes.length === 0) return;
    const panel = new FortuneWheelPanel(map, map.wheel, {
      spin: (spin) => send("wheelSpin", spin),
      sound: (cue) => play(...WHEEL_SOUNDS[cue]),
      askView: () => send("wheelView", EMPTY_PAYLOAD),
    });
    this.panel = panel;
    pending.onChange(() => panel.setBusy(pending.isPending("wheelSpin")));
    shop.addExtra({
      id: WHEEL_TAB_ID,
      label: "✦ Kader Çarkı",
      el: panel.el,
      tab: true,
      onShow: (shown) => panel.shown(shown),
    });
  }

  setSelf({ cls, premium = 0, inventory }: SelfView): void {
    this.panel?.setClass(cls);
    this.panel?.setBalance(premium);
    this.panel?.setTickets(FortuneWheelPanel.ticketsIn(inventory));
  }

  onWheel(view: WheelView): void {
    this.panel?.setView(view);
  }

  onWheelResult({ ok, message, results = [], view }: WheelResultMessage): void {
    const { panel } = this;
    if (!panel) return;
    const { shop, notice, system } = this.options;
    if (!ok || results.length === 0) {
      panel.setView(view);
      notice(message, "error");
      return;
    }
    const isInstant = !shop.isOpen || shop.shownExtra !== WHEEL_TAB_ID;
    panel.play(results, isInstant, () => {
      panel.setView(view); // not earlier: a guarantee that starts again would reveal a big prize
      system(message);
    });
  }
}
