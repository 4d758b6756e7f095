import { expect, test } from "vitest";
import { clampQuantity, parseGoldInput } from "./typed-numbers";

test.each([
  ["abc", 20, 1],
  ["", 20, 1],
  [500, 20, 20],
  ["3.9", 0, 1],
  ["3.9", 10, 3],
  [-4, 10, 1],
])("the quantity %j of at most %d is %d", (typed, max, quantity) => {
  expect(clampQuantity(typed, max)).toBe(quantity);
});

test.each([
  ["1.500 altın", 1e6, 1500],
  ["12345678901234567890", 1e18, 123456789012345],
  ["2500", 2000.7, 2000],
  ["-", 2000, 0],
])("the gold %j of at most %d is %d", (typed, max, gold) => {
  expect(parseGoldInput(typed, max)).toBe(gold);
});
