/** Lets a body run below and strike above: two clips at once, each on its half of the bones. */
import { AnimationGroupMask, AnimationGroupMaskMode } from "@babylonjs/core/Animations/animationGroupMask";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";

const UPPER_BODY_BONE = "spine_01";

export interface BodyMasks {
  upper: AnimationGroupMask;
  lower: AnimationGroupMask;
}

/** Null for a skeleton without that spine. */
export function splitBodyMasks(root: TransformNode): BodyMasks | null {
  const [spine] = root.getChildTransformNodes(false, (node) => node.name === UPPER_BODY_BONE);
  if (!spine) return null;
  const names = [spine, ...spine.getChildTransformNodes(false)].map((node) => node.name);
  return {
    upper: new AnimationGroupMask(names, AnimationGroupMaskMode.Include),
    lower: new AnimationGroupMask(names, AnimationGroupMaskMode.Exclude),
  };
}
