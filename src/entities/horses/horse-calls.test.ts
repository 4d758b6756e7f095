import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { expect, test } from "vitest";
import { callPath } from "./horse-calls";
import { solveTwoBoneIk } from "./two-bone-ik";
import { whistleWeight } from "./whistle-pose";

const rider = { x: 0, z: 0 };
const flat = (): number => 0;

test("a horse comes from behind to the rider's side", () => {
  const plan = callPath(rider, 0, () => true, flat);
  expect(plan.fade).toBe(false);
  expect(plan.to).toEqual({ x: 0, z: 0.95 });
  expect(plan.from.x).toBeCloseTo(-7);
});

test("it takes the other side and another way where something stands", () => {
  const plan = callPath(rider, 0, (from, to) => to.z < 0 && from.z >= 0 && (from.x === 0 || from.z > 1), flat);
  expect(plan).toMatchObject({ fade: false, to: { z: -0.95 } });
  expect(plan.from.z).toBeGreaterThan(1);
});

test.each([
  { why: "walls", clear: false, height: flat },
  { why: "a slope", clear: true, height: (x: number) => -x },
])("with $why around it appears on the spot", ({ clear, height }) => {
  const plan = callPath(rider, 0, () => clear, height);
  expect(plan.fade).toBe(true);
  expect(plan.from).toEqual(plan.to);
});

test("the hand rises, stays and sinks, at once when the whistle is broken off", () => {
  const at = (ms: number) => whistleWeight(ms, 1500, null, 0);
  expect([at(0), at(350), at(1150), at(1500)]).toEqual([0, 1, 1, 0]);
  expect(whistleWeight(600, 1500, 600, 0.8)).toBe(0.8);
  expect(whistleWeight(850, 1500, 600, 0.8)).toBe(0);
});

test("an elbow keeps both lengths, and a hand that cannot reach stretches the arm", () => {
  const shoulder = new Vector3(0, 1.4, 0);
  const pole = new Vector3(0, -1, 0);
  const near = new Vector3(0.2, 1.5, 0.2);
  const elbow = solveTwoBoneIk(shoulder, near, 0.3, 0.25, pole, new Vector3());
  expect(Vector3.Distance(shoulder, elbow)).toBeCloseTo(0.3);
  expect(Vector3.Distance(near, elbow)).toBeCloseTo(0.25);
  expect(elbow.y).toBeLessThan(1.4);
  const stretched = solveTwoBoneIk(shoulder, new Vector3(9, 1.4, 0), 0.3, 0.25, pole, new Vector3());
  expect(stretched.x).toBeCloseTo(0.3, 2);
});
