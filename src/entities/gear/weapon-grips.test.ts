import { expect, test } from "vitest";
import { curlFingers } from "./finger-curl";
import { DEFAULT_GRIP, gripTransform, type HandEntry, mirrorGrip, SHIELD_GRIP } from "./weapon-grips";

test("the handle is moved into the palm of the body", () => {
  expect(gripTransform(DEFAULT_GRIP, "mwLvl1", "sword")).toEqual({ pos: [-0.112, 0.003, -0.06], rot: [0, Math.PI, 0] });
  expect(gripTransform(DEFAULT_GRIP, "mgLvl1", "staff", "l")).toEqual(DEFAULT_GRIP);
  expect(gripTransform(SHIELD_GRIP, "mwLvl20", "shield", "l")).toEqual(SHIELD_GRIP);
  expect(mirrorGrip(DEFAULT_GRIP).rot[1]).toBeCloseTo(2 * Math.PI);
});

const HAND: HandEntry = { pos: [0.1, 0, 0.2], turn: 0, back: 1, radius: 0.05, angle: 250 };
const bend = (entry: HandEntry, along: number, across: number): number[] => {
  const positions = new Float32Array([entry.pos[0] + along, 7, entry.pos[2] + across]);
  curlFingers(positions, null, entry, () => true);
  return [positions[0]! - entry.pos[0], positions[1]!, positions[2]! - entry.pos[2]];
};

test.each([
  { rule: "the knuckles stay", entry: HAND, at: [0, 0.03], to: [0, 0.03] },
  { rule: "the palm stays", entry: HAND, at: [-0.04, 0.03], to: [-0.04, 0.03] },
  { rule: "one radius is one radian", entry: HAND, at: [0.05, 0.05], to: [0.05 * Math.sin(1), 0.05 * Math.cos(1)] },
  {
    rule: "past the largest angle the finger goes on straight",
    entry: { ...HAND, angle: 90 },
    at: [0.15, 0],
    to: [0, -(0.15 - (0.05 * Math.PI) / 2)],
  },
  {
    rule: "the other hand closes the other way",
    entry: { ...HAND, back: -1 as const, angle: 90 },
    at: [0.15, 0],
    to: [0, 0.15 - (0.05 * Math.PI) / 2],
  },
])("$rule", ({ entry, at, to }) => {
  const [x, y, z] = bend(entry, at[0]!, at[1]!);
  expect(x).toBeCloseTo(to[0]!, 6);
  expect(y).toBe(7);
  expect(z).toBeCloseTo(to[1]!, 6);
});

test("normals turn with the finger", () => {
  const positions = new Float32Array([0.1 + 0.05, 0, 0.2]);
  const normals = new Float32Array([0, 0, 1]);
  curlFingers(positions, normals, HAND, () => true);
  expect(normals[0]).toBeCloseTo(Math.sin(1));
  expect(normals[2]).toBeCloseTo(Math.cos(1));
});
