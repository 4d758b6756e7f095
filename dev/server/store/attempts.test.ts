import { expect, test } from "vitest";
import { Attempts } from "./attempts";

const MINUTE = 60_000;

test("each try beyond the free ones doubles the wait, and a rest ends it", () => {
  const attempts = new Attempts(2);
  expect(attempts.begin("a", 0)).toBe(0);
  expect(attempts.begin("a", 0)).toBe(0);
  expect(attempts.begin("a", 1_000)).toBe(4_000);
  expect(attempts.begin("b", 1_000)).toBe(0);
  expect(attempts.begin("a", 5_000)).toBe(0);
  expect(attempts.begin("a", 5_000)).toBe(10_000);
  expect(attempts.begin("b", 10 * MINUTE)).toBe(0);
  expect(attempts.begin("a", 16 * MINUTE)).toBe(0);
  expect(attempts.begin("a", 16 * MINUTE)).toBe(0); // as free as at first
  expect(attempts.begin("b", 16 * MINUTE)).toBe(0);
  expect(attempts.begin("b", 16 * MINUTE)).toBe(10_000); // tried in between, so all its tries count
});
