/** The pose of a whistling player: raises the right hand to the mouth, after the clips have posed the body. */
import { Quaternion, Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { smoothstep } from "#shared/random/noise";
import { refreshBoneChain, rotateBoneToward, solveTwoBoneIk } from "./two-bone-ik";

const RAISE_MS = 350;
const RELEASE_MS = 250;

export function whistleWeight(
  elapsedMs: number,
  castMs: number,
  /** When the whistling ended, in ms after its start; null while it lasts. */
  endedAt: number | null,
  weightAtEnd: number,
): number {
  if (endedAt !== null && elapsedMs >= endedAt) {
    return weightAtEnd * (1 - smoothstep(0, RELEASE_MS, elapsedMs - endedAt));
  }
  if (elapsedMs <= 0 || elapsedMs >= castMs) return 0;
  return Math.min(smoothstep(0, RAISE_MS, elapsedMs), smoothstep(0, RAISE_MS, castMs - elapsedMs));
}

export const WHISTLE_POSE = {
  /** Position of the hand on small skeletons, in the space of their head. */
  wrist: new Vector3(0.05, 0.14, 0.5),
  /** Position of the hand on all others, metres from the head. */
  wristAdult: { up: 0.06, forward: 0.16 },
  /** Direction in which the elbow points. */
  pole: { out: 0.8, up: -1, forward: -0.15 },
  /** For tools: keeps all hands raised this far, from 0 to 1; 0 turns it off. */
  hold: 0,
};

interface ArmBone {
  node: TransformNode;
  /** The last rotation from the clip. */
  clip: Quaternion;
  written: Quaternion;
}

interface Arm {
  rig: TransformNode;
  upper: ArmBone;
  lower: ArmBone;
  hand: TransformNode;
  head: TransformNode;
  otherShoulder: TransformNode;
  small: boolean;
}

const shoulder = new Vector3();
const elbow = new Vector3();
const wrist = new Vector3();
const across = new Vector3();
const forward = new Vector3();
const target = new Vector3();
const pole = new Vector3();
const bent = new Vector3();
const from = new Vector3();
const to = new Vector3();
const aimed = new Quaternion();
const LOCAL_FORWARD = new Vector3(0, 0, 1);

export class WhistlePose {
  private arm: Arm | null = null;

  /** Call it after the scene's animations. False if the body lacks the necessary bones. */
  apply(rig: TransformNode, weight: number): boolean {
    if (this.arm?.rig !== rig || this.arm.upper.node.isDisposed()) this.arm = findArm(rig);
    const { arm } = this;
    if (!arm) return false;
    takeClip(arm.upper);
    takeClip(arm.lower);
    if (weight > 0) raise(arm, weight);
    return true;
  }
}

function findArm(rig: TransformNode): Arm | null {
  const nodes = new Map(rig.getChildTransformNodes(false).map((node) => [node.name, node]));
  const small = !nodes.has("upperarm_r");
  const upper = nodes.get(small ? "upperarm.r" : "upperarm_r");
  const lower = nodes.get(small ? "lowerarm.r" : "lowerarm_r");
  const head = nodes.get(small ? "head" : "Head");
  const otherShoulder = nodes.get(small ? "upperarm.l" : "upperarm_l");
  const hand = nodes.get("handslot.r") ?? nodes.get("hand.r") ?? nodes.get("hand_r");
  if (!upper || !lower || !head || !otherShoulder || !hand) return null;
  return { rig, upper: armBone(upper), lower: armBone(lower), hand, head, otherShoulder, small };
}

function armBone(node: TransformNode): ArmBone {
  node.rotationQuaternion ??= Quaternion.FromEulerVector(node.rotation);
  return { node, clip: node.rotationQuaternion.clone(), written: node.rotationQuaternion.clone() };
}

/** If the rotation differs from the one that was written last, the clip has set it. */
function takeClip({ node, clip, written }: ArmBone): void {
  const current = node.rotationQuaternion!;
  if (!current.equalsWithEpsilon(written, 1e-7)) clip.copyFrom(current);
  current.copyFrom(clip);
  written.copyFrom(clip);
}

function raise(arm: Arm, weight: number): void {
  const { rig, upper, lower, hand, head, otherShoulder } = arm;
  for (const node of [hand, head, otherShoulder]) refreshBoneChain(node, rig);
  shoulder.copyFrom(upper.node.absolutePosition);
  elbow.copyFrom(lower.node.absolutePosition);
  wrist.copyFrom(hand.absolutePosition);
  shoulder.subtractToRef(otherShoulder.absolutePosition, across).normalize();
  findMouth(arm);
  pole.set(0, WHISTLE_POSE.pole.up, 0);
  across.scaleAndAddToRef(WHISTLE_POSE.pole.out, pole);
  forward.scaleAndAddToRef(WHISTLE_POSE.pole.forward, pole);
  const upperLength = Vector3.Distance(shoulder, elbow);
  solveTwoBoneIk(shoulder, target, upperLength, Vector3.Distance(elbow, wrist), pole, bent);

  rotateBoneToward(
    upper.node,
    upper.clip,
    elbow.subtractToRef(shoulder, from),
    bent.subtractToRef(shoulder, to),
    upper.written,
  );
  upper.node.rotationQuaternion!.copyFrom(upper.written);
  refreshBoneChain(hand, rig);
  elbow.copyFrom(lower.node.absolutePosition);
  rotateBoneToward(
    lower.node,
    lower.clip,
    hand.absolutePosition.subtractToRef(elbow, from),
    target.subtractToRef(elbow, to),
    lower.written,
  );
  for (const bone of [upper, lower]) {
    Quaternion.SlerpToRef(bone.clip, bone.written, weight, aimed);
    bone.written.copyFrom(aimed);
    bone.node.rotationQuaternion!.copyFrom(aimed);
  }
}

/** Writes the result into `forward` and `target`. */
function findMouth({ head, small }: Arm): void {
  if (small) {
    const frame = head.getWorldMatrix();
    Vector3.TransformNormalToRef(LOCAL_FORWARD, frame, forward).normalize();
    Vector3.TransformCoordinatesToRef(WHISTLE_POSE.wrist, frame, target);
    return;
  }
  Vector3.CrossToRef(across, Vector3.UpReadOnly, forward);
  forward.normalize();
  target.copyFrom(head.absolutePosition);
  target.y += WHISTLE_POSE.wristAdult.up;
  forward.scaleAndAddToRef(WHISTLE_POSE.wristAdult.forward, target);
}
