import { expect, test } from "vitest";
import { SnapshotBuffer } from "./snapshot-buffer";

test("shows the place of 100 ms ago between two updates", () => {
  const buffer = new SnapshotBuffer();
  expect(buffer.sample(0)).toBeNull();
  buffer.push(1000, 0, 0, 3);
  buffer.push(1050, 1, 2, -3);
  expect(buffer.sample(1000)).toMatchObject({ x: 0, z: 0 });
  expect(buffer.sample(1125)).toMatchObject({ t: 1025, x: 0.5, z: 1, facing: Math.PI });
  expect(buffer.sample(5000)).toMatchObject({ x: 1, z: 2 });
});

test.each([
  { way: 12, x: 12 },
  { way: 8, x: 4 },
])("a way of $way m in one update", ({ way, x }) => {
  const buffer = new SnapshotBuffer();
  buffer.push(0, 0, 0, 0);
  buffer.push(100, way, 0, 0);
  expect(buffer.sample(150)?.x).toBeCloseTo(x);
});

test("a second update of the same moment replaces the first, and old ones go", () => {
  const buffer = new SnapshotBuffer();
  buffer.push(0, 0, 0, 0);
  buffer.push(0, 5, 0, 0);
  expect(buffer.sample(100)?.x).toBe(5);
  for (let t = 50; t <= 5000; t += 50) buffer.push(t, 5 + t / 1000, 0, 0);
  expect(buffer.sample(0)?.t).toBeGreaterThanOrEqual(3950);
  expect(buffer.latest?.t).toBe(5000);
});

test("who has stood for long sets out from there, not from the past", () => {
  const buffer = new SnapshotBuffer();
  for (let t = 0; t <= 3000; t += 50) buffer.push(t, 2, 0, 0);
  expect(buffer.sample(3000)).toMatchObject({ x: 2, z: 0 });
  buffer.push(3050, 3, 0, 0);
  expect(buffer.sample(3100)?.x).toBe(2);
  expect(buffer.sample(3125)?.x).toBeCloseTo(2.5);
});
