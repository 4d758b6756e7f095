import { formatCount } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { CalendarReward, CalendarView } from "#shared/protocol/progress/calendar";
import type { RestView } from "#shared/protocol/progress/rest";

const CYCLE_DAYS = 28;
const MINUTE = 60_000;

export type CalendarCellState = "claimed" | "claimedToday" | "today" | "future";

export function calendarCellState(
  { position, claimedToday }: Pick<CalendarView, "position" | "claimedToday">,
  box: number,
): CalendarCellState {
  if (claimedToday && box === (position + CYCLE_DAYS - 1) % CYCLE_DAYS) return "claimedToday";
  if (box < position) return "claimed";
  return !claimedToday && box === position ? "today" : "future";
}

export function calendarRewardText(map: Pick<MapInfo, "items">, rewards: readonly CalendarReward[]): string {
  return rewards
    .map(({ itemId, qty, days, premium = 0 }) => {
      if (!itemId) return `${formatCount(premium)} Ejder Parası`;
      const name = ownEntry(map.items, itemId)?.name ?? itemId;
      return `${qty > 1 ? `${qty} × ` : ""}${name}${days ? ` (${days} gün)` : ""}`;
    })
    .join(", ");
}

export function restDurationText(ms: number): string {
  const minutes = Math.floor(ms / MINUTE);
  const hours = Math.floor(minutes / 60);
  if (hours === 0) return `${minutes} dakika`;
  return minutes % 60 === 0 ? `${hours} saat` : `${hours} saat ${minutes % 60} dakika`;
}

/** Why the doubled reward cannot be had; null when it can. */
export function restDoubleBlocker(
  { doublesLeft, doublePrice }: Pick<RestView, "doublesLeft" | "doublePrice">,
  balance: number,
): string | null {
  if (doublesLeft <= 0) {
    return "Bu haftaki ücretli hızlandırma hakkın bitti (2 katı toplama ya da 2× parşömen, haftada 1)";
  }
  return balance < doublePrice ? "Yeterli Ejder Paran yok" : null;
}
