import { expect, test } from "vitest";
import { aimAssist } from "./aim-assist";

const here = { x: 0, z: 0 };
const east = { x: 4, z: 0, r: 0.5 };
const north = { x: 0, z: 3, r: 0.5 };

test.each([
  { rule: "the nearest surface wins", targets: [{ x: 0, z: 5, r: 3 }, north], aim: Math.PI / 2 },
  { rule: "on a tie the first one", targets: [{ ...north, z: 4 }, east], aim: Math.PI / 2 },
  { rule: "behind counts too", targets: [{ x: -2, z: 0, r: 0 }], aim: Math.PI },
  { rule: "out of reach", targets: [{ x: 0, z: 9, r: 1 }], aim: 0.3 },
  { rule: "a narrow cone leaves out what is aside", targets: [north, east], halfCone: 0.4, aim: 0 },
  {
    rule: "a body that one stands in counts everywhere",
    targets: [{ x: 0, z: 1, r: 2 }],
    halfCone: 0.1,
    aim: Math.PI / 2,
  },
  { rule: "right on the spot", targets: [{ x: 0, z: 0, r: 1 }], aim: 0.3 },
])("$rule", ({ targets, halfCone, aim }) => {
  expect(aimAssist(here, 0.3, targets, 4, halfCone)).toBeCloseTo(aim);
});
