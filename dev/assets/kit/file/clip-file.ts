/** Recorded clips: the skeleton's nodes in their rest pose, and one animation a clip. */

import { Document, type Node } from "@gltf-transform/core";
import type { Skeleton } from "../rig/skeleton";
import type { Quat, Vec3 } from "../vector";
import { boneNodes } from "./model-file";

export interface ClipTracks {
  /**
   * Entry i here is the moment of entry i in hips and in the lists of turns, so those lists have
   * to run in step with it.
   */
  times: Float32Array;
  turns: ReadonlyMap<string, readonly Quat[]>;
  hips: readonly Vec3[];
}

/** A key is left out if the straight line between its neighbours misses it by no more than this. */
const TURN_SLACK = 0.0012;
/**
 * Held against each coordinate of the hip track, whereas TURN_SLACK is held against single
 * quaternion components.
 */
const SHIFT_SLACK = 0.0006;

export function clipModel(skeleton: Skeleton, clips: Readonly<Record<string, ClipTracks>>): Document {
  const document = new Document();
  // writeClips puts its keys into the document's first buffer, so one has to exist before it runs.
  document.createBuffer();
  document.createScene("clips").addChild(boneNodes(document, skeleton).root);
  writeClips(document, clips);
  return document;
}

/** One animation a clip, on nodes that are already there. */
export function writeClips(document: Document, clips: Readonly<Record<string, ClipTracks>>): void {
  const buffer = document.getRoot().listBuffers()[0]!;
  const nodes = nodesByName(document);
  for (const [name, clip] of Object.entries(clips)) {
    const animation = document.createAnimation(name);
    const track = (
      bone: string,
      path: "rotation" | "translation",
      values: readonly (readonly number[])[],
      slack: number,
    ) => {
      // Tracks of one clip may keep different keys, so each track stores its own times as well as
      // its values.
      const kept = neededKeys(values, slack);
      const turns = path === "rotation";
      const accessor = (type: "SCALAR" | "VEC3" | "VEC4", numbers: Float32Array | Int16Array) =>
        document.createAccessor().setBuffer(buffer).setType(type).setArray(numbers);
      const steps = kept.flatMap((i) => [...values[i]!]);
      // Turns are stored as normalized 16-bit integers: 1 becomes 32767 and 0.5 becomes 16384.
      // Components must stay within -1 to 1, since a larger number would wrap round. Hip positions
      // have no such bound and stay floats.
      const sampler = document
        .createAnimationSampler()
        .setInput(
          accessor(
            "SCALAR",
            Float32Array.from(kept, (i) => clip.times[i]!),
          ),
        )
        .setOutput(
          turns
            ? accessor(
                "VEC4",
                Int16Array.from(steps, (v) => Math.round(v * 32767)),
              ).setNormalized(true)
            : accessor("VEC3", new Float32Array(steps)),
        );
      animation
        .addSampler(sampler)
        .addChannel(
          document.createAnimationChannel().setSampler(sampler).setTargetNode(nodes.get(bone)!).setTargetPath(path),
        );
    };
    for (const [bone, turns] of clip.turns) track(bone, "rotation", turns, TURN_SLACK);
    // These values replace the node's rest translation while the clip plays; they are not added to
    // it.
    track("pelvis", "translation", clip.hips, SHIFT_SLACK);
  }
}

/**
 * If two nodes share a name, the later one in the list wins.
 */
export const nodesByName = (document: Document): ReadonlyMap<string, Node> =>
  new Map(
    document
      .getRoot()
      .listNodes()
      .map((node) => [node.getName(), node]),
  );

/** First, last, and every key that the line between two kept ones would miss. */
function neededKeys(values: readonly (readonly number[])[], slack: number): number[] {
  const kept = [0];
  const last = values.length - 1;
  const misses = (from: number, to: number): boolean => {
    for (let i = from + 1; i < to; i++) {
      // The share of the way is counted in keys, not read from the times, so the test suits evenly
      // spaced keys.
      const t = (i - from) / (to - from);
      if (values[i]!.some((v, k) => Math.abs(v - (values[from]![k]! * (1 - t) + values[to]![k]! * t)) > slack))
        return true;
    }
    return false;
  };
  // When the line from the last kept key to `to` misses something between, the key before `to` is
  // kept and the next line starts there. Values 0, 0, 0, 1 keep keys 0, 2 and 3.
  for (let to = 2; to <= last; to++) if (misses(kept.at(-1)!, to)) kept.push(to - 1);
  // A track with a single value already has key 0, which must not be listed twice.
  if (last > 0) kept.push(last);
  return kept;
}
