import { expect, test } from "vitest";
import { newLevelTitle } from "./level-titles";

const titles = [{ minLevel: 5 }, { minLevel: 10 }];

test.each([
  [1, 4, undefined],
  [9, 10, 10],
  [10, 11, undefined],
  [4, 12, 10],
  [12, 9, undefined],
])("from level %d to %d comes the title of level %s", (from, to, minLevel) => {
  expect(newLevelTitle(titles, from, to)?.minLevel).toBe(minLevel);
});
