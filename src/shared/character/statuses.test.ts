import { expect, test } from "vitest";
import { isStatusEffect, parseStatuses } from "./statuses";

test.each([
  { rule: "a kind without a count is one stack", text: "slow", statuses: { slow: 1 } },
  { rule: "no count is below one stack", text: "poison:0,burn:x", statuses: { poison: 1, burn: 1 } },
  { rule: "unknown kinds are dropped", text: "poison:3,constructor:2,stun", statuses: { poison: 3 } },
  { rule: "a later count of the same kind holds", text: "poison:1,slow,poison:2", statuses: { poison: 2, slow: 1 } },
  { rule: "no text is no status", text: "", statuses: {} },
])("$rule", ({ text, statuses }) => {
  expect(parseStatuses(text)).toEqual(statuses);
});

test("words that every object has are no status effects", () => {
  expect(isStatusEffect("stun")).toBe(true);
  expect(isStatusEffect("toString")).toBe(false);
});
