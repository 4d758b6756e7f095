import { expect, test } from "vitest";
import { bonusValueText } from "./bonus-text";

test.each([
  ["crit_chance", 2.5, "+%2,5"],
  ["crit_chance", -5, "-%5"],
  ["flat_attack", 12, "+12"],
  ["str", 3, "+3"],
])("%s %d reads %s", (id, value, text) => {
  expect(bonusValueText({ id, value }, (bonus) => bonus === "str")).toBe(text);
});
