import { expect, test } from "vitest";
import { typedGold } from "./text-field";

/** What browsers make of the typed text in a field for numbers. */
test.each([
  { typed: "1.000", value: "1.000", gold: 1000 },
  { typed: "25.000.000", value: "25.000000", gold: 25_000_000 },
  { typed: "12.7", value: "12.7", gold: 12 },
  { typed: "nothing", value: "", gold: 0 },
  { typed: "-5", value: "-5", gold: 0 },
])("$typed is $gold gold", ({ value, gold }) => {
  expect(typedGold({ value })).toBe(gold);
});
