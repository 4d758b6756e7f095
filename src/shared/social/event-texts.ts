import { formatDecimal } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { EventKind } from "#shared/protocol/world/events";

export const BOSS_REWARD_CLAIMED_TEXT = "Bugün bu boss'tan ödül aldın, yarın tekrar.";

const EVENT_KIND_NAMES: Record<EventKind, string> = {
  tecrube: "Tecrübe",
  dusme: "Düşme şansı",
  altin: "Altın",
  metin: "Metin taşı doğma hızı",
};

/** "Tecrübe ×1,5"; of a kind that is newer than this client only the factor. */
export function eventMultiplierText(kind: EventKind, factor: number): string {
  return `${ownEntry(EVENT_KIND_NAMES, kind) ?? ""} ×${formatDecimal(factor)}`.trim();
}
