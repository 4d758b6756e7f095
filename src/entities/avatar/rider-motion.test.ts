import { expect, test } from "vitest";
import { rideBlend, rideClipTime } from "./ride-clips";
import {
  proceduralSwingPose,
  restingPose,
  riderMotion,
  stillRider,
  throwPose,
  torsoFollowPose,
  turnLean,
} from "./rider-motion";

test("gaits blend by weight", () => {
  const idle = riderMotion("Idle", 0, stillRider());
  expect(idle.bob).toBeCloseTo(0.004);
  expect(idle.spine).toBeCloseTo(0.018 * Math.sin(0.6));
  const blended = riderMotion("Gallop", 0.3, riderMotion("Idle", 0, stillRider(), 0.25), 0.75, true);
  const gallop = riderMotion("Gallop", 0.3, stillRider());
  for (const key of Object.keys(idle) as (keyof typeof idle)[]) {
    expect(blended[key], key).toBeCloseTo(0.25 * idle[key] + 0.75 * gallop[key]);
  }
});

test("a rider leans into a turn, but not out of the saddle", () => {
  expect(turnLean(0.5, 6)).toBeCloseTo(0.036);
  expect(turnLean(2, 10)).toBe(0.12);
  expect(turnLean(-2, 10)).toBe(-0.12);
});

test("every strike starts and ends in the resting pose", () => {
  for (const side of [1, -1] as const) {
    for (const u of [0, 1, 1.4, -0.1]) {
      const used = throwPose(0.5, side, restingPose());
      expect(proceduralSwingPose(u, side, used)).toEqual(restingPose());
      expect(throwPose(u, side, used)).toEqual(restingPose());
      expect(torsoFollowPose(u, side, 1, used)).toEqual(restingPose());
    }
    expect(Math.sign(torsoFollowPose(0.65, side, null, restingPose()).twist)).toBe(side);
  }
});

test("the upper clip fades in and out and never runs backwards", () => {
  expect([rideBlend(0), rideBlend(0.5), rideBlend(1)]).toEqual([0, 1, 0]);
  for (const kind of ["warrior", "mage"] as const) {
    for (let u = 0; u < 1; u += 0.1) expect(rideClipTime(u + 0.1, -1, kind)).toBeGreaterThan(rideClipTime(u, -1, kind));
  }
});
