import { expect, test } from "vitest";
import { cosRingBudget, pickCosRings, type Wanted } from "./cosmetic-rings";

const wanted = (...distances: number[]): Wanted[] =>
  distances.map((distance) => ({ id: `p${distance}`, ring: "fire", x: 0, z: 0, distance }));

test("the own ring and the nearest others within the range", () => {
  const rings = wanted(27, 3, 29, 12, 8, 20, 25, 60, 5, 1);
  pickCosRings(rings, "p60", cosRingBudget("low", false));
  expect(rings.map(({ distance }) => distance)).toEqual([60, 1, 3, 5, 8, 12]);
});

test("weak phones show none", () => {
  const rings = wanted(0, 1);
  pickCosRings(rings, "p0", cosRingBudget("low", true));
  expect(rings).toEqual([]);
});
