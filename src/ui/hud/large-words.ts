/** One large word at a time, with a smaller line below it. */
import { appendEl } from "#platform/page/elements";
import { hudPart } from "./lanes";
import { SeenClock } from "./seen-clock";
import type { Toast } from "./zone-banners";
import "./large-words.css";

export class LargeWords {
  private readonly el: HTMLElement;
  private readonly clock: SeenClock;
  /** Infinity while nothing shows. */
  private hideAt = Number.POSITIVE_INFINITY;

  constructor(host: HTMLElement) {
    this.el = hudPart("toast", host);
    this.clock = new SeenClock(this.el);
  }

  show({ text, kind, ms, sub }: Toast, now: number): void {
    const { el } = this;
    el.textContent = text.replace(" —", "\u00a0—"); // no line begins with the dash
    if (sub) appendEl("div", "toast-sub", el, sub);
    el.dataset.kind = kind;
    el.classList.remove("show");
    void el.offsetWidth; // forces a layout, which restarts the animation
    el.classList.add("show");
    el.classList.toggle("momentary", kind === "stun");
    this.hideAt = this.clock.at(now) + ms;
  }

  /** Drops the name of a zone that still waits for room: the player has already left that zone. */
  forgetLand(): void {
    const { classList, dataset } = this.el;
    if (classList.contains("waits") && dataset.kind !== "level") this.hideAt = Number.NEGATIVE_INFINITY;
  }

  /** @frame Page clock. */
  update(now: number): void {
    if (this.clock.at(now) < this.hideAt) return;
    this.hideAt = Number.POSITIVE_INFINITY;
    this.el.classList.remove("show");
  }
}
