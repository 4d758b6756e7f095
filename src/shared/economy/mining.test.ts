import { expect, test } from "vitest";
import { computeMiningLevel } from "./mining";

test.each([
  [99, { level: 1, have: 99, need: 100 }],
  [100, { level: 2, have: 0, need: 200 }],
  [300, { level: 3, have: 0, need: 300 }],
  [1e9, { level: 4, have: 0, need: 0 }],
  [-5, { level: 1, have: 0, need: 100 }],
])("%d experience", (xp, level) => {
  expect(computeMiningLevel({ mining_xp_per_level: 100, mining_max_level: 4 }, xp)).toEqual(level);
});
