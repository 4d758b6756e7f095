/**
 * Where a bone stands within its body. The engine brings its own matrices up to date only when it draws, and forcing it
 * walks up the whole skeleton for each bone.
 */
import { Matrix, Quaternion } from "@babylonjs/core/Maths/math.vector";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";

const euler = new Quaternion();
const local = new Matrix();

/** To the space of the node's parent. */
export function localMatrix(node: TransformNode, out: Matrix): Matrix {
  const rotation = node.rotationQuaternion ?? Quaternion.FromEulerVectorToRef(node.rotation, euler);
  return Matrix.ComposeToRef(node.scaling, rotation, node.position, out);
}

/** From the space of the last node to the one that the first node stands in. */
export function chainMatrix(chain: readonly TransformNode[], out: Matrix): Matrix {
  out.copyFrom(Matrix.IdentityReadOnly);
  for (const node of chain) localMatrix(node, local).multiplyToRef(out, out);
  return out;
}

/** From below `root`, which is left out, down to the node. */
export function chainTo(node: TransformNode, root: TransformNode): TransformNode[] {
  const chain: TransformNode[] = [];
  for (let at: TransformNode | null = node; at && at !== root; at = at.parent as TransformNode | null)
    chain.unshift(at);
  return chain;
}
