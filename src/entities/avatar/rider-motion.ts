/**
 * How a rider moves, in addition to the sitting clip: with the horse's gait, and during attacks. Angles in radians.
 * `u`: progress of an attack, 0 to 1.
 */
import { ATTACK_HIT_FRACTION } from "#shared/character/cast-timing";
import { clamp } from "#shared/clamp";
import { smoothstep } from "#shared/random/noise";

export type Gait = "Idle" | "Idle2" | "Run" | "Gallop";
/** 1 is the right side, -1 the left one. */
export type Side = 1 | -1;

/** `bob`: metres; all others are angles. */
export interface RiderMotion {
  bob: number;
  hips: number;
  spine: number;
  head: number;
  sway: number;
  arms: number;
  knees: number;
}

export function stillRider(): RiderMotion {
  return { bob: 0, hips: 0, spine: 0, head: 0, sway: 0, arms: 0, knees: 0 };
}

interface ArmPose {
  pitch: number;
  roll: number;
  yaw: number;
  /** The next three turn the forearm. */
  fore: number;
  foreYaw: number;
  foreTwist: number;
}

export interface RiderPose {
  lean: number;
  twist: number;
  bow: number;
  hips: number;
  headKeep: number;
  armR: ArmPose;
  armL: ArmPose;
}

/** `peak` and `lag`: shares of a stride. */
const RIDER_MOTION: Readonly<Record<Gait, RiderMotion & { lean: number; lift: number; peak: number; lag: number }>> = {
  Idle: {
    bob: 0.004,
    hips: 0.008,
    spine: 0.018,
    sway: 0.006,
    arms: 0.02,
    knees: 0,
    lean: 0,
    lift: 0,
    peak: 0,
    lag: 0,
    head: 0,
  },
  Idle2: {
    bob: 0.004,
    hips: 0.012,
    spine: 0.02,
    sway: 0.03,
    arms: 0.03,
    knees: 0,
    lean: 0,
    lift: 0,
    peak: 0,
    lag: 0,
    head: 0,
  },
  Run: {
    bob: 0.014,
    hips: 0.045,
    spine: 0.03,
    sway: 0.016,
    arms: 0.05,
    knees: 0.06,
    lean: 0.07,
    lift: 0.006,
    peak: 0.25,
    lag: 0.07,
    head: 0,
  },
  Gallop: {
    bob: 0.02,
    hips: 0.07,
    spine: 0.04,
    sway: 0.022,
    arms: 0.07,
    knees: 0.09,
    lean: 0.2,
    lift: 0.025,
    peak: 0.17,
    lag: 0.08,
    head: 0,
  },
};

/** The spine compensates this share of the hips' motion (`COUNTER`), and the head this share of what is left. */
export const COUNTER = 0.55;
export const HEAD_KEEP = 0.8;

/** Writes the motion into `out`, or adds it if `add` is true. `phase`: progress of the stride, 0 to 1. */
export function riderMotion(gait: Gait, phase: number, out: RiderMotion, weight = 1, add = false): RiderMotion {
  const g = RIDER_MOTION[gait];
  const o = 2 * Math.PI * (phase - g.peak);
  const s = o - 2 * Math.PI * g.lag;
  const hips = g.hips * Math.sin(o);
  const spine = g.lean - COUNTER * hips + g.spine * Math.sin(s + 0.6);
  if (!add) out.bob = out.hips = out.spine = out.head = out.sway = out.arms = out.knees = 0;
  out.bob += weight * (g.lift + g.bob * Math.cos(s));
  out.hips += weight * hips;
  out.spine += weight * spine;
  out.head -= weight * HEAD_KEEP * (hips + spine);
  out.sway += weight * g.sway * Math.sin(o + 1.3);
  out.arms += weight * (0.6 * g.lean + g.arms * Math.sin(s - 0.4));
  out.knees += weight * g.knees * (0.5 + 0.5 * Math.cos(s + Math.PI));
  return out;
}

/** How far the rider leans into a turn. `yawRate`: radians per second. `speed`: metres per second. */
export function turnLean(yawRate: number, speed: number): number {
  return clamp(0.012 * yawRate * speed, -0.12, 0.12);
}

/** 0 before `a`, 1 after `b`, with a smooth transition between them. */
export function ramp(u: number, a: number, b: number): number {
  return smoothstep(a, b, u);
}

const HIT = ATTACK_HIT_FRACTION;

/** How far a strike bends the rider. `cross`: strikes to the left, across the body. */
const RIDER_POSE = {
  swing: {
    lean: 0.6,
    twist: 0.6,
    bow: 0.22,
    raise: -2.5,
    down: 0.1,
    out: 0.8,
    fore: 1.3,
    yaw: 0.3,
    foreTwist: -1.8,
    crossTwist: 0.75,
    crossOut: 0.5,
    crossYaw: -0.3,
    rein: -0.25,
  },
  throw: { wind: 0.4, through: 0.3, bow: 0.28, lean: 0.08, cock: -2.3, out: -1.5, side: 0.25, fore: 0.9, bend: -0.5 },
};
/** How far the body follows the arms if a clip moves them. */
const TORSO_FOLLOW = { lean: 0.55, turnMin: 0.45, turnMax: 1.15, bow: 0.2, hips: 0.12, head: 0.2 };

export function restingPose(): RiderPose {
  const arm = (): ArmPose => ({ pitch: 0, roll: 0, yaw: 0, fore: 0, foreYaw: 0, foreTwist: 0 });
  return { lean: 0, twist: 0, bow: 0, hips: 0, headKeep: 0.5, armR: arm(), armL: arm() };
}

function reset(pose: RiderPose): void {
  pose.lean = pose.twist = pose.bow = pose.hips = 0;
  pose.headKeep = 0.5;
  for (const arm of [pose.armR, pose.armL]) {
    arm.pitch = arm.roll = arm.yaw = arm.fore = arm.foreYaw = arm.foreTwist = 0;
  }
}

/** Pose of a strike with the right arm, to either side. */
export function proceduralSwingPose(u: number, side: Side, pose: RiderPose): RiderPose {
  reset(pose);
  if (u <= 0 || u >= 1) return pose;
  const reach = ramp(u, 0, HIT) * (1 - ramp(u, HIT + 0.08, 1));
  const raise = ramp(u, 0, 0.62 * HIT);
  const strike = ramp(u, 0.62 * HIT, 1.08 * HIT);
  const back = 1 - ramp(u, HIT + 0.12, 1);
  const right = side > 0;
  const { swing } = RIDER_POSE;
  pose.lean = side * swing.lean * reach;
  pose.twist = side * (right ? swing.twist : swing.crossTwist) * reach;
  pose.bow = swing.bow * strike * back;
  pose.armR.pitch = (swing.raise * raise * (1 - strike) + swing.down * strike) * back;
  pose.armR.roll = (right ? -swing.out : swing.crossOut) * Math.max(0.5 * raise, strike) * back;
  pose.armR.yaw = (right ? swing.yaw : swing.crossYaw) * strike * back;
  pose.armR.fore = swing.fore * strike * back;
  if (right) pose.armR.foreTwist = swing.foreTwist * strike * back;
  pose.armL.pitch = swing.rein * reach;
  return pose;
}

/** Pose of a rider who throws a dagger with the hand of this side. */
export function throwPose(u: number, side: Side, pose: RiderPose): RiderPose {
  reset(pose);
  if (u <= 0 || u >= 1) return pose;
  const wind = ramp(u, 0, 0.6 * HIT);
  const release = ramp(u, 0.6 * HIT, HIT);
  const back = 1 - ramp(u, HIT + 0.15, 1);
  const thrown = RIDER_POSE.throw;
  pose.twist = side * (thrown.wind * wind * (1 - release) - thrown.through * release) * back;
  pose.lean = -side * thrown.lean * release * back;
  pose.bow = thrown.bow * release * back;
  const arm = side > 0 ? pose.armR : pose.armL;
  arm.pitch = (thrown.cock * wind * (1 - release) + thrown.out * release) * back;
  arm.roll = -side * thrown.side * wind * (1 - release) * back;
  arm.fore = (thrown.bend * wind * (1 - release) + thrown.fore * release) * back;
  return pose;
}

/** Pose of the body if a clip moves the arms. `aim`: angle to the target; null without one. */
export function torsoFollowPose(u: number, side: Side, aim: number | null, pose: RiderPose): RiderPose {
  reset(pose);
  if (u <= 0 || u >= 1) return pose;
  const follow = ramp(u, 0.35 * HIT, HIT) * (1 - ramp(u, HIT + 0.1, 1));
  const wind = ramp(u, 0, 0.45 * HIT) * (1 - ramp(u, 0.45 * HIT, 0.9 * HIT));
  const turn = clamp(Math.abs(aim ?? 0), TORSO_FOLLOW.turnMin, TORSO_FOLLOW.turnMax);
  pose.hips = TORSO_FOLLOW.hips / TORSO_FOLLOW.lean;
  pose.headKeep = TORSO_FOLLOW.head;
  pose.lean = side * TORSO_FOLLOW.lean * follow;
  pose.twist = side * (turn * follow - 0.2 * wind);
  pose.bow = TORSO_FOLLOW.bow * follow;
  return pose;
}
