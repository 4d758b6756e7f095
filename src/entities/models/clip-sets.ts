/**
 * Clips that many bodies share (retargeting). A clip file has the same skeleton as the bodies, so rotations are
 * assigned by node name. Of the positions only those of the hips are used, scaled to the size of the body.
 */
import { Animation } from "@babylonjs/core/Animations/animation";
import type { AssetContainer } from "@babylonjs/core/assetContainer";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { ClipData } from "./clip";

const HIPS = "pelvis";

export class ClipSets {
  private readonly files = new Map<string, AssetContainer>();
  private readonly sets = new Map<string, ClipData[]>();

  addFile(path: string, file: AssetContainer): void {
    this.files.set(path, file);
  }

  /** The clips for the body `key`, which has these nodes. `style`: the clip set; "" for all clips of the file. */
  meshyClipsFor(
    key: string,
    path: string,
    style: string,
    nodes: ReadonlyMap<string, TransformNode>,
  ): readonly ClipData[] {
    const setKey = style ? `${key}|${style}` : key;
    const known = this.sets.get(setKey);
    if (known) return known;

    const file = this.files.get(path);
    const hipsLength = nodes.get(HIPS)?.position.length() ?? 0;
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
          if (animation.targetProperty !== "position") return [{ bone, animation }];
          return bone === HIPS ? [{ bone, animation: stretched(animation, stretch, key) }] : [];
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
