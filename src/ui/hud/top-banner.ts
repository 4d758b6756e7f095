/** News for everybody, one after another across the top of the screen. */
import type { AnnounceKind, AnnounceMessage } from "#shared/protocol/social/announcements";
import { sanitizeChatText } from "#ui/chat/chat-text";
import { type BannerKind, BannerQueue, bannerMs } from "./banner-queue";
import { hudPart } from "./lanes";
import "./top-banner.css";
import { SeenClock } from "./seen-clock";

/** Kinds with colours of their own; all others look like their tier. */
const KINDS_WITH_LOOK: ReadonlySet<string> = new Set([
  "special",
  "quest",
  "rare",
  "very_rare",
  "mitik",
] satisfies AnnounceKind[]);

export class TopBanner {
  private readonly el: HTMLElement;
  private readonly clock: SeenClock;
  private readonly queue = new BannerQueue();
  /** Infinity while none shows. */
  private hideAt = Number.POSITIVE_INFINITY;

  constructor(host: HTMLElement) {
    this.el = hudPart("banner", host);
    this.el.ariaLive = "polite";
    this.clock = new SeenClock(this.el);
  }

  /** Waits for its turn. */
  push(text: string, tier: AnnounceMessage["tier"], kind: BannerKind): void {
    const clean = sanitizeChatText(text);
    if (clean) this.queue.push(clean, tier, kind);
  }

  /** Keeps all banners waiting while a result is revealed. */
  hold(on: boolean): void {
    this.queue.hold(on);
  }

  /** @frame Page clock. */
  update(pageTime: number): void {
    const { el } = this;
    const now = this.clock.at(pageTime);
    if (now >= this.hideAt) {
      this.hideAt = Number.POSITIVE_INFINITY;
      el.classList.remove("show");
    }
    const banner = this.queue.next(now);
    if (!banner) return;
    const { text, tier, kind } = banner;
    this.hideAt = now + bannerMs(banner);
    el.textContent = text;
    el.className = `banner ${tier}${KINDS_WITH_LOOK.has(kind) ? ` ${kind}` : ""}`;
    void el.offsetWidth; // forces a layout, which restarts the transition
    el.classList.add("show");
  }
}
