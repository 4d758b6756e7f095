/** One large word at a time, with a smaller line below it. */
import { appendEl, restartAnimation } from "#platform/page/elements";
import { hudPart } from "./lanes";
import { SeenClock } from "./seen-clock";
import type { Toast } from "./zone-banners";
import "./large-words.css";

export class LargeWords {
  private readonly el: HTMLElement;
  private readonly clock: SeenClock;
  private shown: Toast | null = null;
  /** Infinity while nothing shows. */
  private hideAt = Number.POSITIVE_INFINITY;

  constructor(host: HTMLElement) {
    this.el = hudPart("toast", host);
    this.clock = new SeenClock(this.el);
  }

  show(toast: Toast, now: number): void {
    const { el } = this;
    const { text, kind, ms, sub } = toast;
    this.shown = toast;
    el.textContent = text.replace(" —", "\u00a0—"); // no line begins with the dash
    if (sub) appendEl("div", "toast-sub", el, sub);
    el.dataset.kind = kind;
    restartAnimation(el, "show");
    el.classList.toggle("momentary", kind === "stun");
    this.hideAt = this.clock.at(now) + ms;
  }

  /** Drops a word that still waits for room, because it is no longer true. */
  withdraw(toast: Toast): void {
    if (toast === this.shown && this.el.classList.contains("waits")) this.hideAt = Number.NEGATIVE_INFINITY;
  }

  /** @frame Page clock. */
  update(now: number): void {
    if (this.clock.at(now) < this.hideAt) return;
    this.hideAt = Number.POSITIVE_INFINITY;
    this.el.classList.remove("show");
  }
}
