/** What a player has published with an announcement scroll, at the upper edge of everybody's screen. */
import { appendEl } from "#platform/page/elements";
import { sanitizeChatText } from "#ui/chat/chat-text";
import { hudPart } from "./lanes";
import "./announce-strip.css";
import { SeenClock } from "./seen-clock";

export class AnnounceStrip {
  /** From the setting `hideAnnounce`; whoever sets it true also calls `clear`. */
  hidden = false;
  private readonly el: HTMLElement;
  private readonly clock: SeenClock;
  private readonly name: HTMLElement;
  private readonly text: HTMLElement;
  /** Infinity while nothing shows. */
  private hideAt = Number.POSITIVE_INFINITY;

  constructor(host: HTMLElement) {
    this.el = hudPart("player-announce", host);
    this.el.ariaLive = "polite";
    this.clock = new SeenClock(this.el);
    appendEl("span", "pa-icon", this.el, "📜");
    this.name = appendEl("span", "pa-name", this.el);
    this.text = appendEl("span", "pa-text", this.el);
  }

  get showing(): boolean {
    return this.hideAt !== Number.POSITIVE_INFINITY;
  }

  /** A new one takes the place of the old. */
  show(name: string, text: string, vip: number, seconds: number, now = performance.now()): void {
    if (this.hidden) return;
    this.name.textContent = `${sanitizeChatText(name)}:`;
    this.name.classList.toggle("vip-name", vip > 0);
    this.text.textContent = sanitizeChatText(text);
    this.hideAt = this.clock.at(now) + seconds * 1000;
    this.el.classList.add("show");
  }

  clear(): void {
    this.hideAt = Number.POSITIVE_INFINITY;
    this.el.classList.remove("show");
  }

  /** @frame Page clock. */
  update(now: number): void {
    if (this.clock.at(now) >= this.hideAt) this.clear();
  }
}
