import { expect, test } from "vitest";
import { isDeleteConfirmWord, lastMomentText, relativeDayText } from "./account-texts";

test.each([
  ["sil", true],
  [" Sil ", true],
  ["SIL", true],
  ["SİL", true],
  ["silme", false],
  ["", false],
  [7, false],
])("%j confirms a deletion: %s", (word, confirms) => {
  expect(isDeleteConfirmWord(word)).toBe(confirms);
});

const at = (day: number, hour: number, minute: number) => new Date(2026, 9, day, hour, minute).getTime();

test.each([
  { rule: "minutes before midnight were yesterday", time: at(19, 23, 58), now: at(20, 0, 3), text: "dün 23:58" },
  { rule: "earlier on the same day", time: at(20, 0, 5), now: at(20, 23, 59), text: "bugün 00:05" },
  { rule: "a device's clock may run behind", time: at(21, 9, 0), now: at(20, 9, 0), text: "bugün 09:00" },
  { rule: "six days", time: at(14, 23, 0), now: at(20, 1, 0), text: "6 gün önce" },
  { rule: "a week gives the date", time: at(3, 12, 0), now: at(10, 1, 0), text: "03.10.2026" },
])("$rule", ({ time, now, text }) => {
  expect(relativeDayText(time, now)).toBe(text);
});

test("the moment of a deletion is written out", () => {
  expect(lastMomentText(new Date(2026, 11, 2, 0, 30).getTime())).toBe("2 Aralık 2026 00:30");
});
