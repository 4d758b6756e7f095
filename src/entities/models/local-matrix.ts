/**
 * Computes the position of a bone relative to its body. The engine updates its own matrices only when it draws, and
 * forcing an update walks up the whole skeleton for each bone.
 */
import { Matrix, Quaternion } from "@babylonjs/core/Maths/math.vector";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";

const euler = new Quaternion();
const local = new Matrix();

/** Converts from the node's space to its parent's. */
export function localMatrix(node: TransformNode, out: Matrix): Matrix {
  const rotation = node.rotationQuaternion ?? Quaternion.FromEulerVectorToRef(node.rotation, euler);
  return Matrix.ComposeToRef(node.scaling, rotation, node.position, out);
}

/** Converts from the space of the last node to that of the first node's parent. */
export function chainMatrix(chain: readonly TransformNode[], out: Matrix): Matrix {
  out.copyFrom(Matrix.IdentityReadOnly);
  for (const node of chain) localMatrix(node, local).multiplyToRef(out, out);
  return out;
}

/** The nodes from `root` (excluded) down to `node` (included). */
export function chainTo(node: TransformNode, root: TransformNode): TransformNode[] {
  const chain: TransformNode[] = [];
  for (let at: TransformNode | null = node; at && at !== root; at = at.parent as TransformNode | null)
    chain.unshift(at);
  return chain;
}
