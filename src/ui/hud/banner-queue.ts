/** Big news wait for each other: a banner is read to its end before the next one comes. */
import type { AnnounceKind, AnnounceMessage } from "#shared/protocol/social/announcements";

/** `title`: a milestone of the player, announced by the client itself. */
export type BannerKind = AnnounceKind | "title";

const SHOW_MS = { big: 4000, medium: 3000 };
export type BannerTier = keyof typeof SHOW_MS;

export interface Banner {
  text: string;
  tier: BannerTier;
  kind: BannerKind;
}

const GAP_MS = 250;
const MAX_WAITING = 5;

export function bannerMs({ tier }: Banner): number {
  return SHOW_MS[tier];
}

export class BannerQueue {
  private readonly waiting: Banner[] = [];
  private held = false;
  private busyUntil = 0;

  /** Small news appear only in the chat. When too many wait, the oldest `medium` one is dropped first. */
  push(text: string, tier: AnnounceMessage["tier"], kind: BannerKind): void {
    if (tier !== "big" && tier !== "medium") return;
    this.waiting.push({ text, tier, kind });
    while (this.waiting.length > MAX_WAITING) {
      const lesser = this.waiting.findIndex((banner) => banner.tier === "medium");
      this.waiting.splice(Math.max(0, lesser), 1);
    }
  }

  hold(on: boolean): void {
    this.held = on;
  }

  next(now: number): Banner | null {
    if (this.held || now < this.busyUntil) return null;
    const banner = this.waiting.shift();
    if (!banner) return null;
    this.busyUntil = now + bannerMs(banner) + GAP_MS;
    return banner;
  }
}
