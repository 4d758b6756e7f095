import { CastBar } from "#control/combat/cast-bar";
import { castProgress } from "#control/combat/cast-progress";
import { appendEl } from "#platform/page/elements";
import type { TravelCastMessage } from "#shared/protocol/world/travel-cast";

const TRAVEL_CAST_LABELS: Record<NonNullable<TravelCastMessage["what"]>, string> = {
  town: "Köye dönülüyor",
  memory: "Hatırlanan yere dönülüyor",
  mine: "Maden kazılıyor",
  craft: "Üretiliyor",
  search: "Aranıyor…",
};

/** The server's word that it is over may have got lost with the line. */
const END_WITHIN_MS = 5_000;

/** Fills while the server counts: on the way home, at a vein, over a pot far from the crafter. */
export class TravelCastBar {
  private readonly bar: CastBar;
  /** What it shows; changed in place. */
  private readonly state = { name: "", progress: 0 };
  private from = 0;
  /** 0 without a cast. */
  private ms = 0;

  constructor(host: HTMLElement) {
    this.bar = new CastBar(appendEl("div", "mount-cast channel-cast travel-cast", host));
  }

  get casting(): boolean {
    return this.ms > 0;
  }

  /** A text to show as an error. */
  onCast({ kind, ms = 0, label, what, reason }: TravelCastMessage, now: number): string | null {
    if (kind === "start") {
      this.from = now;
      this.ms = ms;
      this.state.name = label ? `${label}…` : what ? (TRAVEL_CAST_LABELS[what] ?? "") : "";
      return null;
    }
    this.end();
    return kind === "cancel" ? (reason ?? null) : null;
  }

  /** @frame Full until the server says that it is over. */
  frame(now: number): void {
    if (!this.casting) return;
    if (now - this.from > this.ms + END_WITHIN_MS) {
      this.end();
      return;
    }
    this.state.progress = castProgress(now, this.from, this.ms) ?? 1;
    this.bar.set(this.state);
  }

  private end(): void {
    this.ms = 0;
    this.bar.set(null);
  }
}
