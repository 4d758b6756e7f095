/**
 * An animation clip of one body. It replaces the engine's animation groups, which are too slow for a crowd with
 * thousands of bones. All bodies share precomputed tables with one row per 60th of a second.
 */
import type { Animation } from "@babylonjs/core/Animations/animation";
import type { IAnimationKey } from "@babylonjs/core/Animations/animationKey";
import { Quaternion, Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Scene } from "@babylonjs/core/scene";
import { isPlainKey } from "./packed-clips";

/** The clip's data from the model file, for all bodies with the same bones. */
export interface ClipData {
  name: string;
  /** Start and end, in frames. */
  from: number;
  to: number;
  tracks: readonly { bone: string; animation: Animation }[];
}

/** Shared by all clips of a body. */
export interface Pose {
  /** Increased whenever a clip has moved the bones. */
  changes: number;
}

export interface ClipTrack {
  node: TransformNode;
  animation: Animation;
}

/** Values of a track. A row has four numbers for a rotation, three for a position or a scale. */
interface Table {
  firstFrame: number;
  rows: number;
  values: Float32Array;
}

/**
 * Writes rotation, position or scale of a node. It holds direct references, because thousands of these run in each
 * frame.
 */
interface Channel {
  node: TransformNode;
  target: Quaternion | Vector3;
  table: Table;
}

/** Longest table, ten minutes: a broken file may contain any times. */
const MOST_ROWS = 36_000;

const tables = new WeakMap<Animation, Table>();
const playing = new WeakMap<Scene, Clip[]>();

export class Clip {
  /** Playback speed. */
  pace = 1;
  /** Poses the body only in every nth frame. -1: never, and the clip's time stands still. */
  step = 1;
  /** The bones that the clip moves; null for all. */
  bones: ReadonlySet<TransformNode> | null = null;

  private readonly frameRate: number;
  private ownTracks: ClipTrack[] | null = null;
  private channels: Channel[] | null = null;
  private running = false;
  private listed = false;
  private loops = false;
  private frame = 0; // initialised with a number: else the engine of the browser would allocate one at each change
  /** The first pose is written at once, whatever `step` is: else the body would stand there with its arms spread. */
  private isNew = false;
  /** Starts with a random number, so that not all bodies are posed in the same frames. */
  private count = Math.floor(Math.random() * 12);

  /** The pose from which the clip fades in, the progress of the fade, and its step per frame. */
  private before: Float32Array | null = null;
  private faded = 1;
  private fadeStep = 0;

  /** `nodes`: the body's, by name. `pose`: its `changes` is increased when the clip moves bones. */
  constructor(
    private readonly data: ClipData,
    private readonly nodes: ReadonlyMap<string, TransformNode>,
    private readonly scene: Scene,
    private readonly pose: Pose = { changes: 0 },
  ) {
    this.frameRate = data.tracks[0]?.animation.framePerSecond || 60;
    this.frame = data.from;
  }

  get name(): string {
    return this.data.name;
  }

  get from(): number {
    return this.data.from;
  }

  get to(): number {
    return this.data.to;
  }

  /** Created at the first use, because most clips of most bodies are never played. */
  get tracks(): readonly ClipTrack[] {
    this.ownTracks ??= this.data.tracks.flatMap(({ bone, animation }) => {
      const node = this.nodes.get(bone);
      return node ? [{ node, animation }] : [];
    });
    return this.ownTracks;
  }

  /** Names of the bones whose position or scale changes. All others are only rotated. */
  slidingBones(): string[] {
    return this.data.tracks.filter(({ animation }) => vectorOf(animation) !== null).map(({ bone }) => bone);
  }

  /** Duration at normal speed. */
  get ms(): number {
    return ((this.to - this.from) / this.frameRate) * 1000;
  }

  get isPlaying(): boolean {
    return this.running;
  }

  /** From 0 to 1. */
  get progress(): number {
    return this.to > this.from ? (this.frame - this.from) / (this.to - this.from) : 0;
  }

  /**
   * Plays the clip on all bones. `share`: where to start, 0 to 1. `fade`: fades in from the current pose, if the scene
   * has blending turned on.
   */
  play(loops: boolean, pace = 1, fade = true, share = 0): void {
    this.loops = loops;
    this.pace = pace;
    this.step = 1;
    this.bones = null;
    this.frame = this.from + (this.to - this.from) * share;
    const blending = fade ? this.scene.animationPropertiesOverride : null;
    this.fadeStep = blending?.enableBlending ? blending.blendingSpeed : 0;
    this.faded = this.fadeStep > 0 ? 0 : 1;
    if (this.faded < 1) this.rememberPose();
    this.running = this.isNew = true;
    if (this.listed) return;
    this.listed = true;
    playingIn(this.scene).push(this);
  }

  /** The body keeps its pose. */
  stop(): void {
    this.running = false;
  }

  /**
   * Call it when the body is disposed. Ended clips leave the list only in the next frame, which never comes on a hidden
   * page: the clip would keep the whole body in memory.
   */
  dispose(): void {
    this.stop();
    const clips = playingIn(this.scene);
    const index = clips.indexOf(this);
    if (index >= 0) clips.splice(index, 1);
    this.listed = false;
  }

  /** Freezes the body at once, at this share of the clip. */
  hold(share: number): void {
    this.play(false, 1, false);
    this.poseAt(share);
  }

  /** @frame Like `hold`, but a running fade continues. */
  poseAt(share: number): void {
    this.running = false;
    this.frame = this.from + (this.to - this.from) * share;
    this.write();
  }

  /** @frame Returns false when the clip has ended. */
  advance(seconds: number): boolean {
    if (!this.running) {
      this.listed = false;
      return false;
    }
    if (this.step < 0) return true;
    const { from, to } = this;
    this.frame += seconds * this.frameRate * this.pace;
    if (this.frame >= to) {
      if (this.loops) this.frame = to > from ? from + ((this.frame - from) % (to - from)) : from;
      else {
        this.frame = to;
        this.running = this.listed = false;
      }
    }
    if (this.running && this.step > 1 && !this.isNew && ++this.count % this.step !== 0) return true;
    this.isNew = false;
    this.write();
    return this.running;
  }

  private write(): void {
    this.pose.changes++;
    const { bones, before, frame } = this;
    const channels = this.openChannels();
    const fade = Math.min(1, this.faded);
    this.faded += this.fadeStep;
    for (let i = 0; i < channels.length; i++) {
      const { node, target, table } = channels[i]!;
      if (bones !== null && !bones.has(node)) continue;
      const { values, rows } = table;
      const row = Math.min(Math.max(frame - table.firstFrame, 0), rows - 1);
      const first = Math.floor(row);
      const share = row - first;
      const size = target instanceof Quaternion ? 4 : 3;
      const a = first * size;
      const b = first + 1 < rows ? a + size : a;
      let x = values[a]! + (values[b]! - values[a]!) * share;
      let y = values[a + 1]! + (values[b + 1]! - values[a + 1]!) * share;
      let z = values[a + 2]! + (values[b + 2]! - values[a + 2]!) * share;
      if (target instanceof Vector3) {
        if (fade < 1) {
          x = before![i * 4]! * (1 - fade) + x * fade;
          y = before![i * 4 + 1]! * (1 - fade) + y * fade;
          z = before![i * 4 + 2]! * (1 - fade) + z * fade;
        }
        target.copyFromFloats(x, y, z);
        continue;
      }
      let w = values[a + 3]! + (values[b + 3]! - values[a + 3]!) * share;
      if (fade < 1) {
        const bx = before![i * 4]!;
        const by = before![i * 4 + 1]!;
        const bz = before![i * 4 + 2]!;
        const bw = before![i * 4 + 3]!;
        const keep = x * bx + y * by + z * bz + w * bw < 0 ? fade - 1 : 1 - fade; // rotates the shorter way
        x = bx * keep + x * fade;
        y = by * keep + y * fade;
        z = bz * keep + z * fade;
        w = bw * keep + w * fade;
      }
      const unit = 1 / Math.sqrt(x * x + y * y + z * z + w * w);
      target.copyFromFloats(x * unit, y * unit, z * unit, w * unit);
    }
  }

  private rememberPose(): void {
    const channels = this.openChannels();
    this.before ??= new Float32Array(channels.length * 4);
    for (let i = 0; i < channels.length; i++) {
      channels[i]!.target.toArray(this.before, i * 4);
    }
  }

  private openChannels(): Channel[] {
    this.channels ??= this.tracks.map(({ node, animation }) => {
      const vector = vectorOf(animation);
      const target = vector ? node[vector] : rotationOf(node);
      return { node, target, table: tableOf(animation) };
    });
    return this.channels;
  }
}

/** Returns the node's rotation. It is always the same object, so callers may keep it. */
export function rotationOf(node: TransformNode): Quaternion {
  node.rotationQuaternion ??= Quaternion.FromEulerVector(node.rotation);
  return node.rotationQuaternion;
}

function vectorOf({ targetProperty }: Animation): "position" | "scaling" | null {
  return targetProperty === "position" || targetProperty === "scaling" ? targetProperty : null;
}

/** Number of clips that are playing. */
export function playingClips(scene: Scene): number {
  return playing.get(scene)?.length ?? 0;
}

function playingIn(scene: Scene): Clip[] {
  let clips = playing.get(scene);
  if (!clips) {
    const list: Clip[] = [];
    clips = list;
    playing.set(scene, list);
    const first = true; // runs before all other observers, which change the bones afterwards
    scene.onAfterAnimationsObservable.add(() => advanceAll(list, scene.getAnimationRatio() / 60), undefined, first);
  }
  return clips;
}

function advanceAll(clips: Clip[], seconds: number): void {
  let count = 0;
  for (let i = 0; i < clips.length; i++) {
    const clip = clips[i]!;
    if (clip.advance(seconds)) clips[count++] = clip;
  }
  clips.length = count;
}

function tableOf(animation: Animation): Table {
  let table = tables.get(animation);
  if (!table) {
    table = buildTable(animation);
    tables.set(animation, table);
  }
  return table;
}

function buildTable(animation: Animation): Table {
  const keys = animation.getKeys();
  const firstFrame = keys[0]!.frame;
  const lastFrame = keys.at(-1)!.frame;
  const rows = Math.max(1, Math.min(MOST_ROWS, Math.ceil(lastFrame - firstFrame) + 1));
  const isTurn = animation.targetProperty === "rotationQuaternion";
  const values = new Float32Array(rows * (isTurn ? 4 : 3));
  const value = isTurn ? new Quaternion() : new Vector3();
  const last = new Quaternion();
  const isPlain = keys.every(isPlainKey);
  let next = 0;
  for (let row = 0; row < rows; row++) {
    const frame = Math.min(lastFrame, firstFrame + row);
    while (next < keys.length - 1 && keys[next]!.frame <= frame) next++;
    if (isPlain) between(keys[Math.max(0, next - 1)]!, keys[next]!, frame, value);
    else value.copyFrom(animation.evaluate(frame));
    if (value instanceof Quaternion) {
      // A quaternion and its negative are the same rotation. Neighbours get the same sign, so that they can be
      // interpolated.
      if (Quaternion.Dot(value, last) < 0) value.scaleInPlace(-1);
      last.copyFrom(value);
    }
    value.toArray(values, row * (isTurn ? 4 : 3));
  }
  return { firstFrame, rows, values };
}

/** The same as the engine's `evaluate`, but without searching for the keys each time. */
function between(from: IAnimationKey, to: IAnimationKey, frame: number, value: Quaternion | Vector3): void {
  const share = to.frame > from.frame ? (frame - from.frame) / (to.frame - from.frame) : 0;
  if (value instanceof Quaternion) Quaternion.SlerpToRef(from.value, to.value, share, value);
  else Vector3.LerpToRef(from.value, to.value, share, value);
}
