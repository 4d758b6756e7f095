import type { BanInfo } from "#shared/protocol/http";
import { twoDigits } from "#shared/time-texts";

const TURKEY_OFFSET_MS = 3 * 3_600_000;

export function banEndText(ban: BanInfo): string {
  return ban.until === 0 ? "Kalıcı" : `${turkeyDateTime(ban.until)} (Türkiye saati)`;
}

/** Date and time in Turkey, whatever the device's time zone. */
export function turkeyDateTime(time: number): string {
  const date = new Date(time + TURKEY_OFFSET_MS);
  const day = `${twoDigits(date.getUTCDate())}.${twoDigits(date.getUTCMonth() + 1)}.${date.getUTCFullYear()}`;
  return `${day} ${twoDigits(date.getUTCHours())}:${twoDigits(date.getUTCMinutes())}`;
}
