/**
 * How lengths of time read. The forms look alike and differ in rounding and words, because each
 * window promises something else: a wait is rounded up, time that is left to use is rounded down.
 */

const MINUTE = 60_000;
const DAY_MINUTES = 1440;

/** For clocks and dates: "07". */
export function twoDigits(value: number): string {
  return String(value).padStart(2, "0");
}

/** "02.12.2026", by the device's calendar. */
export function dateText(date: Date): string {
  return `${twoDigits(date.getDate())}.${twoDigits(date.getMonth() + 1)}.${date.getFullYear()}`;
}

/** "09:05", by the device's clock. */
export function timeOfDayText(date: Date): string {
  return `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
}

const secondsUp = (ms: number): number => Math.max(0, Math.ceil(ms / 1000));
const minutesUp = (ms: number): number => Math.max(0, Math.ceil(ms / MINUTE));
const minutesDown = (ms: number): number => Math.floor(Math.max(0, ms) / MINUTE);

/** "1 sa 0 dk"; without hours "5 dk". */
function hoursAndMinutes(minutes: number): string {
  const hours = Math.floor(minutes / 60);
  return hours > 0 ? `${hours} sa ${minutes % 60} dk` : `${minutes} dk`;
}

/** mm:ss; the minutes go on past 99. */
export function clockText(ms: number): string {
  const seconds = secondsUp(ms);
  return `${twoDigits(Math.floor(seconds / 60))}:${twoDigits(seconds % 60)}`;
}

/** m:ss */
export function formatMinSec(ms: number): string {
  const seconds = secondsUp(ms);
  return `${Math.floor(seconds / 60)}:${twoDigits(seconds % 60)}`;
}

/** A wait that never reads as nothing: at least "1 dk". */
export function durationText(ms: number): string {
  return hoursAndMinutes(Math.max(1, minutesUp(ms)));
}

export function formatHoursMinutes(ms: number): string {
  return hoursAndMinutes(minutesUp(ms));
}

export function minutesLeftText(ms: number): string {
  const minutes = minutesDown(ms);
  return minutes < 1 ? "1 dk'dan az" : hoursAndMinutes(minutes);
}

/** Full hours stand alone: "2 sa". */
export function hoursMinutesText(ms: number): string {
  const minutes = minutesUp(ms);
  return minutes >= 60 && minutes % 60 === 0 ? `${minutes / 60} sa` : hoursAndMinutes(minutes);
}

/** `hoursMinutesText` for narrow places: "1sa 35dk". */
export function shortDuration(ms: number): string {
  return hoursMinutesText(ms).replace(/ (sa|dk)/g, "$1");
}

/** Seconds below a minute, minutes below an hour. */
export function waitText(ms: number): string {
  const seconds = secondsUp(ms);
  if (seconds < 60) return `${seconds} sn`;
  if (seconds < 3600) return `${Math.ceil(seconds / 60)} dk`;
  return `${Math.floor(seconds / 3600)} sa ${Math.floor((seconds % 3600) / 60)} dk`;
}

export function eventTimeLeftText(ms: number): string {
  const seconds = secondsUp(ms);
  if (seconds < 60) return `${seconds} sn`;
  const minutes = Math.ceil(seconds / 60);
  if (minutes < 60) return `${minutes} dk`;
  const hours = Math.floor(minutes / 60);
  return minutes % 60 === 0 ? `${hours} sa` : `${hours} sa ${twoDigits(minutes % 60)} dk`;
}

/** From one day "2 gün 3 sa", with the hours rounded down. */
export function seasonTimeText(ms: number): string {
  const hours = Math.floor(ms / (60 * MINUTE));
  return hours >= 24 ? `${Math.floor(hours / 24)} gün ${hours % 24} sa` : formatHoursMinutes(ms);
}

/** As `seasonTimeText`, but rounded up to minutes first, so that a day starts a minute earlier. */
export function daysHoursMinutesText(ms: number): string {
  const minutes = minutesUp(ms);
  const days = Math.floor(minutes / DAY_MINUTES);
  return days > 0 ? `${days} gün ${Math.floor((minutes % DAY_MINUTES) / 60)} sa` : hoursAndMinutes(minutes);
}

/** In whole words, for an item's remaining life. */
export function remainingTimeText(ms: number): string {
  const minutes = minutesDown(ms);
  if (minutes < 1) return "1 dakikadan az";
  const days = Math.floor(minutes / DAY_MINUTES);
  const hours = Math.floor((minutes % DAY_MINUTES) / 60);
  const rest = minutes % 60;
  if (days > 0) return hours > 0 ? `${days} gün ${hours} saat` : `${days} gün`;
  if (hours > 0) return rest > 0 ? `${hours} saat ${rest} dakika` : `${hours} saat`;
  return `${rest} dakika`;
}

export function timeLeftText(expiresAt: number, now: number): string {
  return `Kalan süre: ${remainingTimeText(expiresAt - now)}`;
}
