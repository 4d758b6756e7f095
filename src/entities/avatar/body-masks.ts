/** Splits the bones of a body into two halves, so that the legs can run while the upper body attacks. */
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";

const UPPER_BODY_BONE = "spine_01";

export interface BodyMasks {
  upper: ReadonlySet<TransformNode>;
  lower: ReadonlySet<TransformNode>;
}

/** Null for a skeleton without this spine bone. */
export function splitBodyMasks(root: TransformNode): BodyMasks | null {
  const nodes = root.getChildTransformNodes(false);
  const spine = nodes.find(({ name }) => name === UPPER_BODY_BONE);
  if (!spine) return null;
  const upper = new Set([spine, ...spine.getChildTransformNodes(false)]);
  return { upper, lower: new Set(nodes.filter((node) => !upper.has(node))) };
}
