/**
 * Bends the skin of a body and keeps its meshes and what it holds in place, all in one pass over its bones. The engine
 * would walk up the whole skeleton for each mesh, and again for every picture that a frame is made of.
 */
import type { Bone } from "@babylonjs/core/Bones/bone";
import type { Skeleton } from "@babylonjs/core/Bones/skeleton";
import { Matrix, Quaternion } from "@babylonjs/core/Maths/math.vector";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Clip } from "./clip";
import { chainMatrix, chainTo } from "./local-matrix";

/** Numbers of a matrix. */
const SIZE = 16;

/** Moves with the body, or with one of its bones. */
interface Follower {
  mesh: AbstractMesh;
  /** To the space of the bone, else of the body's root. */
  offset: Matrix;
  bone: number;
  world: Matrix;
}

export class BodySkin {
  private readonly skeletons: readonly PosedSkeleton[];
  private followers: readonly Follower[] = [];
  private readonly bones = new Map<TransformNode, number>();
  /** From the first skeleton's space to the root's. */
  private readonly base = new Matrix();
  private readonly baseWorld = new Matrix();
  private following = false;

  /** `meshes`: of the body, with vertices; `clips`: all that it can play. */
  constructor(
    private readonly root: TransformNode,
    private readonly meshes: readonly AbstractMesh[],
    clips: Iterable<Clip>,
  ) {
    const skeletons = new Set(meshes.map(({ skeleton }) => skeleton).filter((skeleton) => skeleton !== null));
    const sliding = new Set<string>();
    for (const clip of clips) for (const bone of clip.slidingBones()) sliding.add(bone);
    this.skeletons = [...skeletons].map((skeleton) => new PosedSkeleton(skeleton, sliding));
    const [first] = this.skeletons;
    if (!first) return;
    for (const [index, node] of first.nodes.entries()) this.bones.set(node, index);
    chainMatrix(chainTo(first.nodes[0]!.parent as TransformNode, root), this.base);
  }

  /** What is in its hands now; the grips may have changed. */
  hold(items: readonly AbstractMesh[]): void {
    this.letGo();
    this.followers = [...this.meshes, ...items].map((mesh) => this.follower(mesh));
  }

  /**
   * @frame After everybody who moves its bones. `bent`: somebody can see it. `rigid`: the meshes only follow; those of
   * a dying body are squashed, and a dagger may fly. `inPicture`: nobody has to measure where they are.
   */
  update(bent: boolean, rigid: boolean, inPicture: boolean): void {
    if (bent) for (const skeleton of this.skeletons) skeleton.update();
    if (!rigid) {
      this.letGo();
      return;
    }
    this.following = true;
    const world = this.root.computeWorldMatrix(true);
    this.base.multiplyToRef(world, this.baseWorld);
    for (const { mesh, offset, bone, world: out } of this.followers) {
      if (bone < 0) offset.multiplyToRef(world, out);
      else {
        Matrix.FromArrayToRef(this.skeletons[0]!.places, bone * SIZE, out);
        offset.multiplyToRef(out, out);
        out.multiplyToRef(this.baseWorld, out);
      }
      // What can be seen through is drawn by its distance, which the engine has to know.
      const drawn = inPicture && mesh.visibility === 1;
      if (mesh.alwaysSelectAsActiveMesh !== drawn) mesh.alwaysSelectAsActiveMesh = mesh.doNotSyncBoundingInfo = drawn;
      mesh.freezeWorldMatrix(out);
    }
  }

  private letGo(): void {
    if (!this.following) return;
    this.following = false;
    for (const { mesh } of this.followers) {
      if (mesh.isDisposed()) continue;
      mesh.alwaysSelectAsActiveMesh = mesh.doNotSyncBoundingInfo = false;
      mesh.unfreezeWorldMatrix();
    }
  }

  private follower(mesh: AbstractMesh): Follower {
    const chain = chainTo(mesh, this.root);
    const joint = chain.findLastIndex((node) => this.bones.has(node));
    const bone = joint < 0 ? -1 : this.bones.get(chain[joint]!)!;
    return { mesh, offset: chainMatrix(chain.slice(joint + 1), new Matrix()), bone, world: new Matrix() };
  }
}

/** A skeleton whose bones follow nodes, as the model files have them. Parents come first. */
class PosedSkeleton {
  readonly nodes: readonly TransformNode[];
  /** Matrix of each bone, to the space of the skeleton. */
  readonly places: Float32Array;
  private readonly parents: Int16Array;
  private readonly unbind: Float32Array;
  /** Place and size of each bone, which most keep for good; of those that don't, the first number is missing. */
  private readonly fixed: Float32Array;
  /** Where the shaders look for each bone; -1 for those that bend nothing. */
  private readonly slots: Int16Array;
  /** Null until it is drawn for the first time. */
  private matrices: Float32Array | null = null;
  private checksum = 0;

  constructor(
    private readonly skeleton: Skeleton,
    sliding: ReadonlySet<string>,
  ) {
    const { bones } = skeleton;
    this.nodes = bones.map((bone) => bone.getTransformNode()!);
    for (const node of this.nodes) node.rotationQuaternion ??= Quaternion.FromEulerVector(node.rotation);
    this.places = new Float32Array(bones.length * SIZE);
    this.unbind = new Float32Array(bones.length * SIZE);
    this.parents = Int16Array.from(bones, (bone) => bones.indexOf(bone.getParent() as Bone));
    this.slots = Int16Array.from(bones, (bone) => bone.getIndex());
    this.fixed = Float32Array.from(
      this.nodes.flatMap(({ name, position, scaling }) =>
        sliding.has(name) ? [Number.NaN, 0, 0, 0, 0, 0] : [...position.asArray(), ...scaling.asArray()],
      ),
    );
    bones.forEach((bone, i) => {
      bone.getAbsoluteInverseBindMatrix().copyToArray(this.unbind, i * SIZE);
    });
  }

  update(): void {
    const { nodes, places, parents, slots, unbind, fixed } = this;
    this.matrices ??= this.takeOver();
    const { matrices } = this;
    let checksum = 0;
    for (let i = 0; i < nodes.length; i++) {
      const parent = parents[i]!;
      if (parent < 0) placeOf(nodes[i]!, fixed, i, places, i * SIZE);
      else {
        placeOf(nodes[i]!, fixed, i, local, 0);
        multiply(local, 0, places, parent * SIZE, places, i * SIZE);
      }
      if (slots[i]! >= 0) checksum += multiply(unbind, i * SIZE, places, i * SIZE, matrices, slots[i]! * SIZE);
    }
    if (checksum === this.checksum) return; // far bodies move in steps
    this.checksum = checksum;
    this.skeleton.getTransformMatrixTexture(undefined as never)?.update(matrices);
  }

  /** Lets the engine make what it draws with, and keeps it from filling it once more. */
  private takeOver(): Float32Array {
    this.skeleton.prepare(true);
    this.skeleton.prepare = () => {};
    return this.skeleton.getTransformMatrices(null as never) as Float32Array;
  }
}

const local = new Float32Array(SIZE);

/** The node's matrix, to the space of its parent. */
function placeOf(node: TransformNode, fixed: Float32Array, bone: number, out: Float32Array, at: number): void {
  const { x, y, z, w } = node.rotationQuaternion!;
  const first = 6 * bone;
  let sx = fixed[first + 3]!;
  let sy = fixed[first + 4]!;
  let sz = fixed[first + 5]!;
  if (Number.isNaN(fixed[first]!)) {
    const { position, scaling } = node;
    sx = scaling.x;
    sy = scaling.y;
    sz = scaling.z;
    out[at + 12] = position.x;
    out[at + 13] = position.y;
    out[at + 14] = position.z;
  } else {
    out[at + 12] = fixed[first]!;
    out[at + 13] = fixed[first + 1]!;
    out[at + 14] = fixed[first + 2]!;
  }
  out[at] = (1 - 2 * (y * y + z * z)) * sx;
  out[at + 1] = 2 * (x * y + z * w) * sx;
  out[at + 2] = 2 * (x * z - y * w) * sx;
  out[at + 4] = 2 * (x * y - z * w) * sy;
  out[at + 5] = (1 - 2 * (x * x + z * z)) * sy;
  out[at + 6] = 2 * (y * z + x * w) * sy;
  out[at + 8] = 2 * (x * z + y * w) * sz;
  out[at + 9] = 2 * (y * z - x * w) * sz;
  out[at + 10] = (1 - 2 * (x * x + y * y)) * sz;
  out[at + 15] = 1;
}

/** For matrices that only turn, stretch and move. Answers the sum of the result. */
function multiply(
  a: ArrayLike<number>,
  i: number,
  b: ArrayLike<number>,
  j: number,
  out: Float32Array,
  at: number,
): number {
  const b0 = b[j]!;
  const b1 = b[j + 1]!;
  const b2 = b[j + 2]!;
  const b4 = b[j + 4]!;
  const b5 = b[j + 5]!;
  const b6 = b[j + 6]!;
  const b8 = b[j + 8]!;
  const b9 = b[j + 9]!;
  const b10 = b[j + 10]!;
  let sum = 0;
  for (let row = 0; row < SIZE; row += 4) {
    const a0 = a[i + row]!;
    const a1 = a[i + row + 1]!;
    const a2 = a[i + row + 2]!;
    const moves = row === 12;
    const x = a0 * b0 + a1 * b4 + a2 * b8 + (moves ? b[j + 12]! : 0);
    const y = a0 * b1 + a1 * b5 + a2 * b9 + (moves ? b[j + 13]! : 0);
    const z = a0 * b2 + a1 * b6 + a2 * b10 + (moves ? b[j + 14]! : 0);
    out[at + row] = x;
    out[at + row + 1] = y;
    out[at + row + 2] = z;
    out[at + row + 3] = moves ? 1 : 0;
    sum += x + y + z;
  }
  return sum;
}
