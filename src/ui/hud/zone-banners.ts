/** Says aloud what kind of land the player enters. */

import { ZONE_LABELS } from "#shared/layout/zones";
import type { ZoneKind } from "#shared/protocol/catalogue/map-info";

export type ToastKind = ZoneKind | "safe" | "danger" | "level" | "stun" | "";

export interface Toast {
  text: string;
  kind: ToastKind;
  ms: number;
  sub?: string;
}

const EDGE_BANNERS: Readonly<Record<"safe" | "danger", Toast>> = {
  safe: { text: "Güvenli Bölge", kind: "safe", ms: 2600, sub: "Köyde canavarlar sana saldırmaz" },
  danger: {
    text: "Tehlikeli Bölge",
    kind: "danger",
    ms: 3200,
    sub: "Köyün dışında canavarlar saldırır — dikkatli ol",
  },
};

/** Whoever walks along the edge of the town does not want to read it each time. */
const ZONE_BANNER_GAP_MS = 15_000;

export class ZoneBanners {
  private zone: ZoneKind | null | undefined;
  private readonly edgeBannerAt = { safe: Number.NEGATIVE_INFINITY, danger: Number.NEGATIVE_INFINITY };

  /** What to say; null for nothing. */
  enter(kind: ZoneKind | null, now: number): Toast | null {
    const before = this.zone;
    this.zone = kind;
    if (before === undefined) return kind && { text: ZONE_LABELS[kind], kind, ms: 2500 };
    if (kind === "boss" || kind === "arena") return { text: ZONE_LABELS[kind], kind, ms: 3000 };
    if ((kind === "town") === (before === "town")) return null;
    const edge = kind === "town" ? "safe" : "danger";
    if (now - this.edgeBannerAt[edge] < ZONE_BANNER_GAP_MS) return null;
    this.edgeBannerAt[edge] = now;
    return EDGE_BANNERS[edge];
  }
}
