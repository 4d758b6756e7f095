import type { Notice } from "#platform/page/notice";
import type { Send } from "#platform/server/room-link";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { WheelResultMessage, WheelSpin, WheelView } from "#shared/protocol/economy/wheel";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { SelfView } from "#shared/protocol/self-view";
import type { PremiumShopWindow } from "#windows/shop/premium-shop-window";
import { FortuneWheelPanel, type WheelSound } from "./fortune-wheel-panel";

const WHEEL_TAB_ID = "cark";
/** An answer lost with the connection must not stop the wheel for good. */
const ANSWER_MS = 8_000;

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
  notice: Notice;
  system(text: string): void;
  play(sound: string, gain: number): void;
}

/** Gives the shop a page with the wheel; does nothing on maps without one. */
export class WheelController {
  private readonly panel: FortuneWheelPanel | null = null;
  private answerTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly options: WheelOptions) {
    const { map, shop, send, play } = options;
    if (!map.wheel || map.wheel.prizes.length === 0) return;
    const panel = new FortuneWheelPanel(map, map.wheel, {
      spin: (spin) => this.spin(spin),
      sound: (cue) => play(...WHEEL_SOUNDS[cue]),
    });
    this.panel = panel;
    shop.addExtra({
      id: WHEEL_TAB_ID,
      label: "✦ Kader Çarkı",
      el: panel.el,
      tab: true,
      onShow(shown) {
        panel.shown(shown);
        if (shown) send("wheelView", EMPTY_PAYLOAD);
      },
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
    this.rest();
    panel.setView(view);
    if (!ok || results.length === 0) {
      notice(message, "error");
      return;
    }
    system(message);
    panel.play(results, !shop.isOpen || shop.shownExtra !== WHEEL_TAB_ID);
  }

  private spin(spin: WheelSpin): void {
    this.panel?.setBusy(true);
    clearTimeout(this.answerTimer);
    this.answerTimer = setTimeout(() => this.rest(), ANSWER_MS);
    this.options.send("wheelSpin", spin);
  }

  private rest(): void {
    clearTimeout(this.answerTimer);
    this.panel?.setBusy(false);
  }
}
