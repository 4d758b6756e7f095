/** The soft shadows under all bodies, drawn in one draw call, because a crowd has hundreds. */
import { Matrix, Quaternion, Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";

/** Size in metres. */
export interface GroundShade {
  width: number;
  length: number;
  shown: boolean;
}

/** Size of the shadow as a share of the body's height. */
export const GROUND_SHADE_SCALE = { person: 0.8, beast: 0.95, stone: 1.15, horse: 1.5 };

const ABOVE_GROUND = 0.05;
const FIRST_CAPACITY = 64;

const place = new Matrix();
const size = new Vector3();
const middle = new Vector3();
const turn = new Quaternion();

export class GroundShades {
  private matrices = new Float32Array(0);
  private count = 0;

  constructor(private readonly mesh: Mesh) {
    mesh.alwaysSelectAsActiveMesh = true;
    mesh.doNotSyncBoundingInfo = true;
    this.grow(FIRST_CAPACITY);
  }

  /** @frame Call it first. */
  begin(): void {
    this.count = 0;
  }

  /** @frame */
  add({ position, rotation, scaling }: TransformNode, { width, length }: Readonly<GroundShade>): void {
    if ((this.count + 1) * 16 > this.matrices.length) this.grow(this.count * 2);
    size.set(width * scaling.x, 1, length * scaling.z);
    middle.set(position.x, position.y + ABOVE_GROUND * scaling.y, position.z);
    Quaternion.RotationYawPitchRollToRef(rotation.y, 0, 0, turn);
    Matrix.ComposeToRef(size, turn, middle, place).copyToArray(this.matrices, 16 * this.count++);
  }

  /** @frame Call it last. */
  end(): void {
    // Without instances, the engine would draw the mesh itself at the map's origin.
    this.mesh.isVisible = this.count > 0;
    this.mesh.thinInstanceCount = this.count;
    if (this.count > 0) this.mesh.thinInstanceBufferUpdated("matrix");
  }

  private grow(count: number): void {
    const matrices = new Float32Array(16 * count);
    matrices.set(this.matrices);
    this.matrices = matrices;
    this.mesh.thinInstanceSetBuffer("matrix", matrices, 16, false);
  }
}
