import "../../ui/items/items.css";
import "./wheel.css";
import { appendEl } from "../../boot/page/elements";
import { countItem } from "../../shared/items/bag";
import { formatCount } from "../../shared/number-texts";
import type { MapInfo } from "../../shared/protocol/catalogue/map-info";
import type {
  WheelDef,
  WheelPrize,
  WheelSpin,
  WheelSpinResult,
  WheelTier,
  WheelView,
} from "../../shared/protocol/economy/wheel";
import type { BagSlot } from "../../shared/protocol/items";
import type { ClassId } from "../../shared/protocol/words";
import { waitText } from "../../shared/time-texts";
import { onPress } from "../../ui/frame/on-press";
import { redrawFor } from "../../ui/frame/window-keys";
import { makePrizeIcon, prizeMark } from "./prize-icon";
import { bestWheelResult, easeOutQuart, wheelSegmentAt, wheelStopAngle } from "./wheel-maths";
import { WheelOverlay } from "./wheel-overlay";

const TICKET_ID = "s_wheel_ticket";
const WHEEL_SPIN_MS = 4_200;
const TICK_MS = 45;
const REFRESH_MS = 30_000;
/** With more segments the pictures become smaller. */
const ROOMY_SEGMENTS = 16;

/** Two shades a tier, in turns around the disc. */
const WHEEL_TIER_COLORS: Record<WheelTier, readonly [even: string, odd: string]> = {
  siradan: ["#262019", "#1c1713"],
  nadir: ["#18294a", "#13213c"],
  destansi: ["#37204f", "#2b193f"],
  buyuk: ["#7a5514", "#5f410e"],
};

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

  private readonly disc: HTMLElement;
  private readonly info: HTMLElement;
  private readonly buttons: HTMLElement;
  private readonly overlay: WheelOverlay;
  private view: WheelView | null = null;
  private viewAt = 0;
  private balance = 0;
  private tickets = 0;
  private cls: ClassId = "warrior";
  private busy = false;
  private angle = 0;
  /** Ends the running spin at once. */
  private finish: (() => void) | null = null;
  private timer: ReturnType<typeof setInterval> | undefined;
  private key = "";

  constructor(
    private readonly map: MapInfo,
    private readonly wheel: WheelDef,
    private readonly handlers: { spin(spin: WheelSpin): void; sound(cue: WheelSound): void },
  ) {
    const stage = appendEl("div", "wh-stage", this.el);
    appendEl("div", "wh-rim", stage);
    this.disc = appendEl("div", "wh-disc", stage);
    appendEl("div", "wh-hub", stage, "Kader");
    appendEl("div", "wh-pointer", stage);
    stage.onclick = () => this.finish?.();
    const side = appendEl("div", "wh-side", this.el);
    this.info = appendEl("div", "wh-info", side);
    this.buttons = appendEl("div", "wh-buttons", side);
    this.overlay = new WheelOverlay(this.el, map, wheel, () => this.draw());
    this.buildDisc();
    this.draw();
  }

  static ticketsIn(bag: readonly BagSlot[]): number {
    return countItem(bag, TICKET_ID);
  }

  get spinning(): boolean {
    return this.finish !== null;
  }

  setClass(cls: ClassId): void {
    if (cls === this.cls) return;
    this.cls = cls;
    this.buildDisc();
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

  /** Whoever looks away misses the spin, not the prize. */
  shown(on: boolean): void {
    clearInterval(this.timer);
    if (on) this.timer = setInterval(() => this.draw(), REFRESH_MS);
    else this.finish?.();
  }

  play(results: readonly WheelSpinResult[], instant: boolean): void {
    this.finish?.();
    const { prizes } = this.wheel;
    const best = bestWheelResult(results, prizes);
    const prize = prizes.find(({ id }) => id === best?.prizeId);
    const index = Math.max(
      0,
      prizes.findIndex(({ id }) => id === best?.prizeId),
    );
    const from = this.angle;
    const end = wheelStopAngle(from, index, prizes.length, Math.random() * 2 - 1);
    let frame = 0;
    this.finish = () => {
      cancelAnimationFrame(frame);
      this.finish = null;
      this.turn(end % 360);
      this.el.classList.remove("spinning");
      this.overlay.showPrizes(results, prize, this.cls);
      this.handlers.sound(WIN_SOUNDS[prize?.tier ?? "siradan"]);
      this.draw();
    };
    if (instant) {
      this.finish();
      return;
    }
    this.overlay.close();
    this.el.classList.add("spinning");
    this.draw();

    const startedAt = performance.now();
    let tickedAt = startedAt;
    let ticked = wheelSegmentAt(from, prizes.length);
    const step = (): void => {
      const now = performance.now();
      const progress = (now - startedAt) / WHEEL_SPIN_MS;
      if (progress >= 1) {
        this.finish?.();
        return;
      }
      this.turn(from + (end - from) * easeOutQuart(progress));
      const segment = wheelSegmentAt(this.angle, prizes.length);
      if (segment !== ticked && now - tickedAt > TICK_MS) {
        ticked = segment;
        tickedAt = now;
        this.handlers.sound("tick");
      }
      frame = requestAnimationFrame(step);
    };
    frame = requestAnimationFrame(step);
  }

  private turn(angle: number): void {
    this.angle = angle;
    this.disc.style.transform = `rotate(${angle.toFixed(2)}deg)`;
  }

  private buildDisc(): void {
    const { prizes } = this.wheel;
    const size = 360 / prizes.length;
    const start = `from ${-size / 2}deg`;
    const shades = prizes.map(({ tier }, index) => {
      const color = (WHEEL_TIER_COLORS[tier] ?? WHEEL_TIER_COLORS.siradan)[index % 2];
      return `${color} ${index * size}deg ${(index + 1) * size}deg`;
    });
    const line = "rgba(240, 212, 138, 0.55)";
    this.disc.style.background =
      `repeating-conic-gradient(${start}, ${line} 0deg 0.5deg, transparent 0.5deg ${size}deg), ` +
      `conic-gradient(${start}, ${shades.join(", ")})`;
    this.disc.style.setProperty("--seg", `${size}deg`);
    this.disc.classList.toggle("dense", prizes.length > ROOMY_SEGMENTS);
    this.disc.replaceChildren(...prizes.map((prize, index) => this.makeSegment(prize, index * size)));
    this.turn(this.angle);
  }

  private makeSegment(prize: WheelPrize, angle: number): HTMLElement {
    const segment = appendEl("div", `wh-seg t-${prize.tier}`);
    segment.dataset.prize = prize.id;
    segment.title = prize.name;
    segment.style.transform = `rotate(${angle}deg)`;
    appendEl("span", "wh-icon", segment).append(makePrizeIcon(this.map, prize, this.cls));
    appendEl("small", null, segment, prizeMark(prize));
    return segment;
  }

  private draw(): void {
    const buttons = this.spinButtons();
    const isOut = this.busy || this.spinning || this.view === null;
    const lines = this.infoLines();
    const key = JSON.stringify([buttons, isOut, lines, this.spinning]);
    if (key === this.key) return;
    this.key = key;
    redrawFor(this.el.closest<HTMLElement>(".game-window") ?? this.el, () => {
      this.renderInfo(lines);
      this.buttons.replaceChildren();
      for (const { className, title, about, blocker, tip, spin } of buttons) {
        const button = this.addButton(className, title, about);
        button.disabled = isOut || blocker !== "";
        button.title = blocker || tip;
        onPress(button, () => {
          if (!this.busy) this.handlers.spin(spin);
        });
      }
      const odds = this.addButton("odds", "Oranlar", "bütün ödüller ve şansları");
      odds.disabled = this.spinning;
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
    const wait = Math.max(0, view.resetInMs - (performance.now() - this.viewAt));
    return `${waitText(wait)} sonra yenilenir`;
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
