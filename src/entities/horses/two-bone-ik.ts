/** Inverse kinematics for an arm: bends it so that the hand reaches a point. */
import { Matrix, Quaternion, Vector3 } from "@babylonjs/core/Maths/math.vector";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";

const axis = new Vector3();
const bend = new Vector3();

/**
 * Writes the elbow's position into `out`; the elbow bends towards `pole`. If the target is out of reach, the arm is
 * stretched.
 */
export function solveTwoBoneIk(
  shoulder: Vector3,
  target: Vector3,
  upper: number,
  lower: number,
  pole: Vector3,
  out: Vector3,
): Vector3 {
  target.subtractToRef(shoulder, axis);
  const distance = axis.length();
  if (distance > 1e-6) axis.scaleInPlace(1 / distance);
  else axis.set(0, -1, 0);
  const reach = Math.min(upper + lower - 1e-4, Math.max(Math.abs(upper - lower) + 1e-4, distance));
  const along = (upper ** 2 - lower ** 2 + reach ** 2) / (2 * reach);
  const aside = Math.sqrt(Math.max(0, upper ** 2 - along ** 2));

  bend.copyFrom(pole);
  awayFromAxis();
  if (bend.lengthSquared() < 1e-8) {
    if (Math.abs(axis.y) < 0.9) bend.set(0, -1, 0);
    else bend.set(1, 0, 0);
    awayFromAxis();
  }
  bend.normalize();
  out.copyFrom(shoulder);
  axis.scaleAndAddToRef(along, out);
  bend.scaleAndAddToRef(aside, out);
  return out;
}

function awayFromAxis(): void {
  axis.scaleAndAddToRef(-Vector3.Dot(bend, axis), bend);
}

const toParent = new Matrix();
const start = new Vector3();
const end = new Vector3();
const swing = new Quaternion();

/** Rotates the bone by the rotation that turns one world direction into the other. */
export function rotateBoneToward(
  bone: TransformNode,
  clip: Quaternion,
  from: Vector3,
  to: Vector3,
  out: Quaternion,
): void {
  if (bone.parent) bone.parent.getWorldMatrix().invertToRef(toParent);
  else Matrix.IdentityToRef(toParent);
  Vector3.TransformNormalToRef(from, toParent, start);
  Vector3.TransformNormalToRef(to, toParent, end);
  Quaternion.FromUnitVectorsToRef(start.normalize(), end.normalize(), swing);
  swing.multiplyToRef(clip, out);
}

/** Updates the world matrices from the root down to the bone. */
export function refreshBoneChain(bone: TransformNode, root: TransformNode): void {
  if (bone !== root && bone.parent instanceof TransformNode) refreshBoneChain(bone.parent, root);
  bone.computeWorldMatrix(true);
}
