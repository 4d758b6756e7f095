import { expect, test } from "vitest";
import { marchToGround, rayToPlane } from "./ground-picking";

const eye = { x: 0, y: 10, z: 0 };
const down = { x: 1, y: -1, z: 0 };

test("a click meets the hill before the plain behind it", () => {
  const hill = (x: number) => (x > 4 && x < 6 ? 5 : 0);
  const hit = marchToGround(eye, down, hill);
  expect(hit?.x).toBeCloseTo(5, 1);
  expect(marchToGround(eye, down, () => 0)?.x).toBeCloseTo(10);
});

test.each([
  { where: "the sky", direction: { x: 1, y: 1, z: 0 } },
  { where: "the horizon", direction: { x: 1, y: 0, z: 0 } },
])("a click on $where leads nowhere", ({ direction }) => {
  expect(marchToGround(eye, direction, () => 0)).toBeNull();
  expect(rayToPlane(eye, direction, 0)).toBeNull();
});

test("from under the ground only the plane can be met", () => {
  expect(marchToGround(eye, down, () => 12)).toBeNull();
  expect(rayToPlane(eye, down, 2)).toEqual({ x: 8, z: 0 });
});
