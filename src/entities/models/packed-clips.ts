/**
 * The engine keeps some 130 bytes for each key of a clip, and most clips of a file are never played. Here their keys stay
 * bare numbers until somebody asks for them.
 */
import { Animation } from "@babylonjs/core/Animations/animation";
import type { IAnimationKey } from "@babylonjs/core/Animations/animationKey";
import type { AssetContainer } from "@babylonjs/core/assetContainer";
import { Quaternion, Vector3 } from "@babylonjs/core/Maths/math.vector";

/** For clips that are played by their keys, not by the engine. */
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

/** Without tangents or steps, on its way from one key straight to the next. */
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
