/** For tests: at which speed an animation has to move over the ground, so that its feet don't slide. */
import { Matrix, type Quaternion, type Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Clip } from "#entities/models/clip";
import { chainMatrix, chainTo } from "#entities/models/local-matrix";

const SAMPLES = 32;
/** Slower feet belong to a body that floats. */
const LEAST_SPEED = 0.2;
/** A foot counts as standing up to this height above its lowest point, as a share of its whole lift. */
const STANDS_BELOW = 0.25;

/** Metres a second for a body of scale 1, which keeps the last pose; 0 when nothing walks. */
export function groundSpeed(clip: Clip, root: TransformNode): number {
  const feet = root
    .getChildTransformNodes(false, ({ name }) => name.startsWith("foot"))
    .map((node) => ({ chain: chainTo(node, root), heights: [] as number[], ways: [] as number[] }));
  const place = new Matrix();
  for (let i = 0; i <= SAMPLES; i++) {
    const frame = clip.from + ((clip.to - clip.from) * i) / SAMPLES;
    for (const { node, animation } of clip.tracks) {
      const part = node[animation.targetProperty as "position"] as Vector3 & Quaternion;
      part.copyFrom(animation.evaluate(frame));
    }
    for (const { chain, heights, ways } of feet) {
      const { m } = chainMatrix(chain, place);
      heights.push(m[13]!);
      ways.push(m[14]!);
    }
  }

  const seconds = clip.ms / 1000 / SAMPLES;
  const speeds = feet.flatMap(({ heights, ways }) => {
    const low = Math.min(...heights);
    const limit = low + STANDS_BELOW * (Math.max(...heights) - low);
    const backwards = ways.slice(1).map((way, i) => (ways[i]! - way) / seconds);
    return backwards.filter((speed, i) => speed > 0 && heights[i]! <= limit && heights[i + 1]! <= limit);
  });
  speeds.sort((a, b) => a - b);
  const speed = speeds[speeds.length >> 1] ?? 0;
  return speed < LEAST_SPEED ? 0 : speed;
}
