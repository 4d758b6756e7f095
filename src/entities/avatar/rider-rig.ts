/** Rotates a rider's bones around the axes of the body, in addition to the rotations from the clip. */
import { Axis } from "@babylonjs/core/Maths/math.axis";
import { Matrix, Quaternion, Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { chainMatrix, chainTo, localMatrix } from "#entities/models/local-matrix";
import { COUNTER, HEAD_KEEP, type RiderMotion, type RiderPose } from "./rider-motion";

interface Bone {
  /** The last rotation from the clip. */
  clip: Quaternion;
  /** The rotation that was written in the last frame. */
  last: Quaternion;
  pitch: number;
  roll: number;
  yaw: number;
  twist: number;
}

/** A node on the path from the root to a bone. In lists, parents come before their children. */
interface Link {
  node: TransformNode;
  parent: Link | null;
  /** Converts from the node's space to the body's. */
  matrix: Matrix;
  bone: Bone | null;
}

const axis = new Vector3();
const turn = new Quaternion();
const step = new Quaternion();

export class RiderRig {
  private links: Link[] = [];
  private bones: Bone[] = [];
  private pelvis: Bone | null = null;
  private spine1: Bone | null = null;
  private spine2: Bone | null = null;
  private neck: Bone | null = null;
  private head: Bone | null = null;
  /** These lists hold the left one first, then the right one. */
  private arms: (Bone | null)[] = [];
  private foreArms: (Bone | null)[] = [];
  private thighs: (Bone | null)[] = [];
  private calves: (Bone | null)[] = [];
  private feet: (Bone | null)[] = [];

  get bound(): boolean {
    return this.bones.length > 0;
  }

  /** `root`: the body's. False if the skeleton has no hips or no spine. */
  bind(root: TransformNode): boolean {
    this.clear();
    const bones = new Map<TransformNode, Bone>();
    const nodes = root.getChildTransformNodes(false);
    const byName = new Map(nodes.map((node) => [node.name, node]));
    const find = (name: string): Bone | null => {
      const node = byName.get(name);
      if (!node) return null;
      node.rotationQuaternion ??= Quaternion.FromEulerVector(node.rotation);
      const never = new Quaternion(Number.NaN, Number.NaN, Number.NaN, Number.NaN);
      const bone = { clip: node.rotationQuaternion.clone(), last: never, pitch: 0, roll: 0, yaw: 0, twist: 0 };
      bones.set(node, bone);
      return bone;
    };
    const pair = (name: string): (Bone | null)[] => [find(`${name}_l`), find(`${name}_r`)];

    this.pelvis = find("pelvis");
    this.spine1 = find("spine_01");
    this.spine2 = find("spine_02") ?? this.spine1;
    this.neck = find("neck_01");
    this.head = find("Head");
    this.arms = pair("upperarm");
    this.foreArms = pair("lowerarm");
    this.thighs = pair("thigh");
    this.calves = pair("calf");
    this.feet = pair("foot");
    if (!this.pelvis || !this.spine1) return false;
    this.bones = [...bones.values()];
    this.links = linksTo(bones, nodes);
    return true;
  }

  clear(): void {
    this.links = [];
    this.bones = [];
  }

  /** @frame After the clips. `back`: pitch of the horse's back. `roll`: how far the rider leans into a turn. */
  apply(motion: RiderMotion, back: number, roll: number, pose: RiderPose | null): void {
    const { pelvis, spine1, spine2 } = this;
    if (!this.bound || !pelvis || !spine1 || !spine2) return;
    for (const bone of this.bones) bone.pitch = bone.roll = bone.yaw = bone.twist = 0;

    pelvis.pitch = motion.hips + back;
    pelvis.roll = roll;
    const bend = 0.5 * (motion.spine - COUNTER * back);
    spine1.pitch += bend;
    spine2.pitch += bend;
    spine1.roll += 0.5 * motion.sway - 0.35 * roll;
    spine2.roll += 0.5 * motion.sway;
    const nod = motion.head - HEAD_KEEP * (1 - COUNTER) * back;
    if (this.neck) this.neck.pitch = 0.45 * nod;
    if (this.head) {
      this.head.pitch = nod * (this.neck ? 0.55 : 1);
      this.head.roll = -0.6 * (motion.sway + roll);
    }
    for (const bone of this.arms) if (bone) bone.pitch = -motion.arms;
    for (const bone of this.foreArms) if (bone) bone.pitch = -0.5 * motion.arms;
    for (const bone of this.thighs) if (bone) bone.pitch = -0.8 * motion.hips;
    for (const bone of this.calves) if (bone) bone.pitch = motion.knees;
    for (const bone of this.feet) if (bone) bone.pitch = -0.8 * motion.knees;
    if (pose) this.addPose(pose, pelvis, spine1, spine2);

    for (const link of this.links) {
      if (link.bone)
        writeBone(link.node.rotationQuaternion!, link.bone, link.parent?.matrix ?? Matrix.IdentityReadOnly);
      localMatrix(link.node, link.matrix);
      if (link.parent) link.matrix.multiplyToRef(link.parent.matrix, link.matrix);
    }
  }

  /** For tests: positions relative to `root`, and how far each bone is bent forward. Null without a bound skeleton. */
  probe(root: TransformNode): { head: number[] | null; pelvis: number[] | null; pitch: string } | null {
    if (!this.bound) return null;
    const placeOf = (bone: Bone | null): number[] | null => {
      const link = this.links.find((one) => bone && one.bone === bone);
      if (!link) return null;
      const { m } = chainMatrix(chainTo(link.node, root), new Matrix());
      return [m[12]!, m[13]!, m[14]!].map((value) => Math.round(value * 1000) / 1000);
    };
    const bent = this.links.flatMap(({ node, bone }) => (bone ? [`${node.name} ${bone.pitch.toFixed(3)}`] : []));
    return { head: placeOf(this.head), pelvis: placeOf(this.pelvis), pitch: bent.join(", ") };
  }

  private addPose(pose: RiderPose, pelvis: Bone, spine1: Bone, spine2: Bone): void {
    pelvis.roll += pose.lean * pose.hips;
    for (let i = 0; i < 2; i++) {
      const bone = i === 0 ? spine1 : spine2;
      bone.roll += 0.5 * pose.lean;
      bone.yaw += 0.5 * pose.twist;
      bone.pitch += 0.5 * pose.bow;
      const arm = i === 0 ? pose.armL : pose.armR;
      const upper = this.arms[i];
      const fore = this.foreArms[i];
      if (upper) {
        upper.pitch += arm.pitch;
        upper.roll += arm.roll;
        upper.yaw += arm.yaw;
      }
      if (fore) {
        fore.pitch += arm.fore;
        fore.yaw += arm.foreYaw;
        fore.twist += arm.foreTwist;
      }
    }
    if (this.head) {
      this.head.roll -= pose.lean * pose.headKeep;
      this.head.pitch -= 0.6 * pose.bow;
    }
  }
}

function linksTo(bones: ReadonlyMap<TransformNode, Bone>, nodes: readonly TransformNode[]): Link[] {
  const needed = new Set<unknown>();
  for (const node of bones.keys()) {
    for (let at: unknown = node; at && !needed.has(at); at = (at as TransformNode).parent) needed.add(at);
  }
  const links = new Map<unknown, Link>();
  for (const node of nodes) {
    if (!needed.has(node)) continue;
    links.set(node, {
      node,
      parent: links.get(node.parent) ?? null,
      matrix: new Matrix(),
      bone: bones.get(node) ?? null,
    });
  }
  return [...links.values()];
}

function writeBone(rotation: Quaternion, bone: Bone, parent: Readonly<Matrix>): void {
  // A rotation that has changed since the last frame was set by the clip.
  if (!rotation.equalsWithEpsilon(bone.last, 1e-7)) bone.clip.copyFrom(rotation);
  rotation.copyFrom(bone.clip);
  if (bone.pitch !== 0 || bone.roll !== 0 || bone.yaw !== 0 || bone.twist !== 0) {
    bodyTurn(0, -bone.pitch, parent, turn);
    turn.multiplyInPlace(bodyTurn(2, bone.roll, parent, step));
    if (bone.yaw !== 0) bodyTurn(1, bone.yaw, parent, step).multiplyToRef(turn, turn);
    turn.multiplyToRef(rotation, rotation);
    if (bone.twist !== 0) rotation.multiplyInPlace(Quaternion.RotationAxisToRef(Axis.X, bone.twist, step));
  }
  bone.last.copyFrom(rotation);
}

/**
 * A rotation around the side (0), up (1) or front (2) axis of the body, converted to the space of the bone's parent.
 */
function bodyTurn(side: 0 | 1 | 2, angle: number, parent: Readonly<Matrix>, out: Quaternion): Quaternion {
  const { m } = parent;
  axis.set(m[side]!, m[side + 4]!, m[side + 8]!).normalize();
  return Quaternion.RotationAxisToRef(axis, angle, out);
}
