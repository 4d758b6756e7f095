/** Works out a skeleton whose bones follow nodes, as those of the model files do: numbers in rows, no objects. */
import type { Bone } from "@babylonjs/core/Bones/bone";
import { Quaternion } from "@babylonjs/core/Maths/math.vector";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";

/** Numbers of each. */
export const MATRIX_SIZE = 16;

/** Parents come first. */
export class PosedSkeleton {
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

  /** `sliding`: bones that clips move or stretch, not only turn. */
  constructor(
    private readonly mesh: AbstractMesh,
    sliding: ReadonlySet<string>,
  ) {
    const { bones } = mesh.skeleton!;
    this.nodes = bones.map((bone) => bone.getTransformNode()!);
    for (const node of this.nodes) node.rotationQuaternion ??= Quaternion.FromEulerVector(node.rotation);
    this.places = new Float32Array(bones.length * MATRIX_SIZE);
    this.unbind = new Float32Array(bones.length * MATRIX_SIZE);
    this.parents = Int16Array.from(bones, (bone) => bones.indexOf(bone.getParent() as Bone));
    this.slots = Int16Array.from(bones, (bone) => bone.getIndex());
    this.fixed = Float32Array.from(
      this.nodes.flatMap(({ name, position, scaling }) =>
        sliding.has(name) ? [Number.NaN, 0, 0, 0, 0, 0] : [...position.asArray(), ...scaling.asArray()],
      ),
    );
    bones.forEach((bone, i) => {
      bone.getAbsoluteInverseBindMatrix().copyToArray(this.unbind, i * MATRIX_SIZE);
    });
  }

  update(): void {
    const { nodes, places, parents, slots, unbind, fixed } = this;
    this.matrices ??= this.takeOver();
    const { matrices } = this;
    let checksum = 0;
    for (let i = 0; i < nodes.length; i++) {
      const parent = parents[i]!;
      if (parent < 0) placeOf(nodes[i]!, fixed, i, places, i * MATRIX_SIZE);
      else {
        placeOf(nodes[i]!, fixed, i, local, 0);
        multiply(local, 0, places, parent * MATRIX_SIZE, places, i * MATRIX_SIZE);
      }
      if (slots[i]! >= 0)
        checksum += multiply(unbind, i * MATRIX_SIZE, places, i * MATRIX_SIZE, matrices, slots[i]! * MATRIX_SIZE);
    }
    if (checksum === this.checksum) return; // far bodies move in steps
    this.checksum = checksum;
    this.mesh.skeleton!.getTransformMatrixTexture(this.mesh)?.update(matrices);
  }

  /** Lets the engine make what it draws with, and keeps it from filling it once more. */
  private takeOver(): Float32Array {
    const skeleton = this.mesh.skeleton!;
    skeleton.prepare(true);
    skeleton.prepare = () => {};
    return skeleton.getTransformMatrices(this.mesh);
  }
}

const local = new Float32Array(MATRIX_SIZE);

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
  for (let row = 0; row < MATRIX_SIZE; row += 4) {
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
