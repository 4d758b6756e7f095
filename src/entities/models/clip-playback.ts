/** Small helpers around the engine's animation groups. */
import type { AnimationGroup } from "@babylonjs/core/Animations/animationGroup";
import { AnimationPropertiesOverride } from "@babylonjs/core/Animations/animationPropertiesOverride";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";

export function frameRate(clip: AnimationGroup): number {
  return clip.targetedAnimations[0]?.animation.framePerSecond || 60;
}

/** At speed 1. */
export function clipMs(clip: AnimationGroup): number {
  return ((clip.to - clip.from) / frameRate(clip)) * 1000;
}

const NO_BLENDING = new AnimationPropertiesOverride();
NO_BLENDING.enableBlending = false;

/** From its first frame, on all bones, also when it is playing already. `fade`: out of the pose before. */
export function restartClip(clip: AnimationGroup, loop: boolean, speed = 1, fade = true): void {
  clip.stop();
  clip.mask = null;
  if (fade) {
    clip.start(loop, speed);
    return;
  }
  // Read only when a clip starts.
  const nodes = clip.targetedAnimations.map(({ target }) => target as TransformNode);
  for (const node of nodes) node.animationPropertiesOverride = NO_BLENDING;
  clip.start(loop, speed);
  for (const node of nodes) node.animationPropertiesOverride = null;
}

/** Holds a clip at a share of its length. It cannot fade in: paused, it would never get beyond the first small step. */
export function freezeClip(clip: AnimationGroup, share: number): void {
  restartClip(clip, false, 1, false);
  clip.goToFrame(clip.from + (clip.to - clip.from) * share);
  clip.pause();
}
