import { expect, test } from "vitest";
import { locativeSuffix, percentSuffix } from "./number-endings";

test("suffixes follow the spoken number", () => {
  expect(["10", "20", "100", "12,5", "43", "90", "0"].map(percentSuffix)).toEqual(["u", "si", "ü", "i", "ü", "ı", "ı"]);
  expect([1, 3, 6, 20, 30, 40, 70, 100].map(locativeSuffix)).toEqual(["de", "te", "da", "de", "da", "ta", "te", "de"]);
});
