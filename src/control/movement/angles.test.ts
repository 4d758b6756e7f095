import { expect, test } from "vitest";
import { facingFromCamera, facingToYaw, headingOf, lerpAngle, wrapAngle } from "./angles";

test("angles wrap into (-π, π]", () => {
  for (let angle = -20; angle <= 20; angle += 0.37) {
    const wrapped = wrapAngle(angle);
    expect(wrapped).toBeGreaterThan(-Math.PI);
    expect(wrapped).toBeLessThanOrEqual(Math.PI);
    expect(Math.sin(wrapped)).toBeCloseTo(Math.sin(angle));
    expect(Math.cos(wrapped)).toBeCloseTo(Math.cos(angle));
  }
  expect(wrapAngle(-Math.PI)).toBe(Math.PI);
});

test("a turn takes the shorter way, across the seam too", () => {
  expect(lerpAngle(3, -3, 0.5)).toBeCloseTo(Math.PI);
  expect(lerpAngle(0.2, -0.2, 0.25)).toBeCloseTo(0.1);
});

test("a facing and its yaw point the same way", () => {
  for (const [x, z] of [
    [1, 0],
    [0, 1],
    [-1, 0.5],
    [-0.3, -2],
  ] as const) {
    expect(Math.cos(facingToYaw(headingOf(x, z)) - Math.atan2(x, z))).toBeCloseTo(1);
  }
});

test("the character looks away from the camera", () => {
  expect(facingFromCamera(-Math.PI / 2)).toBeCloseTo(Math.PI / 2);
});
