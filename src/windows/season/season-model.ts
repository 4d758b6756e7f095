import { passClaimKey } from "#shared/economy/season-pass";
import { goldAmountText } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { SeasonReward, SeasonTrack, SeasonView } from "#shared/protocol/progress/season";

export const TRACKS: readonly SeasonTrack[] = ["premium", "free"];

export type SeasonCellState = "claimed" | "closed" | "locked" | "ready" | "future";

export const SEASON_CELL_HINTS: Record<SeasonCellState, string> = {
  claimed: "Alındı",
  ready: "Almak için tıkla",
  locked: "Premium Sezon Yolu ile açılır",
  future: "Bu seviyeye ulaşınca alınır",
  closed: "Sezon kapalı",
};

export function seasonCellState(view: SeasonView, level: number, track: SeasonTrack): SeasonCellState {
  if (view.claimed.includes(passClaimKey(level, track))) return "claimed";
  if (view.phase !== "active" && view.phase !== "grace") return "closed";
  if (track === "premium" && !view.premium) return "locked";
  return level <= view.level ? "ready" : "future";
}

export function isSeasonCellReady(view: SeasonView, level: number, track: SeasonTrack): boolean {
  const hasReward = view.rewards.some((reward) => reward.level === level && reward.track === track);
  return hasReward && seasonCellState(view, level, track) === "ready";
}

export function seasonReadyCount(view: SeasonView): number {
  let count = 0;
  for (let level = 1; level <= view.level; level++) {
    for (const track of TRACKS) if (isSeasonCellReady(view, level, track)) count++;
  }
  return count;
}

export function seasonRewardText(
  map: Pick<MapInfo, "items">,
  { itemId, qty = 1, days, gold = 0 }: SeasonReward,
): string {
  const parts: string[] = [];
  if (itemId) {
    const name = ownEntry(map.items, itemId)?.name ?? itemId;
    parts.push(`${qty > 1 ? `${qty} × ` : ""}${name}${days ? ` (${days} gün)` : ""}`);
  }
  if (gold > 0) parts.push(goldAmountText(gold));
  return parts.join(", ");
}
