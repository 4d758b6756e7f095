import { expect, test } from "vitest";
import {
  clockText,
  dateText,
  daysHoursMinutesText,
  durationText,
  eventTimeLeftText,
  formatHoursMinutes,
  formatMinSec,
  hoursMinutesText,
  minutesLeftText,
  remainingTimeText,
  seasonTimeText,
  shortDuration,
  timeOfDayText,
  waitText,
} from "./time-texts";

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

const readings: [read: (ms: number) => string, ms: number, text: string][] = [
  [clockText, -5 * SECOND, "00:00"],
  [clockText, 61_001, "01:02"],
  [clockText, 6000 * SECOND, "100:00"],
  [formatMinSec, 61_001, "1:02"],
  [durationText, 0, "1 dk"],
  [durationText, HOUR, "1 sa 0 dk"],
  [durationText, HOUR + MINUTE + 1, "1 sa 2 dk"],
  [formatHoursMinutes, -1, "0 dk"],
  [formatHoursMinutes, HOUR - 1, "1 sa 0 dk"],
  [minutesLeftText, 59 * SECOND, "1 dk'dan az"],
  [minutesLeftText, 61 * MINUTE + 59_999, "1 sa 1 dk"],
  [hoursMinutesText, 1, "1 dk"],
  [hoursMinutesText, 2 * HOUR, "2 sa"],
  [hoursMinutesText, 95 * MINUTE, "1 sa 35 dk"],
  [shortDuration, 0, "0dk"],
  [shortDuration, HOUR, "1sa"],
  [shortDuration, 95 * MINUTE, "1sa 35dk"],
  [waitText, 59 * SECOND, "59 sn"],
  [waitText, 61 * SECOND, "2 dk"],
  [waitText, 3720 * SECOND, "1 sa 2 dk"],
  [eventTimeLeftText, 59 * SECOND, "59 sn"],
  [eventTimeLeftText, 59.5 * SECOND, "1 dk"],
  [eventTimeLeftText, 61 * SECOND, "2 dk"],
  [eventTimeLeftText, 90 * MINUTE, "1 sa 30 dk"],
  [eventTimeLeftText, 125 * MINUTE, "2 sa 05 dk"],
  [eventTimeLeftText, 59 * MINUTE + 1, "1 sa"],
  [seasonTimeText, 2 * DAY + 3 * HOUR + 59 * MINUTE, "2 gün 3 sa"],
  [seasonTimeText, DAY - 1, "24 sa 0 dk"],
  [daysHoursMinutesText, DAY - 1, "1 gün 0 sa"],
  [daysHoursMinutesText, 95 * MINUTE, "1 sa 35 dk"],
  [remainingTimeText, 59_999, "1 dakikadan az"],
  [remainingTimeText, 2 * HOUR, "2 saat"],
  [remainingTimeText, 95 * MINUTE, "1 saat 35 dakika"],
  [remainingTimeText, DAY + 59 * MINUTE, "1 gün"],
  [remainingTimeText, 90_000 * SECOND, "1 gün 1 saat"],
];

for (const [read, ms, text] of readings) {
  test(`${read.name}(${ms}) reads ${text}`, () => {
    expect(read(ms)).toBe(text);
  });
}

test("dates and times of day read as a calendar and a clock show them", () => {
  const newYear = new Date(2027, 0, 1, 9, 5);
  expect(`${dateText(newYear)} ${timeOfDayText(newYear)}`).toBe("01.01.2027 09:05");
});
