/**
 * One large word for some seconds: what land this is, a new level, a stun. It stands below whatever hangs at the top of
 * the screen, be it a foe, a boss or news, and sinks when more comes.
 */
import { zoomOf } from "#platform/page/css-zoom";
import { appendEl } from "#platform/page/elements";
import { freePlace, watchSizes } from "./free-place";
import type { ToastKind } from "./zone-banners";

const SHOWN_MS = 3000;
const ABOVE =
  ".target-frame, .player-frame, .boss-bar, .war-hud, .dz-strip, .dz-exit, .banner.show, .player-announce.show";

export class BigWord {
  private readonly el: HTMLElement;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly host: HTMLElement) {
    this.el = appendEl("div", "toast", host);
    watchSizes(host, () => this.place());
  }

  /** One at a time. */
  show(text: string, kind: ToastKind = "", ms = SHOWN_MS, sub = ""): void {
    const { el } = this;
    el.textContent = text.replace(" —", "\u00a0—"); // no line begins with it
    if (sub) appendEl("div", "toast-sub", el, sub);
    el.dataset.kind = kind;
    el.classList.remove("show");
    void el.offsetWidth; // starts the animation anew
    el.classList.add("show");
    this.place();
    clearTimeout(this.timer);
    this.timer = setTimeout(() => el.classList.remove("show"), ms);
  }

  private place(): void {
    const { el, host } = this;
    if (!el.classList.contains("show")) return;
    el.style.top = "";
    const own = el.getBoundingClientRect();
    const above = [...host.querySelectorAll(ABOVE)].map((part) => part.getBoundingClientRect());
    const { top } = freePlace(
      own,
      above.filter(({ width }) => width > 0),
      "down",
    );
    if (top !== own.top) el.style.top = `${(top - host.getBoundingClientRect().top) / zoomOf(el)}px`;
  }
}
