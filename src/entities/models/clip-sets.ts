/**
 * Clips that many bodies share. A clip file holds the same skeleton as the bodies, so its rotations fit by node name;
 * of the positions only the hips' count, stretched to the length of the body's own.
 */
import { Animation } from "@babylonjs/core/Animations/animation";
import { AnimationGroup } from "@babylonjs/core/Animations/animationGroup";
import type { AssetContainer } from "@babylonjs/core/assetContainer";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Scene } from "@babylonjs/core/scene";

const HIPS = "pelvis";

interface SharedClip {
  name: string;
  from: number;
  to: number;
  tracks: { bone: string; anim: Animation }[];
}

export class ClipSets {
  private readonly files = new Map<string, AssetContainer>();
  private readonly sets = new Map<string, SharedClip[]>();

  addFile(path: string, file: AssetContainer): void {
    this.files.set(path, file);
  }

  /** Animation groups for one copy of the body `key`, by clip name. `style`: "" for all clips of the file. */
  build(
    key: string,
    path: string,
    style: string,
    nodes: ReadonlyMap<string, TransformNode>,
    scene: Scene,
  ): Map<string, AnimationGroup> {
    const groups = new Map<string, AnimationGroup>();
    for (const clip of this.clipsFor(key, path, style, nodes.get(HIPS)?.position.length() ?? 0)) {
      const group = new AnimationGroup(clip.name, scene);
      for (const { bone, anim } of clip.tracks) {
        const node = nodes.get(bone);
        if (node) group.addTargetedAnimation(anim, node);
      }
      group.normalize(clip.from, clip.to);
      groups.set(clip.name, group);
    }
    return groups;
  }

  private clipsFor(key: string, path: string, style: string, hipsLength: number): SharedClip[] {
    const setKey = style ? `${key}|${style}` : key;
    const known = this.sets.get(setKey);
    if (known) return known;

    const file = this.files.get(path);
    const ownLength = file?.transformNodes.find((node) => node.name === HIPS)?.position.length() ?? 0;
    const stretch = ownLength > 0.0001 && hipsLength > 0 ? hipsLength / ownLength : 1;
    const prefix = style ? `${style}|` : "";
    const clips = (file?.animationGroups ?? [])
      .filter((group) => group.name.startsWith(prefix))
      .map((group) => ({
        name: group.name.slice(prefix.length),
        from: group.from,
        to: group.to,
        tracks: group.targetedAnimations.flatMap(({ animation, target }) => {
          const bone = (target as TransformNode).name;
          if (animation.targetProperty === "scaling") return [];
          if (animation.targetProperty !== "position") return [{ bone, anim: animation }];
          return bone === HIPS ? [{ bone, anim: stretched(animation, stretch, key) }] : [];
        }),
      }));
    this.sets.set(setKey, clips);
    return clips;
  }
}

function stretched(track: Animation, factor: number, key: string): Animation {
  const copy = new Animation(
    `${track.name}_${key}`,
    track.targetProperty,
    track.framePerSecond,
    track.dataType,
    track.loopMode,
  );
  const scale = (value: unknown): unknown => (value instanceof Vector3 ? value.scale(factor) : value);
  copy.setKeys(
    track.getKeys().map((frame) => ({
      ...frame,
      value: scale(frame.value),
      ...(frame.inTangent && { inTangent: scale(frame.inTangent) }),
      ...(frame.outTangent && { outTangent: scale(frame.outTangent) }),
    })),
  );
  return copy;
}
