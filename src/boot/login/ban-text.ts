import type { BanInfo } from "../../shared/protocol/http";

const TURKEY_OFFSET_MS = 3 * 3_600_000;

export function banEndText(ban: BanInfo): string {
  return ban.until === 0 ? "Kalıcı" : `${turkeyDateTime(ban.until)} (Türkiye saati)`;
}

/** The same on every device, whatever its time zone. */
export function turkeyDateTime(time: number): string {
  const date = new Date(time + TURKEY_OFFSET_MS);
  const two = (value: number) => String(value).padStart(2, "0");
  const day = `${two(date.getUTCDate())}.${two(date.getUTCMonth() + 1)}.${date.getUTCFullYear()}`;
  return `${day} ${two(date.getUTCHours())}:${two(date.getUTCMinutes())}`;
}
