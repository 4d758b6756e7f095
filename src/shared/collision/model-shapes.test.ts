import { expect, test } from "vitest";
import { envModelColliders, footprintRadius, modelColliders, type PlacedModel } from "./model-shapes";

const placed: PlacedModel = { model: "hl/Hut", x: 10, z: 20, height: 2, yaw: 0, kind: "building" };

test("a turned model turns its circles", () => {
  const centres = (yaw: number) => modelColliders({ ...placed, yaw }).map(({ x, z }) => [x, z]);
  expect(centres(0)).toEqual([
    [10, 20],
    [10 - 0.94, 20],
    [10 + 0.94, 20],
  ]);
  const [, turned] = centres(Math.PI / 2);
  expect(turned![0]).toBeCloseTo(10, 12);
  expect(turned![1]).toBeCloseTo(20.94, 12);
});

test("a model covers its circles, its sides or its own radius", () => {
  expect(footprintRadius(placed)).toBeCloseTo(0.91 * 2);
  expect(footprintRadius({ ...placed, model: "env/rubble" })).toBeCloseTo(5.868 * 2);
  expect(footprintRadius({ ...placed, model: "unknown" })).toBeCloseTo(0.6);
  expect(envModelColliders({ ...placed, model: "env/rubble" })).toEqual([]);
});
