import { expect, test } from "vitest";
import { formatCount, formatDecimal, goldAmountText } from "./number-texts";

test("counts are whole and grouped with dots", () => {
  expect(formatCount(1234567.9)).toBe("1.234.567");
  expect(goldAmountText(12500)).toBe("12.500 altın");
});

test.each([
  [1.5, "1,5"],
  [2, "2"],
  [0.125, "0,13"],
  [1234.567, "1234,57"],
])("%d with at most two decimals reads %s", (value, text) => {
  expect(formatDecimal(value)).toBe(text);
});
