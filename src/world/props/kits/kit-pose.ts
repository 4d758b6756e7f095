/** Where and how a solid of the kits stands. A yaw turns +z towards +x. */
import type { Point } from "#shared/protocol/words";

/** Applied in this order: scale, roll (z), pitch (x), yaw (y), place. */
export interface KitPose extends Point {
  /** 0 when absent, like pitch and roll. */
  y?: number;
  yaw: number;
  pitch?: number;
  roll?: number;
  scale?: number;
}

/** Local x, y, z in metres. */
export type KitPoint = readonly [x: number, y: number, z: number];
/** Metres on the surface. */
export type KitUv = (vertex: KitPoint) => readonly [u: number, v: number];

export function posePoint(pose: KitPose, [x, y, z]: KitPoint): KitPoint {
  const scale = pose.scale ?? 1;
  const [dx, dy, dz] = poseDirection(pose, [x * scale, y * scale, z * scale]);
  return [pose.x + dx, (pose.y ?? 0) + dy, pose.z + dz];
}

export function poseDirection({ yaw, pitch = 0, roll = 0 }: KitPose, [x, y, z]: KitPoint): KitPoint {
  const rolledX = x * Math.cos(roll) - y * Math.sin(roll);
  const rolledY = x * Math.sin(roll) + y * Math.cos(roll);
  const pitchedY = rolledY * Math.cos(pitch) - z * Math.sin(pitch);
  const pitchedZ = rolledY * Math.sin(pitch) + z * Math.cos(pitch);
  return [
    rolledX * Math.cos(yaw) + pitchedZ * Math.sin(yaw),
    pitchedY,
    -rolledX * Math.sin(yaw) + pitchedZ * Math.cos(yaw),
  ];
}

/** The place `dx` metres beside and `dz` before a pose. */
export function localOffset({ x, z, yaw }: Point & { yaw: number }, dx: number, dz: number): Point {
  return {
    x: x + dx * Math.cos(yaw) + dz * Math.sin(yaw),
    z: z - dx * Math.sin(yaw) + dz * Math.cos(yaw),
  };
}

/** The pose at that place, turned as well. */
export function movedPose(pose: KitPose, dx: number, dz: number, turn = 0): KitPose {
  return { ...pose, ...localOffset(pose, dx, dz), yaw: pose.yaw + turn };
}
