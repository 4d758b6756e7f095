/** How a pet follows its owner: it walks, hops if it is far behind, and looks around while standing. */

import { wrapAngle } from "#control/movement/angles";
import type { Pose } from "#fx/locate";
import { groundDistance } from "#shared/ground-distance";
import type { Point } from "#shared/protocol/words";

export interface PetFollowState extends Pose {
  /** Height above the ground during a hop. */
  y: number;
  mode: "idle" | "walk" | "hop";
  hop: { from: Point & { y: number }; to: Point; seconds: number; duration: number; height: number } | null;
  /** Seconds since the last step. */
  still: number;
  clock: number;
}

/** Metres, seconds, and metres per second. The map can replace `dist`. */
export const PET_FOLLOW = { dist: 1.5, hopBeyond: 8, hopDur: 0.45, walkSpeed: 4 };
/** Hysteresis: the pet starts to walk at a larger distance than it stops, else it would tremble. */
const PET_WALK_MARGIN = 0.35;
const PET_STOP_MARGIN = 0.05;
const PET_SETTLE_S = 0.5;
const STEP_SECONDS = 0.1;
const MOST_SECONDS = 2;

export function makePetFollow(owner: Readonly<Pose>, distance: number): PetFollowState {
  const { x, z } = pointBehind(owner, distance);
  return { x, z, y: 0, facing: owner.facing, mode: "idle", hop: null, still: PET_SETTLE_S, clock: 0 };
}

/** Starts a hop to a place from a server message, which is checked first. */
export function petHopTo(pet: PetFollowState, x: number, z: number): void {
  if (Number.isFinite(x) && Number.isFinite(z)) startPetHop(pet, x, z);
}

function startPetHop(pet: PetFollowState, x: number, z: number): void {
  const distance = groundDistance(x - pet.x, z - pet.z);
  pet.hop = {
    from: { x: pet.x, y: pet.y, z: pet.z }, // the pet may already be in the air
    to: { x, z },
    seconds: 0,
    duration: PET_FOLLOW.hopDur + Math.min(0.5, 0.01 * distance),
    height: Math.min(1.4, 0.35 + 0.04 * distance),
  };
  pet.mode = "hop";
  if (distance > 0.001) pet.facing = Math.atan2(z - pet.z, x - pet.x);
}

/** @frame `speed`: m/s. `dt`: seconds, without a limit after the page was suspended. */
export function advancePetFollow(
  pet: PetFollowState,
  owner: Readonly<Pose>,
  ownerSpeed: number,
  dt: number,
  distance: number,
): void {
  let left = Number.isFinite(dt) ? Math.min(MOST_SECONDS, Math.max(0, dt)) : 0;
  while (left > 1e-9) {
    const step = Math.min(STEP_SECONDS, left);
    stepPetFollow(pet, owner, ownerSpeed, step, distance);
    left -= step;
  }
}

function stepPetFollow(
  pet: PetFollowState,
  owner: Readonly<Pose>,
  ownerSpeed: number,
  dt: number,
  distance: number,
): void {
  pet.clock += dt;
  if (pet.hop) {
    hopOn(pet, pet.hop, dt);
    return;
  }
  const toX = owner.x - pet.x;
  const toZ = owner.z - pet.z;
  const away = groundDistance(toX, toZ);
  if (away > PET_FOLLOW.hopBeyond) {
    const { x, z } = pointBehind(owner, distance);
    startPetHop(pet, x, z);
    return;
  }
  if (away > distance + (pet.mode === "walk" ? PET_STOP_MARGIN : PET_WALK_MARGIN)) {
    const gap = away - distance;
    const speed = Math.max(PET_FOLLOW.walkSpeed, ownerSpeed * 1.1) * Math.min(1.6, 0.6 + 0.5 * gap);
    const step = Math.min(gap, speed * dt);
    pet.x += (toX / away) * step;
    pet.z += (toZ / away) * step;
    pet.facing = Math.atan2(toZ, toX);
    pet.mode = "walk";
    pet.still = 0;
    return;
  }
  pet.still += dt;
  if (pet.still < PET_SETTLE_S) return;
  pet.mode = "idle";
  const toOwner = away > 0.001 ? Math.atan2(toZ, toX) : pet.facing;
  const look = toOwner + 0.9 * Math.sin(0.7 * pet.clock) + 0.35 * Math.sin(1.9 * pet.clock + 1);
  pet.facing += wrapAngle(look - pet.facing) * Math.min(1, 2.5 * dt);
}

function hopOn(pet: PetFollowState, hop: NonNullable<PetFollowState["hop"]>, dt: number): void {
  hop.seconds = Math.min(hop.duration, hop.seconds + dt);
  const share = hop.seconds / hop.duration;
  pet.x = hop.from.x + (hop.to.x - hop.from.x) * share;
  pet.z = hop.from.z + (hop.to.z - hop.from.z) * share;
  pet.y = hop.from.y * (1 - share) + 4 * hop.height * share * (1 - share);
  if (share < 1) return;
  pet.hop = null;
  pet.y = 0;
  pet.mode = "idle";
  pet.still = 0;
}

function pointBehind({ x, z, facing }: Readonly<Pose>, distance: number): Point {
  return { x: x - Math.cos(facing) * distance, z: z - Math.sin(facing) * distance };
}
