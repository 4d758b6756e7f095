/** Stores the bones of all bodies in the crowd in one texture, one row per body: one upload instead of hundreds. */
import { BakedVertexAnimationManager } from "@babylonjs/core/BakedVertexAnimation/bakedVertexAnimationManager";
import { Constants } from "@babylonjs/core/Engines/constants";
import type { Engine } from "@babylonjs/core/Engines/engine";
import { ShaderStore } from "@babylonjs/core/Engines/shaderStore";
import { RawTexture } from "@babylonjs/core/Materials/Textures/rawTexture";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { bakedVertexAnimationDeclaration } from "@babylonjs/core/Shaders/ShadersInclude/bakedVertexAnimationDeclaration";
import type { Scene } from "@babylonjs/core/scene";

// Without an explicit precision, phones may read the texture's values rounded, and the bodies would tremble.
const { name, shader } = bakedVertexAnimationDeclaration;
ShaderStore.IncludesShadersStore[name] = shader.replace("uniform sampler2D", "uniform highp sampler2D");

/** Limit of bones per body. Dragons and scorpions have the most. */
const MOST_BONES = 40;
const ROW_SIZE = MOST_BONES * 16;
const FIRST_ROWS = 128;

/** The bones of a body, in the format of the shaders. */
export interface Pose {
  readonly matrices: Float32Array;
  /** Increased by each change. */
  readonly changes: number;
}

export class BoneTexture {
  /** Through it, the engine's shaders read the bones. Each instance of a mesh has the number of its row. */
  readonly reader: BakedVertexAnimationManager;
  private rows = 0;
  private values = new Float32Array(0);
  /** The pose in each row, and its `changes` when it was copied: poses that haven't changed aren't copied again. */
  private readonly owners: Pose[] = [];
  private readonly versions: number[] = [];
  private changed = false;

  constructor(private readonly scene: Scene) {
    this.reader = new BakedVertexAnimationManager(scene);
    this.grow(FIRST_ROWS);
  }

  /** @frame Call it first. */
  begin(): void {
    this.rows = 0;
  }

  /** @frame Returns the row of the pose; -1 if it has too many bones. */
  add(pose: Pose): number {
    const { matrices, changes } = pose;
    if (matrices.length > ROW_SIZE + 16) return -1; // + 16: the engine appends a matrix that no vertex uses
    if ((this.rows + 1) * ROW_SIZE > this.values.length) this.grow(this.rows * 2);
    const row = this.rows++;
    if (this.owners[row] === pose && this.versions[row] === changes) return row;
    this.owners[row] = pose;
    this.versions[row] = changes;
    this.changed = true;
    this.values.set(matrices.length > ROW_SIZE ? matrices.subarray(0, ROW_SIZE) : matrices, row * ROW_SIZE);
    return row;
  }

  /** @frame Call it last. */
  end(): void {
    const texture = this.reader.texture?.getInternalTexture();
    this.owners.length = this.versions.length = this.rows; // else removed bodies would stay in memory
    if (!this.changed || !texture) return;
    this.changed = false;
    (this.scene.getEngine() as Engine).updateTextureData(texture, this.values, 0, 0, ROW_SIZE / 4, this.rows);
  }

  dispose(): void {
    this.reader.dispose(true);
  }

  private grow(rows: number): void {
    const values = new Float32Array(rows * ROW_SIZE);
    values.set(this.values);
    this.values = values;
    this.reader.texture?.dispose();
    this.reader.texture = RawTexture.CreateRGBATexture(
      values,
      ROW_SIZE / 4,
      rows,
      this.scene,
      false,
      false,
      Texture.NEAREST_SAMPLINGMODE,
      Constants.TEXTURETYPE_FLOAT,
    );
  }
}
