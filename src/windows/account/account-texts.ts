import { dateText, timeOfDayText } from "#shared/time-texts";

const DAY_MS = 86_400_000;

export const DELETE_CONFIRM_WORD = "SİL";

/** The word as Turkish and as other keyboards write it, in any letter case. */
export function isDeleteConfirmWord(text: unknown): boolean {
  if (typeof text !== "string") return false;
  const word = text.trim().toLocaleUpperCase("tr");
  return word === DELETE_CONFIRM_WORD || word === "SIL";
}

/** When a device was last used, by the days of the player's calendar. */
export function relativeDayText(time: number, now = Date.now()): string {
  const date = new Date(time);
  const days = Math.round((midnight(now) - midnight(time)) / DAY_MS);
  if (days <= 0) return `bugün ${timeOfDayText(date)}`;
  if (days === 1) return `dün ${timeOfDayText(date)}`;
  if (days < 7) return `${days} gün önce`;
  return dateText(date);
}

function midnight(time: number): number {
  return new Date(time).setHours(0, 0, 0, 0);
}

/** "2 Aralık 2026 00:30": with the day alone, the player might come back too late. */
export function lastMomentText(time: number): string {
  const date = new Date(time);
  const day = date.toLocaleDateString("tr", { day: "numeric", month: "long", year: "numeric" });
  return `${day} ${timeOfDayText(date)}`;
}
