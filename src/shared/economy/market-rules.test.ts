import { expect, test } from "vitest";
import { isValidPrice, listingFee, saleProceeds } from "./market-rules";

test("a positive fee is at least one gold", () => {
  expect(listingFee(50, 1)).toBe(1);
  expect(listingFee(299, 1)).toBe(2);
  expect(listingFee(50, 0)).toBe(0);
});

test("the tax is rounded in favour of the seller", () => {
  expect(saleProceeds(19, 5)).toBe(19);
  expect(saleProceeds(20, 5)).toBe(19);
});

test.each([
  [1000, true],
  [1, true],
  [1001, false],
  [0, false],
  [1.5, false],
  ["5", false],
  [Number.NaN, false],
])("the price %j is valid: %s", (price, valid) => {
  expect(isValidPrice(price, 1000)).toBe(valid);
});
