/**
 * Computes the bone matrices of a skeleton whose bones follow nodes, as in all model files. It uses plain number arrays
 * instead of the engine's objects, which is much faster.
 * @engine Bodies no longer move when this no longer fits.
 */
import type { Bone } from "@babylonjs/core/Bones/bone";
import type { Skeleton } from "@babylonjs/core/Bones/skeleton";
import type { Quaternion } from "@babylonjs/core/Maths/math.vector";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { rotationOf } from "./clip";

/** Numbers per matrix. */
export const MATRIX_SIZE = 16;

/** In all arrays, parents come before their children. */
export class PosedSkeleton {
  readonly nodes: readonly TransformNode[];
  private readonly rotations: readonly Quaternion[];
  readonly bends: Skeleton;
  /** Matrix of each bone, which converts to the skeleton's space. */
  readonly places: Float32Array;
  private readonly parents: Int16Array;
  private readonly unbind: Float32Array;
  /** Position and scale of each bone, which never change for most bones. For those that do, the first number is NaN. */
  private readonly fixed: Float32Array;
  /** Index of each bone in the shader's matrices; -1 for bones that no vertex uses. */
  private readonly slots: Int16Array;
  /** The matrices for the shaders; empty until the body is first visible. */
  matrices = new Float32Array(0);
  changes = 0;
  /** The mesh's own bone texture is outdated. */
  private unsent = false;

  /** `sliding`: names of the bones whose position or scale is changed by clips. */
  constructor(
    private readonly mesh: AbstractMesh,
    sliding: ReadonlySet<string>,
  ) {
    this.bends = mesh.skeleton!;
    const { bones } = this.bends;
    this.nodes = bones.map((bone) => bone.getTransformNode()!);
    this.rotations = this.nodes.map(rotationOf);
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
    const { nodes, rotations, places, parents, slots, unbind, fixed } = this;
    if (this.matrices.length === 0) this.matrices = this.takeOver();
    const { matrices } = this;
    for (let i = 0; i < nodes.length; i++) {
      const moving = Number.isNaN(fixed[6 * i]!) ? nodes[i]! : null;
      placeBone(rotations[i]!, moving, fixed, i, places, parents[i]!);
      if (slots[i]! >= 0) multiply(unbind, places, i * MATRIX_SIZE, matrices, slots[i]! * MATRIX_SIZE);
    }
    this.unsent = true;
    this.changes++;
  }

  /** Uploads the matrices. Only for meshes that aren't drawn by the crowd. */
  send(): void {
    if (!this.unsent) return;
    this.unsent = false;
    this.mesh.skeleton!.getTransformMatrixTexture(this.mesh)?.update(this.matrices);
  }

  /** From now on the engine computes the skeleton again. */
  giveBack(): void {
    this.matrices = new Float32Array(0);
    Reflect.deleteProperty(this.bends, "prepare");
  }

  /** Lets the engine allocate its matrices, then stops it from overwriting them: from now on `update` writes them. */
  private takeOver(): Float32Array<ArrayBuffer> {
    const skeleton = this.mesh.skeleton!;
    skeleton.prepare(true);
    skeleton.prepare = () => {};
    return skeleton.getTransformMatrices(this.mesh) as Float32Array<ArrayBuffer>;
  }
}

/**
 * Writes the matrix of a bone. `parent`: index of the parent bone, -1 for none. `moving`: the node; null if its
 * position and scale are fixed.
 */
function placeBone(
  { x, y, z, w }: Quaternion,
  moving: TransformNode | null,
  fixed: Float32Array,
  bone: number,
  places: Float32Array,
  parent: number,
): void {
  const first = 6 * bone;
  let px = fixed[first]!;
  let py = fixed[first + 1]!;
  let pz = fixed[first + 2]!;
  let sx = fixed[first + 3]!;
  let sy = fixed[first + 4]!;
  let sz = fixed[first + 5]!;
  if (moving) {
    const { position, scaling } = moving;
    px = position.x;
    py = position.y;
    pz = position.z;
    sx = scaling.x;
    sy = scaling.y;
    sz = scaling.z;
  }
  const at = bone * MATRIX_SIZE;
  const parentAt = parent * MATRIX_SIZE;
  turnInto(places, at, (1 - 2 * (y * y + z * z)) * sx, 2 * (x * y + z * w) * sx, 2 * (x * z - y * w) * sx, parentAt);
  turnInto(
    places,
    at + 4,
    2 * (x * y - z * w) * sy,
    (1 - 2 * (x * x + z * z)) * sy,
    2 * (y * z + x * w) * sy,
    parentAt,
  );
  turnInto(
    places,
    at + 8,
    2 * (x * z + y * w) * sz,
    2 * (y * z - x * w) * sz,
    (1 - 2 * (x * x + y * y)) * sz,
    parentAt,
  );
  turnInto(places, at + 12, px, py, pz, parentAt);
  places[at + 15] = 1;
  if (parent < 0) return;
  places[at + 12]! += places[parentAt + 12]!;
  places[at + 13]! += places[parentAt + 13]!;
  places[at + 14]! += places[parentAt + 14]!;
}

/** Rotates a direction by the matrix at `parent` (negative for none), and writes it to `at`. */
function turnInto(places: Float32Array, at: number, x: number, y: number, z: number, parent: number): void {
  if (parent < 0) {
    places[at] = x;
    places[at + 1] = y;
    places[at + 2] = z;
    return;
  }
  places[at] = x * places[parent]! + y * places[parent + 4]! + z * places[parent + 8]!;
  places[at + 1] = x * places[parent + 1]! + y * places[parent + 5]! + z * places[parent + 9]!;
  places[at + 2] = x * places[parent + 2]! + y * places[parent + 6]! + z * places[parent + 10]!;
}

/** Multiplies the affine matrices `a` and `b`, which both start at index `i`. */
function multiply(a: Float32Array, b: Float32Array, i: number, out: Float32Array, at: number): void {
  const b0 = b[i]!;
  const b1 = b[i + 1]!;
  const b2 = b[i + 2]!;
  const b4 = b[i + 4]!;
  const b5 = b[i + 5]!;
  const b6 = b[i + 6]!;
  const b8 = b[i + 8]!;
  const b9 = b[i + 9]!;
  const b10 = b[i + 10]!;
  for (let row = 0; row < MATRIX_SIZE; row += 4) {
    const a0 = a[i + row]!;
    const a1 = a[i + row + 1]!;
    const a2 = a[i + row + 2]!;
    out[at + row] = a0 * b0 + a1 * b4 + a2 * b8;
    out[at + row + 1] = a0 * b1 + a1 * b5 + a2 * b9;
    out[at + row + 2] = a0 * b2 + a1 * b6 + a2 * b10;
  }
  out[at + 12]! += b[i + 12]!;
  out[at + 13]! += b[i + 13]!;
  out[at + 14]! += b[i + 14]!;
}
