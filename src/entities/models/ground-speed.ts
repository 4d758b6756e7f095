/** How fast a walking clip carries its body over the ground. Read off the feet, so that no table has to follow the models. */
import type { Animation } from "@babylonjs/core/Animations/animation";
import { Matrix } from "@babylonjs/core/Maths/math.vector";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Clip } from "./clip";
import { chainMatrix, chainTo } from "./local-matrix";

const FEET = /^foot/;
const SAMPLES = 32;
/** Slower feet only hang down from a body that floats. */
const LEAST_SPEED = 0.2;
/** A foot stands while it is this near to its lowest point, as a share of its lift. */
const STANDS_BELOW = 0.25;

/** Place, turn or size. */
interface NodePart {
  clone(): NodePart;
  copyFrom(other: NodePart): unknown;
}

/** By a track that all bodies of a clip share. */
const known = new WeakMap<Animation, number>();
const place = new Matrix();

/** Metres a second at speed 1, for a body of scale 1; 0 when nothing walks. */
export function groundSpeed(clip: Clip, root: TransformNode): number {
  const track = clip.tracks[0]?.animation;
  if (!track) return 0;
  let speed = known.get(track);
  if (speed === undefined) {
    speed = measure(clip, root);
    known.set(track, speed);
  }
  return speed;
}

function measure(clip: Clip, root: TransformNode): number {
  const feet = root
    .getChildTransformNodes(false, (node) => FEET.test(node.name))
    .map((node) => ({ chain: chainTo(node, root), heights: [] as number[], ways: [] as number[] }));
  const legs = new Set(feet.flatMap(({ chain }) => chain));
  // Written into, never replaced: whoever bends the skin keeps hold of them.
  const tracks = clip.tracks.filter(({ node }) => legs.has(node));
  const bones = tracks.map(({ node, animation }) => {
    const part = (node as unknown as Record<string, NodePart>)[animation.targetProperty]!;
    return { part, animation, before: part.clone() };
  });
  for (let i = 0; i <= SAMPLES; i++) {
    const frame = clip.from + ((clip.to - clip.from) * i) / SAMPLES;
    for (const { part, animation } of bones) part.copyFrom(animation.evaluate(frame));
    for (const { chain, heights, ways } of feet) {
      const { m } = chainMatrix(chain, place);
      heights.push(m[13]!);
      ways.push(m[14]!);
    }
  }
  for (const { part, before } of bones) part.copyFrom(before);

  const seconds = clip.ms / 1000 / SAMPLES;
  const speeds: number[] = [];
  for (const { heights, ways } of feet) {
    const low = Math.min(...heights);
    const limit = low + STANDS_BELOW * (Math.max(...heights) - low);
    for (let i = 1; i <= SAMPLES; i++) {
      const back = (ways[i - 1]! - ways[i]!) / seconds;
      if (back > 0 && heights[i]! <= limit && heights[i - 1]! <= limit) speeds.push(back);
    }
  }
  speeds.sort((a, b) => a - b);
  const speed = speeds[speeds.length >> 1] ?? 0;
  return speed < LEAST_SPEED ? 0 : speed;
}
