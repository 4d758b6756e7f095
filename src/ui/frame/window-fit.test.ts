import { expect, test } from "vitest";
import { fitToViewport } from "./window-fit";

const insets = { top: 0, right: 0, bottom: 0, left: 40 };

test.each([
  { rule: "a window inside stays", box: { left: 100, top: 50, width: 300, height: 200 }, shift: [0, 0] },
  {
    rule: "one that sticks out comes back",
    box: { left: 700, top: 500, width: 300, height: 200 },
    shift: [-206, -106],
  },
  { rule: "one under a notch comes out", box: { left: 0, top: -20, width: 300, height: 200 }, shift: [46, 26] },
  { rule: "a larger one starts at the edge", box: { left: 10, top: -300, width: 900, height: 900 }, shift: [36, 306] },
])("$rule", ({ box, shift }) => {
  const { dx, dy, maxW, maxH } = fitToViewport(box, 800, 600, insets);
  expect([dx, dy]).toEqual(shift);
  expect([maxW, maxH]).toEqual([748, 588]);
});
