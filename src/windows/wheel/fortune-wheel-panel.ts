import "#ui/items/items.css";
import "./wheel.css";
import { appendEl } from "#platform/page/elements";
import { countItem } from "#shared/items/bag";
import { formatCount } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { WheelDef, WheelSpin, WheelSpinResult, WheelTier, WheelView } from "#shared/protocol/economy/wheel";
import type { BagSlot } from "#shared/protocol/items";
import type { ClassId } from "#shared/protocol/words";
import { waitText } from "#shared/time-texts";
import { onPress } from "#ui/frame/on-press";
import { redrawFor } from "#ui/frame/redraw";
import { WheelDisc } from "./wheel-disc";
import { bestWheelResult } from "./wheel-maths";
import { WheelOverlay } from "./wheel-overlay";

const TICKET_ID = "s_wheel_ticket";
const REFRESH_MS = 30_000;

export type WheelSound = "tick" | "win" | "winRare" | "winJackpot";
const WIN_SOUNDS: Record<WheelTier, WheelSound> = {
  siradan: "win",
  nadir: "winRare",
  destansi: "winRare",
  buyuk: "winJackpot",
};

interface SpinButton {
  className: string;
  title: string;
  about: string;
  /** Why it can't be pressed, or "". */
  blocker: string;
  tip: string;
  spin: WheelSpin;
}

/** A disc of equal segments that stops on what the server has drawn. */
export class FortuneWheelPanel {
  readonly el = appendEl("div", "wheel-panel");

  private readonly disc: WheelDisc;
  private readonly info: HTMLElement;
  private readonly buttons: HTMLElement;
  private readonly overlay: WheelOverlay;
  private view: WheelView | null = null;
  private viewAt = 0;
  private balance = 0;
  private tickets = 0;
  private cls: ClassId = "warrior";
  private busy = false;
  private timer: ReturnType<typeof setInterval> | undefined;
  private key = "";

  constructor(
    map: MapInfo,
    private readonly wheel: WheelDef,
    /** `askView`: the answer comes by `setView`. */
    private readonly handlers: { spin(spin: WheelSpin): void; sound(cue: WheelSound): void; askView(): void },
  ) {
    const stage = appendEl("div", "wh-stage", this.el);
    appendEl("div", "wh-rim", stage);
    this.disc = new WheelDisc(map, wheel.prizes, () => handlers.sound("tick"));
    stage.append(this.disc.el);
    appendEl("div", "wh-hub", stage, "Kader");
    appendEl("div", "wh-pointer", stage);
    stage.onclick = () => this.disc.stop();
    const side = appendEl("div", "wh-side", this.el);
    this.info = appendEl("div", "wh-info", side);
    this.buttons = appendEl("div", "wh-buttons", side);
    this.overlay = new WheelOverlay(this.el, map, wheel, () => this.draw());
    this.disc.buildDisc(this.cls);
    this.draw();
  }

  static ticketsIn(bag: readonly BagSlot[]): number {
    return countItem(bag, TICKET_ID);
  }

  setClass(cls: ClassId): void {
    if (cls === this.cls) return;
    this.cls = cls;
    this.disc.buildDisc(cls);
  }

  setBalance(balance: number): void {
    this.balance = balance;
    this.draw();
  }

  setTickets(tickets: number): void {
    this.tickets = tickets;
    this.draw();
  }

  setView(view: WheelView): void {
    this.view = view;
    this.viewAt = performance.now();
    this.draw();
  }

  /** A spin is asked for. */
  setBusy(busy: boolean): void {
    this.busy = busy;
    this.draw();
  }

  /** Hiding the wheel ends a running spin at once. The player still gets the prize. */
  shown(on: boolean): void {
    clearInterval(this.timer);
    if (!on) {
      this.disc.stop();
      return;
    }
    this.handlers.askView();
    this.timer = setInterval(() => {
      if (this.waitMs() === 0) this.handlers.askView();
      this.draw();
    }, REFRESH_MS);
  }

  /** `tell` shows what was won. It is called once the disc has stopped. */
  play(results: readonly WheelSpinResult[], instant: boolean, tell: () => void): void {
    this.disc.stop();
    const { prizes } = this.wheel;
    const best = bestWheelResult(results, prizes);
    const index = prizes.findIndex(({ id }) => id === best?.prizeId);
    const prize = prizes[index];
    this.overlay.close();
    this.el.classList.add("spinning");
    this.disc.spinTo(Math.max(0, index), instant, () => {
      this.el.classList.remove("spinning");
      this.overlay.showPrizes(results, prize, this.cls);
      this.handlers.sound(ownEntry(WIN_SOUNDS, prize?.tier ?? "") ?? "win");
      tell();
      this.draw();
    });
    this.draw();
  }

  private draw(): void {
    const buttons = this.spinButtons();
    const isOut = this.busy || this.disc.spinning || this.view === null;
    const lines = this.infoLines();
    const key = JSON.stringify([buttons, isOut, lines, this.disc.spinning]);
    if (key === this.key) return;
    this.key = key;
    redrawFor(this.el.closest<HTMLElement>(".game-window") ?? this.el, () => {
      this.renderInfo(lines);
      this.buttons.replaceChildren();
      for (const { className, title, about, blocker, tip, spin } of buttons) {
        const button = this.addButton(className, title, about);
        button.disabled = isOut || blocker !== "";
        button.title = blocker || tip;
        onPress(button, (event) => {
          if (!this.busy && !this.overlay.isForClose(event)) this.handlers.spin(spin);
        });
      }
      const odds = this.addButton("odds", "Oranlar", "bütün ödüller ve şansları");
      odds.disabled = this.disc.spinning;
      odds.onclick = () => this.overlay.showOdds(this.cls);
    });
  }

  private renderInfo(lines: readonly (readonly [className: string, text: string])[]): void {
    this.info.replaceChildren(...lines.map(([className, text]) => appendEl("div", className, null, text)));
  }

  private addButton(className: string, title: string, about: string): HTMLButtonElement {
    const button = appendEl("button", `wh-btn ${className}`, this.buttons);
    appendEl("b", null, button, title);
    appendEl("small", null, button, about);
    return button;
  }

  private spinButtons(): SpinButton[] {
    const { cost, x10Cost, freePerDay } = this.wheel;
    const poor = (price: number) => (this.balance < price ? "Yetersiz Ejder Parası" : "");
    const free: SpinButton = {
      className: "free",
      title: "Ücretsiz Çevir",
      about: this.freeText(),
      blocker: this.view && this.view.freeLeft <= 0 ? "Her gün 1 ücretsiz çeviriş (gece 00:00'da yenilenir)" : "",
      tip: "Her gün 1 ücretsiz çeviriş (gece 00:00'da yenilenir)",
      spin: { count: 1, pay: "free" },
    };
    const paid: SpinButton[] = [
      {
        className: "ep",
        title: "Çevir",
        about: `${formatCount(cost)} EP`,
        blocker: poor(cost),
        tip: "",
        spin: { count: 1, pay: "ep" },
      },
      {
        className: "ep x10",
        title: "10× Çevir",
        about: `${formatCount(x10Cost)} EP`,
        blocker: poor(x10Cost),
        tip: "Aynı oranlarla 10 çeviriş",
        spin: { count: 10, pay: "ep" },
      },
      {
        className: "ticket",
        title: "Biletle Çevir",
        about: `${formatCount(this.tickets)} bilet`,
        blocker: this.tickets > 0 ? "" : "Çark Biletin yok (Minik'te üretilir)",
        tip: "",
        spin: { count: 1, pay: "ticket" },
      },
    ];
    return freePerDay > 0 ? [free, ...paid] : paid;
  }

  private freeText(): string {
    const { view } = this;
    if (!view) return "…";
    if (view.freeLeft > 0) return `bugün ${view.freeLeft} hakkın var`;
    return `${waitText(this.waitMs())} sonra yenilenir`;
  }

  /** Until the free spins come back. */
  private waitMs(): number {
    return Math.max(0, (this.view?.resetInMs ?? 0) - (performance.now() - this.viewAt));
  }

  private infoLines(): [className: string, text: string][] {
    const { pitySpins } = this.wheel;
    const lines: [string, string][] = [
      ["wh-tickets", `Çark Biletin: ${formatCount(this.tickets)}`],
      ["wh-hint", "Bilet Minik'te malzemeyle üretilir. Çarktan çıkan her eşya 🎁 hediyedir."],
    ];
    if (pitySpins <= 0) return lines;
    const pity = this.view
      ? `Büyük ödüle en fazla ${this.view.pityLeft} çeviriş`
      : `Büyük ödül en geç ${pitySpins}. çevirişte`;
    return [["wh-pity", pity], ...lines];
  }
}
