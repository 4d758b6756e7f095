/**
 * Saves memory: the engine's objects need about 130 bytes for each keyframe, and most clips of a file are never played.
 * So the keyframes are kept in typed arrays, and the objects are created only when a clip is first used.
 */
import { Animation } from "@babylonjs/core/Animations/animation";
import type { IAnimationKey } from "@babylonjs/core/Animations/animationKey";
import type { AssetContainer } from "@babylonjs/core/assetContainer";
import { Quaternion, Vector3 } from "@babylonjs/core/Maths/math.vector";

/** Packs all clips of a model. Afterwards only `Clip` can play them, not the engine. */
export function packClips({ animationGroups, transformNodes, meshes }: AssetContainer): void {
  const targets = animationGroups
    .flatMap(({ targetedAnimations }) => targetedAnimations)
    .filter(({ animation }) => animation.getKeys().every(isPlainKey));
  const numbers = new Float32Array(
    targets.reduce((sum, { animation }) => sum + animation.getKeys().length * (1 + sizeOf(animation)), 0),
  );
  let end = 0;
  for (const target of targets) {
    const { animation } = target;
    const start = end;
    for (const { frame, value } of animation.getKeys()) {
      numbers[end] = frame;
      value.toArray(numbers, end + 1);
      end += 1 + sizeOf(animation);
    }
    target.animation = new PackedAnimation(animation, numbers, start, end);
  }
  for (const node of [...transformNodes, ...meshes]) node.animations = [];
}

/** Whether the key uses linear interpolation, without tangents or steps. */
export function isPlainKey(key: IAnimationKey): boolean {
  const { value, inTangent, outTangent, interpolation } = key;
  return (
    (value instanceof Quaternion || value instanceof Vector3) &&
    inTangent === undefined &&
    outTangent === undefined &&
    !interpolation
  );
}

function sizeOf({ dataType }: Animation): number {
  return dataType === Animation.ANIMATIONTYPE_QUATERNION ? 4 : 3;
}

class PackedAnimation extends Animation {
  constructor(
    source: Animation,
    private numbers: Float32Array | null,
    private readonly start: number,
    private readonly end: number,
  ) {
    super(source.name, source.targetProperty, source.framePerSecond, source.dataType, source.loopMode);
  }

  override getKeys(): IAnimationKey[] {
    this.unpack();
    return super.getKeys();
  }

  override evaluate(frame: number): unknown {
    this.unpack();
    return super.evaluate(frame);
  }

  private unpack(): void {
    const { numbers, start, end } = this;
    if (!numbers) return;
    this.numbers = null;
    const Value = sizeOf(this) === 4 ? Quaternion : Vector3;
    const keys: IAnimationKey[] = [];
    for (let at = start; at < end; at += 1 + sizeOf(this)) {
      keys.push({ frame: numbers[at]!, value: Value.FromArray(numbers, at + 1) });
    }
    this.setKeys(keys, true);
  }
}
