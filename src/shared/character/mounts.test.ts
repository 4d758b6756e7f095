import { expect, test } from "vitest";
import { mountedAttackRange } from "./mounts";

test.each([
  ["mage", 10, true, 10],
  ["assassin", 2, true, 8],
  ["warrior", 2, true, 3.5],
  ["assassin", 2, false, 2],
])("%s with a range of %d m, mounted %s: %d m", (cls, range, mounted, reach) => {
  expect(mountedAttackRange({ mount_throw_range: 8, mount_melee_reach_bonus: 1.5 }, cls, range, mounted)).toBe(reach);
});
