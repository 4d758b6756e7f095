import { ServerCastBar } from "#control/combat/server-cast-bar";
import type { TravelCastMessage } from "#shared/protocol/world/travel-cast";
import { hudPart } from "#ui/hud/lanes";

const TRAVEL_CAST_LABELS: Record<NonNullable<TravelCastMessage["what"]>, string> = {
  town: "Köye dönülüyor",
  memory: "Hatırlanan yere dönülüyor",
  mine: "Maden kazılıyor",
  craft: "Üretiliyor",
  search: "Aranıyor…",
};

/** Cast bar for scrolls that lead away, for digging, searching and crafting. */
export class TravelCastBar extends ServerCastBar {
  constructor(host: HTMLElement) {
    super(hudPart("mount-cast", host));
  }

  /** Returns a text to show as an error, or null. */
  onCast({ kind, ms = 0, label, what, reason }: TravelCastMessage, now: number): string | null {
    if (kind === "start") {
      this.start(label ? `${label}…` : what ? (TRAVEL_CAST_LABELS[what] ?? "") : "", ms, now);
      return null;
    }
    this.end();
    return kind === "cancel" ? (reason ?? null) : null;
  }
}
