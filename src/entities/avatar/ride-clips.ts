/**
 * Attacks on horseback: the upper body plays the attack clip of a standing body, on top of the sitting clip. Between
 * attacks the right arm is held as when standing.
 */
import type { Animation } from "@babylonjs/core/Animations/animation";
import { Quaternion } from "@babylonjs/core/Maths/math.vector";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Clip } from "#entities/models/clip";
import { clamp01 } from "#shared/clamp";
import type { AvatarKind } from "./avatar-options";
import { ramp, type Side } from "./rider-motion";

const RIDE_ARM_BONE = "clavicle_r";
const FADE_SHARE = 0.14;

const RIDE_ATTACK_CLIPS = {
  mage: ["Staff_Ride_Cast"],
  right: ["1H_Melee_Attack_Chop", "1H_Melee_Attack_Slice_Diagonal"],
  left: ["1H_Melee_Attack_Slice_Horizontal", "1H_Melee_Attack_Slice_Diagonal"],
};
/** Exponents for the easing of a strike. A strike to the left is longer, so it gets faster towards its end. */
const RIDE_CLIP_CURVES = { right: 0.85, left: 1.6 };

function rideAttackClips(kind: AvatarKind, side: Side): readonly string[] {
  if (kind === "mage") return RIDE_ATTACK_CLIPS.mage;
  return side > 0 ? RIDE_ATTACK_CLIPS.right : RIDE_ATTACK_CLIPS.left;
}

export interface UpperClip {
  from: number;
  to: number;
  /** One track for each bone that the attack moves; null if the clip doesn't move it. */
  tracks: (Animation | null)[];
}

interface LayerBone {
  node: TransformNode;
  /** The bone's rotation in the sitting clip. */
  base: Quaternion;
  last: Quaternion;
  /** Rotation of the arm while standing; null for all other bones. */
  carry: Quaternion | null;
}

const frameRotation = new Quaternion();

export class RideClips {
  private bones: LayerBone[] = [];
  private readonly clips = new Map<string, UpperClip | null>();

  constructor(
    private readonly kind: AvatarKind,
    private readonly find: (candidates: readonly string[]) => Clip | null,
  ) {}

  /** `standing`: the clip from which the pose of the right arm is taken. */
  bind(root: TransformNode, standing: Clip | null): void {
    this.clear();
    const [spine] = root.getChildTransformNodes(false, (node) => node.name === "spine_01");
    if (!spine) return;
    for (const node of [spine, ...spine.getChildTransformNodes(false)]) {
      if (!node.rotationQuaternion) continue;
      const carry = isBelow(node, RIDE_ARM_BONE) ? rotationTrack(standing, node) : null;
      this.bones.push({
        node,
        base: node.rotationQuaternion.clone(),
        last: new Quaternion(Number.NaN, Number.NaN, Number.NaN, Number.NaN),
        carry: carry ? (carry.evaluate(standing!.from) as Quaternion).clone() : null,
      });
    }
  }

  clear(): void {
    this.bones = [];
    this.clips.clear();
  }

  /** Null if the body has no such clip. */
  upperClip(side: Side): UpperClip | null {
    const names = rideAttackClips(this.kind, side);
    const key = names[0]!;
    let clip = this.clips.get(key);
    if (clip === undefined) {
      const group = this.find(names);
      const tracks = group ? this.bones.map(({ node }) => rotationTrack(group, node)) : [];
      clip = group && tracks.some(Boolean) ? { from: group.from, to: group.to, tracks } : null;
      this.clips.set(key, clip);
    }
    return clip;
  }

  /** @frame `u`: progress of the attack, 0 to 1. */
  apply(clip: UpperClip | null, u: number, side: Side): void {
    const weight = clip ? rideBlend(u) : 0;
    const frame = clip ? clip.from + (clip.to - clip.from) * rideClipTime(u, side, this.kind) : 0;
    for (let i = 0; i < this.bones.length; i++) {
      const bone = this.bones[i]!;
      const rotation = bone.node.rotationQuaternion!;
      if (!rotation.equalsWithEpsilon(bone.last, 1e-7)) bone.base.copyFrom(rotation);
      const source = bone.carry ?? bone.base;
      const track = weight > 0 ? clip?.tracks[i] : null;
      if (track) {
        frameRotation.copyFrom(track.evaluate(frame) as Quaternion);
        Quaternion.SlerpToRef(source, frameRotation, weight, rotation);
      } else rotation.copyFrom(source);
    }
  }

  /** @frame Stores the bones' rotations. Call it after everything else that changes them. */
  remember(): void {
    for (const bone of this.bones) bone.last.copyFrom(bone.node.rotationQuaternion!);
  }
}

/** Weight of the attack pose: fades in quickly and out slowly. */
export function rideBlend(u: number): number {
  if (u <= 0 || u >= 1) return 0;
  return Math.min(ramp(u, 0, FADE_SHARE), 1 - ramp(u, 1 - FADE_SHARE * 1.6, 1));
}

/** Converts the progress of the attack into the progress of the clip. */
export function rideClipTime(u: number, side: Side, kind: AvatarKind): number {
  const t = clamp01(u);
  if (kind === "mage") return t;
  return t ** (side > 0 ? RIDE_CLIP_CURVES.right : RIDE_CLIP_CURVES.left);
}

function rotationTrack(clip: Clip | null, node: TransformNode): Animation | null {
  const track = clip?.tracks.find((one) => one.node === node && one.animation.targetProperty === "rotationQuaternion");
  return track?.animation ?? null;
}

function isBelow(node: TransformNode, name: string): boolean {
  for (let at: TransformNode | null = node; at; at = at.parent as TransformNode | null)
    if (at.name === name) return true;
  return false;
}
