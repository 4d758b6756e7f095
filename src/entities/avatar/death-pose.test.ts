import { expect, test } from "vitest";
import { deathClipWarp, deathDissolvePose, deathFallPose } from "./death-pose";

test("a creature falls to its end and settles", () => {
  expect(deathClipWarp(0)).toBe(0);
  expect(deathClipWarp(0.18)).toBeCloseTo(0.06);
  expect(deathClipWarp(0.8)).toBeCloseTo(1);
  expect(deathClipWarp(0.9)).toBeCloseTo(0.93);
  expect(deathClipWarp(5)).toBeCloseTo(1);
});

test("a body without a clip tilts over, bounces once and lies", () => {
  const pose = { sink: 0, tilt: 0, squash: 0 };
  expect(deathFallPose(0, pose)).toEqual({ sink: 0, tilt: 0, squash: 1 });
  expect(deathFallPose(0.78, pose).tilt).toBeCloseTo(1.35);
  expect(deathFallPose(0.89, pose).tilt).toBeCloseTo(1.35 * 0.9);
  expect(deathFallPose(1, pose).tilt).toBeCloseTo(1.35);
});

test("the glow is full in the middle and the body nearly gone at the end", () => {
  const pose = { sink: 0, squash: 0, spread: 0, glow: 0 };
  expect(deathDissolvePose(0.3, pose).glow).toBeCloseTo(0.5);
  expect(deathDissolvePose(0.85, pose).glow).toBeCloseTo(0.5);
  const gone = deathDissolvePose(1, pose);
  expect(gone.glow).toBeCloseTo(0.3);
  expect(gone.squash).toBeCloseTo(0.08);
});
