import { expect, test } from "vitest";
import { nextTargetId } from "./target-cycling";
import { pinchRadius, quantizeStick } from "./touch-gestures";

const degrees = (angle: number, length = 40) => {
  const radians = (angle / 180) * Math.PI;
  return quantizeStick(Math.cos(radians) * length, -Math.sin(radians) * length);
};

test.each([
  { push: "a touch", pose: degrees(45, 8), right: 0, forward: 0 },
  { push: "up and right", pose: degrees(45, 60), right: Math.SQRT1_2, forward: Math.SQRT1_2 },
  { push: "10° up", pose: degrees(10), right: 1, forward: 0 },
  { push: "12° up", pose: degrees(12), right: 0.924, forward: 0.383 },
  { push: "straight down", pose: degrees(-90), right: 0, forward: -1 },
])("$push", ({ pose, right, forward }) => {
  expect(pose.right).toBeCloseTo(right, 3);
  expect(pose.forward).toBeCloseTo(forward, 3);
});

test("the knob stays in its ring", () => {
  const { knobX, knobY } = degrees(45, 60);
  expect(Math.hypot(knobX, knobY)).toBeCloseTo(52);
});

test("two fingers at half the distance double the way of the camera", () => {
  expect(pinchRadius(6, 200, 100, 4, 15)).toBe(12);
  expect(pinchRadius(10, 200, 100, 4, 15)).toBe(15);
  expect(pinchRadius(6, 0, 100, 4, 15)).toBe(6);
});

test("targets follow each other by distance, then by name", () => {
  const monsters = [
    { id: "c", d: 12 },
    { id: "b", d: 5 },
    { id: "a", d: 5 },
    { id: "far", d: 26 },
  ];
  const order = [null, "a", "b", "c", "far"].map((current) => nextTargetId(monsters, current, 25));
  expect(order).toEqual(["a", "b", "c", "a", "a"]);
  expect(nextTargetId([{ id: "far", d: 26 }], "far", 25)).toBeNull();
});
